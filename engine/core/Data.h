#pragma once

#include <sys/types.h>
#include <utility>

namespace engine {

/// An owned buffer of bytes, such as the contents of a file. The bytes come from malloc, so that a buffer made by a
/// C library can be taken over.
class Data {
public:
    static const Data Null;

    Data() = default;
    Data(const Data& other) { copy(other.m_bytes, other.m_size); }
    Data(Data&& other) noexcept
        : m_bytes(std::exchange(other.m_bytes, nullptr)),
          m_size(std::exchange(other.m_size, 0)) {}
    Data& operator=(Data other) noexcept {
        std::swap(m_bytes, other.m_bytes);
        std::swap(m_size, other.m_size);
        return *this;
    }
    ~Data() { clear(); }

    /// Replaces the contents by a copy; a size of 0 or less leaves them empty.
    void copy(const unsigned char* bytes, ssize_t size);
    /// Takes over a buffer that came from malloc.
    void adoptBuffer(unsigned char* bytes, ssize_t size);
    void clear();

    bool isNull() const { return !m_bytes || m_size == 0; }
    unsigned char* getBytes() const { return m_bytes; }
    ssize_t getSize() const { return m_size; }

private:
    unsigned char* m_bytes = nullptr;
    ssize_t m_size = 0;
};

} // namespace engine
