#include "engine/platform/Clock.h"

#include <atomic>

namespace engine {

namespace {

class SystemClock : public Clock {
public:
    TimePoint now() const override {
        return std::chrono::time_point_cast<std::chrono::microseconds>(std::chrono::system_clock::now());
    }
};

std::atomic<Clock*> s_installed = nullptr;

} // namespace

Clock& Clock::getInstance() {
    if (Clock* installed = s_installed)
        return *installed;
    // Never destroyed: threads may log until the very end of the process.
    static Clock* const system = new SystemClock;
    return *system;
}

void Clock::setInstance(Clock* clock) {
    s_installed = clock;
}

} // namespace engine
