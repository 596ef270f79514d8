#include "app/foundation/SGTime.h"

#include "engine/platform/headless/ManualClock.h"

#include <cstdlib>
#include <ctime>
#include <gtest/gtest.h>

namespace {

void moveTo(const char* zone) {
    setenv("TZ", zone, 1);
    tzset();
}

SGTime at(int year, int month, int day, int hour = 0, int minute = 0, int second = 0) {
    SGTime time;
    time.m_year = static_cast<std::uint16_t>(year);
    time.m_month = static_cast<std::uint16_t>(month);
    time.m_day = static_cast<std::uint16_t>(day);
    time.m_hour = static_cast<std::uint16_t>(hour);
    time.m_minute = static_cast<std::uint16_t>(minute);
    time.m_second = static_cast<std::uint16_t>(second);
    return time;
}

} // namespace

TEST(SGTime, ConvertsBothWaysInEverySeason) {
    const struct {
        const char* zone;
        SGTime local;
        long long epoch; // from Python's zoneinfo
    } cases[] = {
        {"Asia/Tokyo", at(2026, 1, 15, 12), 1768446000},
        {"Asia/Tokyo", at(2026, 7, 15, 12), 1784084400},
        {"Europe/Berlin", at(2026, 1, 15, 12), 1768474800},
        {"Europe/Berlin", at(2026, 7, 15, 12), 1784109600},
        {"America/New_York", at(2026, 1, 15, 12), 1768496400},
        {"America/New_York", at(2026, 7, 15, 12), 1784131200},
        {"America/New_York", at(2026, 12, 31, 23, 59, 58), 1798779598},
    };
    engine::ManualClock clock;
    for (const long long today : {1768446000, 1784084400}) { // in winter and in summer
        clock.set(engine::ManualClock::TimePoint(std::chrono::seconds(today)));
        for (const auto& [zone, local, epoch] : cases) {
            moveTo(zone);
            SCOPED_TRACE(zone + (" " + local.formatDateTime()));
            EXPECT_EQ(local.toEpochSeconds(), epoch);
            EXPECT_EQ(local.toEpochMillis(), epoch * 1000);
            SGTime back;
            back.setFromEpoch(epoch);
            EXPECT_EQ(back.formatDateTime(), local.formatDateTime());
            back.setFromEpochString(std::to_string(epoch) + "999");
            EXPECT_EQ(back.formatDateTime(), local.formatDateTime());
        }
    }
}

TEST(SGTime, NowFollowsTheClock) {
    moveTo("Europe/Berlin");
    const engine::ManualClock clock(engine::ManualClock::TimePoint(std::chrono::milliseconds(1784109600789)));
    const auto time = SGTime::create();
    EXPECT_EQ(time->m_epochMillis, 1784109600000);
    EXPECT_EQ(time->formatDateTime(), "07/15/26 12:00:00");
    EXPECT_EQ(time->m_amPm, 2);
    EXPECT_EQ(nowMillis(), 1784109600000);
}

