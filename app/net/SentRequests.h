#pragma once

#include "app/net/FrameFormat.h"

#include <deque>
#include <map>
#include <mutex>
#include <optional>
#include <set>

/// Finds out which request a reply answers, and who speaks. Some repeat the request's number in the reply; others count
/// what they send, and come to our numbers by chance. So only a request can be meant that has the reply's command and
/// still waits. Any thread.
class SentRequests {
public:
    /// Call it before the request leaves: the reply is quick.
    void add(FrameCommand command, int destination, int number);
    /// No reply comes on another connection.
    void forgetAll() {
        const std::lock_guard lock(m_mutex);
        m_waiting.clear();
    }

    /// Gives the number of the request that waits no longer: the one that the reply names, or else the oldest.
    ///
    /// `reply` then has the number only if it named it, and UNKNOWN_REQUEST if not. Its source is the device that was
    /// asked, or SERVER_ADDR_ID for the service, whatever that calls itself.
    std::optional<int> settle(FrameFields& reply);
    bool isWaiting(FrameCommand command, int number);

private:
    struct Request {
        int number = UNKNOWN_REQUEST;
        int destination = SERVER_ADDR_ID;
    };

    std::mutex m_mutex; // guards the others
    std::map<FrameCommand, std::deque<Request>> m_waiting;
    std::set<int> m_devices; // that were ever asked
};
