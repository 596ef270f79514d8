#include "app/net/SentRequests.h"

#include "app/net/EventCustonServerFrame.h"

#include <algorithm>

void SentRequests::add(int number) {
    const std::lock_guard lock(m_mutex);
    m_numbers.push_back(number);
    if (m_numbers.size() > m_kept)
        m_numbers.pop_front();
}

bool SentRequests::isLate(const EventCustonServerFrame& reply, int first) const {
    const int number = reply.getSequence();
    const std::lock_guard lock(m_mutex);
    return reply.getSrcAddrId() <= 0 && number < first && std::ranges::find(m_numbers, number) != m_numbers.end();
}
