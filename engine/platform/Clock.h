#pragma once

#include <chrono>

namespace engine {

/// Tells the time of day, and how much time has passed. Everything on the main thread's side asks the installed clock,
/// so that a test can drive it by hand.
class Clock {
public:
    using TimePoint = std::chrono::time_point<std::chrono::system_clock, std::chrono::microseconds>;
    /// Means something only beside another one.
    using SteadyPoint = std::chrono::time_point<std::chrono::steady_clock, std::chrono::microseconds>;

    virtual ~Clock() = default;

    /// The time of day, to show or to tell somebody. Any thread. May jump, also backwards, when the machine's time is
    /// set.
    virtual TimePoint now() const = 0;
    /// For spans, time-outs and ages: goes on evenly, also while the machine sleeps, and nobody sets it. Any thread.
    virtual SteadyPoint steadyNow() const;

    /// The installed clock; the machine's own unless another was set. Any thread.
    static Clock& getInstance();

    /// Installs a clock, which the caller keeps alive; null brings back the machine's own.
    static void setInstance(Clock* clock);
};

} // namespace engine
