#pragma once

#include "app/foundation/MonthNames.h"

#include <cstdint>
#include <memory>
#include <string>

/// A local date and time in calendar fields, as the screens show and step it.
class SGTime final {
public:
    /// Set to the current time.
    static std::unique_ptr<SGTime> create();

    bool setNow();

    /// Takes seconds, or milliseconds when the text is longer than 12 digits.
    bool setFromEpochString(const std::string& text);

    /// Takes values above 10,000,000,000 as milliseconds. Leaves m_epochMillis and m_amPm alone.
    void setFromEpoch(long long value);

    /// Takes "2017-05-07T09:03:04" as that day at midnight; a text without 'T' changes nothing.
    void setFromDateTimeText(const std::string& text);

    void copyFrom(const SGTime* other);

    /// By day: -1 when this date is later, 1 when the other is, 0 on the same day.
    int compare(const SGTime* other) const;

    /// The same by month.
    int compareDate(const SGTime* other) const;

    /// 0 Monday to 6 Sunday.
    int dayOfWeek() const;
    int daysInMonth() const;

    /// From the calendar fields, with the daylight saving of the held date.
    long long toEpochMillis() const;
    long long toEpochSeconds() const;

    std::string formatDate() const;      ///< 2017-05-07
    std::string formatYear() const;      ///< 2017
    std::string formatShortYear() const; ///< 17
    std::string formatMonth() const;
    std::string formatDay() const;
    std::string formatHour() const;
    std::string formatMinute() const;
    std::string formatHourMinute() const; ///< 09:03
    std::string formatTime12();           ///< 09:03 AM; midnight is 00:00 AM. Sets m_amPm.
    std::string formatDateTime() const;   ///< 05/07/17 09:03:04
    std::string monthName() const { return ::monthName(m_month); }
    std::string formatMonthName() const { return monthName(); }

    // Steps carry once: up to 11 months, 28 days, 59 minutes or 59 seconds.
    // `follow` moves m_epochMillis along.
    void addMonths(unsigned count, bool follow);
    void subMonths(unsigned count, bool follow);
    void addDays(unsigned count, bool follow);
    void subDays(unsigned count, bool follow);
    void addMinutes(unsigned count, bool follow);
    void addSeconds(unsigned count, bool follow);

    std::int64_t m_epochMillis = 0; ///< Written by setNow and the steps only.
    std::uint16_t m_year = 0;
    std::uint16_t m_month = 0; ///< 1 to 12
    std::uint16_t m_day = 0;
    std::uint16_t m_hour = 0;
    std::uint16_t m_minute = 0;
    std::uint16_t m_second = 0;
    std::uint16_t m_amPm = 0; ///< 1 before noon, 2 from noon on, 0 until set

private:
    void setLocalFields(std::int64_t epochSeconds);
    void nextMonth();
    void previousMonth();
};

/// 0 for a month outside 1 to 12.
int daysInMonth(int month, int year);

/// 0 Monday to 6 Sunday.
int dayOfWeek(int year, int month, int day);

/// The current time in whole seconds, as milliseconds since 1970.
long long nowMillis();
