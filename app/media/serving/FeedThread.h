#pragma once

#include "app/net/WakeEvent.h"

#include <atomic>
#include <functional>
#include <thread>

/// Does one piece of work after the other, each on a thread of its own. Belongs to one thread, but for what the work
/// itself may ask. Declare it last: its destructor waits for the work's end.
class FeedThread {
public:
    ~FeedThread() { stop(); }

    /// False, and nothing happens, while the work before isn't done.
    bool start(std::function<void()> work);
    /// Doesn't wait.
    void askToStop();
    void stop();
    bool isRunning() const { return m_isRunning; }

    // The work

    bool isWanted() const { return m_isWanted; }
    /// Ends early when the work isn't wanted any more.
    void pause(int milliseconds) const { m_stop.wait(milliseconds); }

private:
    std::atomic<bool> m_isWanted = false;
    std::atomic<bool> m_isRunning = false;
    WakeEvent m_stop; // set while the work isn't wanted
    std::thread m_thread;
};
