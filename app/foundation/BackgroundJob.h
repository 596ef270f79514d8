#pragma once

#include <functional>
#include <mutex>
#include <optional>
#include <stop_token>
#include <thread>
#include <utility>

/// Work on a thread of its own for a page that looks after the result from time to time. The work gets a copy of all it
/// needs, and returns soon after it was asked to stop. One thread owns the job.
template <class Result>
class BackgroundJob {
public:
    using Work = std::function<Result(const std::stop_token& stop)>;

    /// Gives up the work before, and its result.
    void start(Work work) {
        cancel();
        m_thread = std::jthread([this, work = std::move(work)](const std::stop_token& stop) {
            Result result = work(stop);
            const std::lock_guard lock(m_mutex);
            m_result = std::move(result);
        });
    }

    void cancel() {
        m_thread = {};
        m_result.reset();
    }

    /// The result, once, when there is one.
    std::optional<Result> take() {
        const std::lock_guard lock(m_mutex);
        return std::exchange(m_result, std::nullopt);
    }

private:
    std::mutex m_mutex;
    std::optional<Result> m_result; // guarded by m_mutex while the thread runs
    std::jthread m_thread;          // ends before the others go
};
