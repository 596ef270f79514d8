#include "app/foundation/TimeText.h"

#include "engine/platform/Clock.h"

#include <cstdio>
#include <ctime>

namespace {

std::string localTimeText(std::time_t seconds) {
    std::tm local = {};
    ::localtime_r(&seconds, &local);
    char text[80];
    std::snprintf(text, sizeof(text), "%04d-%02d-%02d %02d:%02d:%02d", local.tm_year + 1900, local.tm_mon + 1,
                  local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec);
    return text;
}

} // namespace

std::string formatDateTimeSeconds(long long time, int scale, int withFraction) {
    long long unitsPerSecond = 1;
    for (int digit = 0; digit < scale; ++digit)
        unitsPerSecond *= 10;
    std::string text = localTimeText(time / unitsPerSecond);
    if (withFraction == 1 && scale != 0) {
        const int width = scale == 3 || scale == 6 ? scale : 1;
        char fraction[32];
        std::snprintf(fraction, sizeof(fraction), " %0*lld", width, time % unitsPerSecond);
        text += fraction;
    }
    return text;
}

std::string nowDateTimeString() {
    const auto now = engine::Clock::getInstance().now();
    return localTimeText(std::chrono::system_clock::to_time_t(now));
}
