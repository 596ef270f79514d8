#pragma once

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <stop_token>
#include <thread>

/// Work that is repeated in a thread of its own, with pauses that end at once on `stop`. Its operations belong to one
/// thread.
class CaptureThread {
public:
    /// Waits until then; false when the thread has to end.
    using Pause = std::function<bool(std::chrono::steady_clock::time_point end)>;

    template <typename Work>
    void start(Work work) {
        m_thread = std::jthread([this, work](const std::stop_token& stop) {
            work([this, &stop](std::chrono::steady_clock::time_point end) {
                std::unique_lock lock(m_mutex);
                m_wake.wait_until(lock, stop, end, [] { return false; });
                return !stop.stop_requested();
            });
        });
    }
    void stop() { m_thread = {}; }

private:
    std::mutex m_mutex;
    std::condition_variable_any m_wake;
    std::jthread m_thread;
};
