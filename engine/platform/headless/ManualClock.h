#pragma once

#include "engine/platform/Clock.h"

#include <atomic>

namespace engine {

/// A clock that stands still until it is moved. Installed as the program's clock for as long as it lives.
class ManualClock : public Clock {
public:
    explicit ManualClock(TimePoint start = TimePoint{});
    ~ManualClock() override;
    ManualClock(const ManualClock&) = delete;
    ManualClock& operator=(const ManualClock&) = delete;

    TimePoint now() const override;
    SteadyPoint steadyNow() const override;

    /// Sets the time of day, as people do; no time passes.
    void set(TimePoint time);
    /// Lets time pass.
    void advance(std::chrono::microseconds step);

private:
    std::atomic<TimePoint::rep> m_microseconds; // since the epoch
    std::atomic<SteadyPoint::rep> m_steadyMicroseconds;
};

} // namespace engine
