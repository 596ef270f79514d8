#pragma once

#include <cstddef>
#include <deque>
#include <mutex>

class EventCustonServerFrame;

/// The numbers of the latest requests of one kind, whichever page sent them. The service repeats a request's number in
/// its reply, which may come when the next page is there. Cameras answer with numbers of their own. Any thread.
class SentRequests {
public:
    explicit SentRequests(std::size_t kept) : m_kept(kept) {}

    void add(int number);
    /// Whether the service answers one that left before the one with the number `first`.
    bool isLate(const EventCustonServerFrame& reply, int first) const;

private:
    const std::size_t m_kept;
    mutable std::mutex m_mutex;
    std::deque<int> m_numbers; // guarded by m_mutex
};
