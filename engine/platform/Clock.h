#pragma once

#include <chrono>

namespace engine {

/// The time of day. Everything that measures time asks the installed clock, so that a test can drive it by hand.
class Clock {
public:
    using TimePoint = std::chrono::time_point<std::chrono::system_clock, std::chrono::microseconds>;

    virtual ~Clock() = default;

    /// Any thread. May jump, also backwards, when the machine's time is set.
    virtual TimePoint now() const = 0;

    /// The installed clock; the machine's own unless another was set. Any thread.
    static Clock& getInstance();

    /// Installs a clock, which the caller keeps alive; null brings back the machine's own.
    static void setInstance(Clock* clock);
};

} // namespace engine
