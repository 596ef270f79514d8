#pragma once

#include "engine/core/Ref.h"

#include <cstddef>
#include <type_traits>
#include <unordered_map>
#include <utility>

namespace engine {

/// A hash map to pointers to Ref objects, which holds one reference for each value. Lookups and iteration don't count.
///
/// Operations finish their work on the map before they release anything, so that a dying value may use it.
template <typename K, typename V>
class Map {
    static_assert(std::is_pointer_v<V>);

public:
    using const_iterator = typename std::unordered_map<K, V>::const_iterator;

    Map() = default;
    Map(const Map& other) : m_entries(other.m_entries) {
        for (const auto& [key, value] : m_entries)
            value->retain();
    }
    Map(Map&& other) noexcept : m_entries(std::exchange(other.m_entries, {})) {}
    Map& operator=(Map other) noexcept {
        m_entries.swap(other.m_entries);
        return *this;
    }
    ~Map() { clear(); }

    /// Prepares for n entries, so that inserting up to n causes no rehash.
    void reserve(std::size_t n) { m_entries.reserve(n); }

    /// Takes the place of a value that the key already has.
    void insert(const K& key, V value) {
        value->retain();
        if (V old = std::exchange(m_entries[key], value))
            old->release();
    }
    /// Number of entries removed, 0 or 1.
    std::size_t erase(const K& key) {
        // The node keeps the key alive, which may be a part of the value.
        const auto entry = m_entries.extract(key);
        if (entry.empty())
            return 0;
        entry.mapped()->release();
        return 1;
    }
    void clear() {
        const std::unordered_map<K, V> released = std::exchange(m_entries, {});
        for (const auto& [key, value] : released)
            value->release();
    }

    /// Null when the key is absent.
    V at(const K& key) const {
        const auto entry = m_entries.find(key);
        return entry == m_entries.end() ? nullptr : entry->second;
    }
    const_iterator find(const K& key) const { return m_entries.find(key); }
    bool contains(const K& key) const { return m_entries.contains(key); }
    std::size_t size() const { return m_entries.size(); }
    bool empty() const { return m_entries.empty(); }
    const_iterator begin() const { return m_entries.begin(); }
    const_iterator end() const { return m_entries.end(); }

private:
    std::unordered_map<K, V> m_entries;
};

} // namespace engine
