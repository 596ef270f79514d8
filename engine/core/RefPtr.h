#pragma once

#include <cstddef>
#include <functional>
#include <type_traits>
#include <utility>

namespace engine {

/// Holds one reference to a Ref for as long as it lives.
///
///     RefPtr<Node> node = Node::create();                 // retains what a factory autoreleased
///     auto image = makeRef<Image>();                      // takes over the first reference of a new object
///     RefPtr<Label> label = RefPtr<Label>::adopt(new Label);
///
/// T may be incomplete where the pointer is only declared as a member.
template <typename T>
class RefPtr {
public:
    RefPtr() = default;
    RefPtr(std::nullptr_t) {}
    RefPtr(T* object) : m_object(object) { retainObject(); }
    RefPtr(const RefPtr& other) : RefPtr(other.m_object) {}
    RefPtr(RefPtr&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
    template <typename U>
    requires std::is_convertible_v<U*, T*> RefPtr(const RefPtr<U>& other) : RefPtr(other.get()) {}
    template <typename U>
    requires std::is_convertible_v<U*, T*> RefPtr(RefPtr<U>&& other)
    noexcept : m_object(other.leak()) {}
    ~RefPtr() {
        if (m_object)
            m_object->release();
    }

    /// Takes the new value before it lets the old one go, so the old object may own the new one.
    RefPtr& operator=(RefPtr other) noexcept {
        std::swap(m_object, other.m_object);
        return *this;
    }

    /// Takes over a reference that the caller owns, such as that of a fresh `new`.
    static RefPtr adopt(T* object) {
        RefPtr result;
        result.m_object = object;
        return result;
    }

    T* get() const { return m_object; }
    T* operator->() const { return m_object; }
    T& operator*() const { return *m_object; }
    explicit operator bool() const { return m_object != nullptr; }

    operator T*() const& { return m_object; }
    /// A temporary may hold the last reference: name it first, or use get() within the expression.
    operator T*() const&& = delete;

    /// Hands the reference over to the caller and leaves this pointer null.
    [[nodiscard]] T* leak() { return std::exchange(m_object, nullptr); }
    /// Leaves the reference to the current pool: the way a factory returns what it made.
    [[nodiscard]] T* autorelease() {
        T* object = leak();
        if (object)
            object->autorelease();
        return object;
    }

private:
    void retainObject() {
        if (m_object)
            m_object->retain();
    }

    T* m_object = nullptr;
};

template <typename T, typename... Arguments>
RefPtr<T> makeRef(Arguments&&... arguments) {
    return RefPtr<T>::adopt(new T(std::forward<Arguments>(arguments)...));
}

template <typename T, typename U>
bool operator==(const RefPtr<T>& a, const RefPtr<U>& b) {
    return a.get() == b.get();
}

template <typename T, typename U>
bool operator==(const RefPtr<T>& a, U* b) {
    return a.get() == b;
}

template <typename T>
bool operator==(const RefPtr<T>& a, std::nullptr_t) {
    return a.get() == nullptr;
}

} // namespace engine

template <typename T>
struct std::hash<engine::RefPtr<T>> {
    std::size_t operator()(const engine::RefPtr<T>& pointer) const { return std::hash<T*>()(pointer.get()); }
};
