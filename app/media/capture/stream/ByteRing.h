#pragma once

#include <cstddef>
#include <span>
#include <vector>

/// Bytes that wait for one reader, in memory that is allocated once.
class ByteRing {
public:
    explicit ByteRing(std::size_t capacity) : m_bytes(capacity) {}

    bool isEmpty() const { return m_used == 0; }
    std::size_t getFree() const { return m_bytes.size() - m_used; }

    /// No more than is free.
    void write(std::span<const char> bytes);
    /// No more than was written.
    void read(std::span<char> bytes);
    void clear() { m_used = 0; }

private:
    std::vector<char> m_bytes;
    std::size_t m_begin = 0;
    std::size_t m_used = 0;
};
