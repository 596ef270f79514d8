#pragma once

#include <cstdint>
#include <string>

namespace Json {
class Value;
}

class SGTime;

/// When a camera records. As constructed it stands for a schedule that doesn't exist.
struct Schedule {
    int id = -1;
    int accountId = 0;
    int cameraId = 0;
    std::string name;
    std::string from; // local time as HHMM, as is the next; both minutes belong to the schedule
    std::string to;
    std::uint16_t weekdayMask = 0; // see Weekdays.h

    /// Never true when `from` is later than `to`.
    bool covers(const SGTime& time) const;
};

Schedule readSchedule(const Json::Value& schedule);
