#pragma once

#include "app/media/recordings/RecordingReplies.h"

#include <cstdint>
#include <vector>

/// When a camera was offline, as far as the service has been asked. All times are in seconds since 1970; both ends of a
/// span belong to it.
class OfflineEvents {
public:
    struct Span {
        std::int64_t from = 0;
        std::int64_t to = 0;
        bool operator==(const Span& other) const = default;
    };

    /// Joins the reply to what is known. It counts only when its range is the first one, or borders on the covered
    /// time: ask from `getCoveredTo() + 1` or up to `getCoveredFrom() - 1`. False when it changed nothing.
    bool add(const EventListReply& reply);
    /// Forgets what lies outside.
    void trim(std::int64_t from, std::int64_t to);
    void clear();

    /// The known time; 0 and 0 before the first reply.
    std::int64_t getCoveredFrom() const { return m_coveredFrom; }
    std::int64_t getCoveredTo() const { return m_coveredTo; }

    bool isOffline(std::int64_t second) const;
    /// The newest first.
    const std::vector<Span>& getSpans() const { return m_spans; }

private:
    void makeSpans();

    std::vector<EventListReply::Event> m_events; // the newest first
    std::vector<Span> m_spans;
    std::int64_t m_coveredFrom = 0;
    std::int64_t m_coveredTo = 0;
};
