#include "app/net/CNetData.h"

void CNetData::setBuffer(char* buffer, int size) {
    m_buffer = buffer;
    m_size = size;
    m_position = 0;
}

int CNetData::put(unsigned int value, int width) {
    if (m_size - m_position < width)
        return -1;
    for (int shift = 8 * (width - 1); shift >= 0; shift -= 8)
        m_buffer[m_position++] = static_cast<char>(value >> shift);
    return m_position;
}
