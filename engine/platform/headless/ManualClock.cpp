#include "engine/platform/headless/ManualClock.h"

namespace engine {

ManualClock::ManualClock(TimePoint start) : m_microseconds(start.time_since_epoch().count()) {
    setInstance(this);
}

ManualClock::~ManualClock() {
    setInstance(nullptr);
}

Clock::TimePoint ManualClock::now() const {
    return TimePoint(std::chrono::microseconds(m_microseconds));
}

void ManualClock::set(TimePoint time) {
    m_microseconds = time.time_since_epoch().count();
}

void ManualClock::advance(std::chrono::microseconds step) {
    m_microseconds += step.count();
}

} // namespace engine
