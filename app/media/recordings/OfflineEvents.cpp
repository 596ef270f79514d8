#include "app/media/recordings/OfflineEvents.h"

#include <algorithm>
#include <utility>

bool OfflineEvents::add(const EventListReply& reply) {
    const bool isFirst = m_coveredTo == 0;
    const bool isNewer = reply.from == m_coveredTo + 1;
    const bool isOlder = reply.to == m_coveredFrom - 1;
    if (reply.isRefused || !(isFirst || isNewer || isOlder))
        return false;

    m_events.insert(m_events.end(), reply.events.begin(), reply.events.end());
    std::ranges::sort(m_events, std::ranges::greater(),
                      [](const auto& event) { return std::pair(event.time, event.id); });
    m_events.erase(std::unique(m_events.begin(), m_events.end()), m_events.end());
    if (isFirst || isNewer)
        m_coveredTo = reply.to;
    if (isFirst || isOlder) {
        // A full list has left out older events.
        const bool isFull = reply.limit > 0 && static_cast<int>(reply.events.size()) >= reply.limit;
        m_coveredFrom = isFull ? reply.events.back().time : reply.from;
    }
    makeSpans();
    return true;
}

void OfflineEvents::trim(std::int64_t from, std::int64_t to) {
    m_coveredFrom = std::max(m_coveredFrom, from);
    m_coveredTo = std::min(m_coveredTo, to);
    std::erase_if(m_events, [to](const EventListReply::Event& event) { return event.time > to; });
    // The last one before it tells whether the camera was offline at the beginning.
    const auto older = std::ranges::find_if(m_events, [from](const auto& event) { return event.time <= from; });
    if (older != m_events.end())
        m_events.erase(older + 1, m_events.end());
    makeSpans();
}

void OfflineEvents::clear() {
    *this = {};
}

bool OfflineEvents::isOffline(std::int64_t second) const {
    return std::ranges::any_of(m_spans,
                               [second](const Span& span) { return span.from <= second && second <= span.to; });
}

void OfflineEvents::makeSpans() {
    m_spans.clear();
    std::int64_t end = m_coveredTo; // of the time before the event above
    bool isInSpan = false;
    for (const EventListReply::Event& event : m_events) {
        if (event.isOffline()) {
            if (isInSpan)
                continue;
            m_spans.push_back({event.time, end});
        }
        end = event.time;
        isInSpan = event.isOffline();
    }
}
