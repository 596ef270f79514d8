#include "app/media/capture/stream/ByteRing.h"

#include <algorithm>

void ByteRing::write(std::span<const char> bytes) {
    const std::size_t end = (m_begin + m_used) % m_bytes.size();
    const std::size_t first = std::min(bytes.size(), m_bytes.size() - end);
    std::copy_n(bytes.data(), first, m_bytes.data() + end);
    std::copy_n(bytes.data() + first, bytes.size() - first, m_bytes.data());
    m_used += bytes.size();
}

void ByteRing::read(std::span<char> bytes) {
    const std::size_t first = std::min(bytes.size(), m_bytes.size() - m_begin);
    std::copy_n(m_bytes.data() + m_begin, first, bytes.data());
    std::copy_n(m_bytes.data(), bytes.size() - first, bytes.data() + first);
    m_begin = (m_begin + bytes.size()) % m_bytes.size();
    m_used -= bytes.size();
}
