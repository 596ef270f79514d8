#include "engine/platform/Clock.h"

#include <atomic>
#include <ctime>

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

Clock::SteadyPoint Clock::steadyNow() const {
    // The standard library's steady clock stands still while the machine sleeps.
    timespec time = {};
    ::clock_gettime(CLOCK_BOOTTIME, &time);
    return SteadyPoint(std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::seconds(time.tv_sec) +
                                                                             std::chrono::nanoseconds(time.tv_nsec)));
}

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
