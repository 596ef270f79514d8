#include "app/net/FrameSequence.h"

std::uint32_t FrameSequence::take() {
    constexpr std::uint32_t LAST = 100'000'000;
    const std::lock_guard lock(m_mutex);
    const std::uint32_t sequence = m_next;
    m_next = sequence < LAST ? sequence + 1 : 1;
    return sequence;
}

std::uint32_t FrameSequence::getNext() const {
    const std::lock_guard lock(m_mutex);
    return m_next;
}
