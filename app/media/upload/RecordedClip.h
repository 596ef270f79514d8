#pragma once

#include "engine/platform/Clock.h"

#include <chrono>
#include <cstdint>
#include <string>
#include <vector>

/// A whole recording on its way to the account's storage. Times are in milliseconds since 1970.
struct RecordedClip {
    std::string fileName; // with its folder, such as "30d/12_1607800000000.fm"
    std::vector<char> bytes;
    std::int64_t startTime = 0;
    std::int64_t endTime = 0;
    std::int64_t expiryTime = 0;
    std::int64_t eventTime = 0; // 0 when nothing has moved
    int session = 0;            // it was made in, see SessionData::getSessionNumber
    bool isPreRoll = false;     // it shows what came before a movement
    bool givesWay = false;      // to a later one: it was cut while the service was away, or has failed

    std::chrono::seconds pause{}; // after its last failure
    engine::Clock::SteadyPoint nextTry;
};
