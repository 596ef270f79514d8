#include "engine/core/Utils.h"

#include "engine/platform/Clock.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <string>

namespace engine::utils {

double atof(const char* text) {
    if (!text)
        return 0.0;
    std::string number(text, strnlen(text, 255));
    if (const std::size_t point = number.find('.'); point <= 247)
        number.resize(std::min(number.size(), point + 8));
    return std::strtod(number.c_str(), nullptr);
}

std::int64_t getTimeInMilliseconds() {
    const auto sinceStart = Clock::getInstance().steadyNow().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::milliseconds>(sinceStart).count();
}

} // namespace engine::utils
