#pragma once

#include "engine/core/Ref.h"

#include <algorithm>
#include <cstddef>
#include <type_traits>
#include <utility>
#include <vector>

namespace engine {

/// A growable array of pointers to Ref objects, which holds one reference for each element. Reading and iterating
/// don't count. Iteration may reorder elements (std::sort), but must not overwrite them: that is replace().
///
/// Operations finish their work on the array before they release anything, so that a dying element may use it.
template <typename T>
class Vector {
    static_assert(std::is_pointer_v<T>);

public:
    using iterator = typename std::vector<T>::iterator;
    using const_iterator = typename std::vector<T>::const_iterator;
    static constexpr std::ptrdiff_t NPOS = -1;

    Vector() = default;
    Vector(const Vector& other) : m_elements(other.m_elements) {
        for (T element : m_elements)
            element->retain();
    }
    Vector(Vector&& other) noexcept : m_elements(std::exchange(other.m_elements, {})) {}
    Vector& operator=(Vector other) noexcept {
        m_elements.swap(other.m_elements);
        return *this;
    }
    ~Vector() { clear(); }

    void reserve(std::size_t capacity) { m_elements.reserve(capacity); }

    void pushBack(T element) { insert(size(), element); }
    void insert(std::size_t index, T element) {
        m_elements.insert(m_elements.begin() + index, element);
        element->retain();
    }
    void replace(std::size_t index, T element) {
        element->retain();
        std::exchange(m_elements[index], element)->release();
    }
    void erase(std::size_t index) {
        T element = m_elements[index];
        m_elements.erase(m_elements.begin() + index);
        element->release();
    }
    /// Erases the first occurrence, if there is one.
    void eraseObject(T element) {
        if (const std::ptrdiff_t index = getIndex(element); index != NPOS)
            erase(index);
    }
    void popBack() { erase(size() - 1); }
    void clear() {
        std::vector<T> released = std::exchange(m_elements, {});
        for (T element : released)
            element->release();
        if (m_elements.capacity() == 0) {
            released.clear();
            m_elements = std::move(released); // keeps the room
        }
    }

    std::size_t size() const { return m_elements.size(); }
    std::size_t capacity() const { return m_elements.capacity(); }
    bool empty() const { return m_elements.empty(); }
    T at(std::size_t index) const { return m_elements[index]; }
    T operator[](std::size_t index) const { return m_elements[index]; }
    T front() const { return m_elements.front(); }
    T back() const { return m_elements.back(); }

    /// Index of the first occurrence, npos when absent.
    std::ptrdiff_t getIndex(const std::remove_pointer_t<T>* element) const {
        const auto found = std::find(begin(), end(), element);
        return found == end() ? NPOS : found - begin();
    }
    bool contains(const std::remove_pointer_t<T>* element) const { return getIndex(element) != NPOS; }

    iterator begin() { return m_elements.begin(); }
    iterator end() { return m_elements.end(); }
    const_iterator begin() const { return m_elements.begin(); }
    const_iterator end() const { return m_elements.end(); }

private:
    std::vector<T> m_elements;
};

} // namespace engine