TEST(SGTime, TellsSecondsFromMilliseconds) {
    moveTo("UTC");
    SGTime time;
    time.setFromEpoch(10'000'000'000);
    EXPECT_EQ(time.formatDate() + " " + time.formatHourMinute(), "2286-11-20 17:46");
    time.setFromEpoch(10'000'000'001);
    EXPECT_EQ(time.formatDate() + " " + time.formatHourMinute(), "1970-04-26 17:46");
    time.setFromEpochString("010000000000"); // 12 digits are seconds whole
    EXPECT_EQ(time.formatDate(), "2286-11-20");
}

TEST(SGTime, TakesTheDateOfADateTimeText) {
    SGTime time = at(2020, 2, 3, 4, 5, 6);
    time.setFromDateTimeText("2017-05-07 09:03:04");
    EXPECT_EQ(time.formatDateTime(), "02/03/20 04:05:06");
    time.setFromDateTimeText("2017-05-07T09:03:04");
    EXPECT_EQ(time.formatDateTime(), "05/07/17 00:00:00");
}

TEST(SGTime, ComparesDaysAndMonths) {
    const SGTime first = at(2026, 5, 1, 23);
    const SGTime last = at(2026, 5, 31, 1);
    const SGTime nextYear = at(2027, 1, 1);
    EXPECT_EQ(first.compare(&last), 1);
    EXPECT_EQ(last.compare(&first), -1);
    EXPECT_EQ(nextYear.compare(&last), -1);
    const SGTime morning = at(2026, 5, 1, 2);
    EXPECT_EQ(first.compare(&morning), 0);
    EXPECT_EQ(first.compareDate(&last), 0);
    EXPECT_EQ(last.compareDate(&nextYear), 1);
}

TEST(SGTime, KnowsTheCalendar) {
    EXPECT_EQ(dayOfWeek(2000, 1, 1), 5);
    EXPECT_EQ(dayOfWeek(2026, 12, 12), 5);
    EXPECT_EQ(dayOfWeek(2024, 2, 29), 3);
    EXPECT_EQ(dayOfWeek(2026, 12, 14), 0);
    const int lengths[][3] = {{2, 1900, 28},  {2, 2000, 29}, {2, 2024, 29}, {4, 2026, 30},
                              {12, 2026, 31}, {13, 2026, 0}, {0, 2026, 0}};
    for (const auto& [month, year, days] : lengths)
        EXPECT_EQ(daysInMonth(month, year), days) << month << "/" << year;
}

TEST(SGTime, StepsCarryIntoTheNextField) {
    const struct {
        void (SGTime::*step)(unsigned, bool);
        unsigned count;
        SGTime from;
        const char* to;
        std::int64_t moved;
    } cases[] = {
        {&SGTime::addMonths, 1, at(2016, 12, 5), "01/05/17 00:00:00", 31 * 86'400'000LL},
        {&SGTime::addMonths, 11, at(2016, 1, 5), "12/05/16 00:00:00", 335 * 86'400'000LL},
        {&SGTime::subMonths, 1, at(2017, 1, 5), "12/05/16 00:00:00", -31 * 86'400'000LL},
        {&SGTime::subMonths, 12, at(2017, 3, 5), "03/05/16 00:00:00", -365 * 86'400'000LL},
        {&SGTime::addDays, 1, at(2016, 2, 29), "03/01/16 00:00:00", 86'400'000},
        {&SGTime::addDays, 28, at(2016, 12, 31), "01/28/17 00:00:00", 28 * 86'400'000LL},
        {&SGTime::subDays, 1, at(2016, 3, 1), "02/29/16 00:00:00", -86'400'000},
        {&SGTime::subDays, 1, at(2017, 1, 1), "12/31/16 00:00:00", -86'400'000},
        {&SGTime::addMinutes, 59, at(2026, 5, 31, 23, 1), "06/01/26 00:00:00", 59 * 60'000},
        {&SGTime::addSeconds, 5, at(2026, 12, 31, 23, 59, 58), "01/01/27 00:00:03", 5000},
    };
    for (const auto& [step, count, from, to, moved] : cases) {
        SGTime time = from;
        (time.*step)(count, false);
        EXPECT_EQ(time.formatDateTime(), to);
        EXPECT_EQ(time.m_epochMillis, 0);
        time = from;
        (time.*step)(count, true);
        EXPECT_EQ(time.formatDateTime(), to);
        EXPECT_EQ(time.m_epochMillis, moved) << to;
    }
}

TEST(SGTime, ShowsTwelveHoursAndUnpaddedYears) {
    const std::pair<SGTime, const char*> cases[] = {{at(2026, 1, 1, 0, 5), "00:05 AM"},
                                                    {at(2026, 1, 1, 11, 59), "11:59 AM"},
                                                    {at(2026, 1, 1, 12, 30), "12:30 PM"},
                                                    {at(2026, 1, 1, 13, 7), "01:07 PM"}};
    for (auto [time, text] : cases) {
        EXPECT_EQ(time.formatTime12(), text);
        EXPECT_EQ(time.m_amPm, time.m_hour < 12 ? 1 : 2);
    }
    EXPECT_EQ(at(987, 6, 5).formatDate(), "987-06-05");
}
