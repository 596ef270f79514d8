#include "app/net/account/Schedule.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/SGTime.h"
#include "app/foundation/Weekdays.h"

#include <cstdlib>

namespace {

/// Of a time as HHMM. A leading zero may be missing.
int minuteOfDay(const std::string& time) {
    const int digits = std::atoi(time.substr(0, 4).c_str());
    return digits / 100 * 60 + digits % 100;
}

} // namespace

bool Schedule::covers(const SGTime& time) const {
    const int minute = time.m_hour * 60 + time.m_minute;
    return hasWeekdayBit(&weekdayMask, time.dayOfWeek() + 1) && minute >= minuteOfDay(from) &&
           minute <= minuteOfDay(to);
}

Schedule readSchedule(const MYJson::Value& schedule) {
    Schedule record;
    record.id = jsonInt(schedule, "id");
    record.accountId = jsonInt(schedule, "account_id");
    record.cameraId = jsonInt(schedule, "camera_id");
    // Pushes write it so.
    if (record.cameraId == 0)
        record.cameraId = jsonInt(schedule, "cameraId");
    record.name = jsonText(schedule, "name");
    record.from = jsonText(schedule, "from");
    record.to = jsonText(schedule, "to");
    record.weekdayMask = static_cast<std::uint16_t>(jsonInt(schedule, "schedule_mask"));
    return record;
}
