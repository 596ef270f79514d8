#include "app/net/RequestQueue.h"

#include <algorithm>

bool RequestQueue::contains(FrameCommand command) const {
    return std::ranges::find(m_requests, command, &ServerRequest::command) != m_requests.end();
}

ServerRequest RequestQueue::takeFront() {
    ServerRequest request = std::move(m_requests.front());
    m_requests.pop_front();
    return request;
}

void RequestQueue::dropExpired(std::int64_t now) {
    constexpr std::int64_t LIMIT = 61; // seconds
    if (!m_requests.empty() && now - m_requests.front().queuedAt >= LIMIT)
        m_requests.pop_front();
}
