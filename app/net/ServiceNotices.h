#pragma once

#include "app/net/FrameFormat.h"
#include "engine/platform/Clock.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <map>
#include <mutex>
#include <optional>
#include <string>

/// Brings notices to the service that it doesn't answer, and without which nobody would ever learn of something.
///
/// What was written into a connection may still be lost with it. So a small question follows: the service reads in
/// order, and its answer shows that the notices before it have arrived. When the connection ends first, they go out
/// again after the next sign-in. Any thread.
class ServiceNotices {
public:
    struct Notice {
        FrameCommand command = FrameCommand::NET_ERROR;
        std::string body;
        FrameEncryption encryption = FRAME_PLAIN;
        int session = 0; // it belongs to, see SessionData::getSessionNumber
        /// For one that says "now": it isn't sent after that time, nor when the same was said again while it waited.
        std::optional<engine::Clock::SteadyPoint> expiry = std::nullopt;
    };

    void add(Notice notice);

    /// Another number after each end of the connection.
    int getConnection() const { return m_connection; }
    /// Whether the service has read all that was sent on that connection until now. Waits for its answer.
    bool confirm(int connection);

    // What the connection tells

    void onSignedIn();
    /// Only when nothing more can be sent on it.
    void onClosed();
    /// True when a question of this had that number.
    bool takeAnswer(int question);
    /// Ends all waiting, for good.
    void stop();

private:
    using Clock = std::chrono::steady_clock;
    static constexpr int NOT_SENT = -1;

    struct Sent {
        Notice notice;
        int question = NOT_SENT;
        Clock::time_point time; // of the question
    };
    enum class Answer { AWAITED, HERE, LOST };

    /// Gives the question's number.
    static int ask();
    /// With the lock held.
    void sendWaiting();
    /// Likewise.
    void dropOutdated();

    std::atomic<int> m_connection = 1;

    std::mutex m_mutex; // guards what follows
    std::condition_variable m_changed;
    std::deque<Sent> m_notices;      // the oldest first
    std::map<int, Answer> m_answers; // for those who wait, by question
    bool m_isStopped = false;
};
