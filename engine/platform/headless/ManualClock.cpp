#include "engine/platform/headless/ManualClock.h"

namespace engine {

ManualClock::ManualClock(TimePoint start)
    : m_microseconds(start.time_since_epoch().count()),
      m_steadyMicroseconds(std::chrono::microseconds(std::chrono::minutes(1)).count()) {
    setInstance(this);
}

ManualClock::~ManualClock() {
    setInstance(nullptr);
}

Clock::TimePoint ManualClock::now() const {
    return TimePoint(std::chrono::microseconds(m_microseconds));
}

Clock::SteadyPoint ManualClock::steadyNow() const {
    return SteadyPoint(std::chrono::microseconds(m_steadyMicroseconds));
}

void ManualClock::set(TimePoint time) {
    m_microseconds = time.time_since_epoch().count();
}

void ManualClock::advance(std::chrono::microseconds step) {
    m_microseconds += step.count();
    m_steadyMicroseconds += step.count();
}

} // namespace engine
