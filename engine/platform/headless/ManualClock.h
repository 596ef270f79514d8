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

    void set(TimePoint time);
    /// Negative steps go back.
    void advance(std::chrono::microseconds step);

private:
    std::atomic<TimePoint::rep> m_microseconds; // since the epoch
};

} // namespace engine
