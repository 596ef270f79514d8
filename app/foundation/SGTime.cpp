#include "app/foundation/SGTime.h"

#include "app/foundation/StringHelpers.h"
#include "engine/platform/Clock.h"

#include <cstdlib>
#include <ctime>
#include <tuple>

namespace {

constexpr std::int64_t MILLIS_PER_SECOND = 1000;
constexpr std::int64_t MILLIS_PER_MINUTE = 60 * MILLIS_PER_SECOND;
constexpr std::int64_t MILLIS_PER_DAY = 24 * 60 * MILLIS_PER_MINUTE;

std::uint16_t amPmOf(int hour) {
    return hour < 12 ? 1 : 2;
}

/// -1 when `mine` is later, 1 when `other` is.
template <typename Date>
int laterOf(const Date& mine, const Date& other) {
    return mine == other ? 0 : mine > other ? -1 : 1;
}

} // namespace

std::unique_ptr<SGTime> SGTime::create() {
    auto time = std::make_unique<SGTime>();
    time->setNow();
    return time;
}

bool SGTime::setNow() {
    m_epochMillis = nowMillis();
    setLocalFields(m_epochMillis / MILLIS_PER_SECOND);
    m_amPm = amPmOf(m_hour);
    return true;
}

bool SGTime::setFromEpochString(const std::string& text) {
    std::string seconds = text;
    if (seconds.size() > 12)
        seconds.erase(10, 13);
    setLocalFields(std::atol(seconds.c_str()));
    m_amPm = amPmOf(m_hour);
    return true;
}

void SGTime::setFromEpoch(long long value) {
    setLocalFields(value > 10'000'000'000 ? value / MILLIS_PER_SECOND : value);
}

void SGTime::setFromDateTimeText(const std::string& text) {
    const std::vector<std::string> parts = splitByChar(text, "T");
    if (parts.size() < 2)
        return;
    const std::vector<std::string> date = splitByChar(parts[0], "-");
    if (date.size() >= 3) {
        m_year = static_cast<std::uint16_t>(std::atoi(date[0].c_str()));
        m_month = static_cast<std::uint16_t>(std::atoi(date[1].c_str()));
        m_day = static_cast<std::uint16_t>(std::atoi(date[2].c_str()));
    }
    m_hour = m_minute = m_second = 0;
}

void SGTime::copyFrom(const SGTime* other) {
    *this = *other;
}

int SGTime::compare(const SGTime* other) const {
    return laterOf(std::tie(m_year, m_month, m_day), std::tie(other->m_year, other->m_month, other->m_day));
}

int SGTime::compareDate(const SGTime* other) const {
    return laterOf(std::tie(m_year, m_month), std::tie(other->m_year, other->m_month));
}

int SGTime::dayOfWeek() const {
    return ::dayOfWeek(m_year, m_month, m_day);
}

int SGTime::daysInMonth() const {
    return ::daysInMonth(m_month, m_year);
}

long long SGTime::toEpochMillis() const {
    return toEpochSeconds() * MILLIS_PER_SECOND;
}

long long SGTime::toEpochSeconds() const {
    std::tm local{};
    local.tm_year = m_year - 1900;
    local.tm_mon = m_month - 1;
    local.tm_mday = m_day;
    local.tm_hour = m_hour;
    local.tm_min = m_minute;
    local.tm_sec = m_second;
    local.tm_isdst = -1; // The held date decides, not the season in which it is asked for.
    return std::mktime(&local);
}

std::string SGTime::formatDate() const {
    return formatYear() + "-" + formatMonth() + "-" + formatDay();
}

std::string SGTime::formatYear() const {
    return int32ToString(m_year);
}

std::string SGTime::formatShortYear() const {
    return zeroPad2(m_year % 100);
}

std::string SGTime::formatMonth() const {
    return zeroPad2(m_month);
}

std::string SGTime::formatDay() const {
    return zeroPad2(m_day);
}

std::string SGTime::formatHour() const {
    return zeroPad2(m_hour);
}

std::string SGTime::formatMinute() const {
    return zeroPad2(m_minute);
}

std::string SGTime::formatHourMinute() const {
    return formatHour() + ":" + formatMinute();
}

std::string SGTime::formatTime12() {
    m_amPm = amPmOf(m_hour);
    const int hour = m_hour > 12 ? m_hour - 12 : m_hour;
    return zeroPad2(hour) + ":" + formatMinute() + (m_amPm == 1 ? " AM" : " PM");
}

std::string SGTime::formatDateTime() const {
    return formatMonth() + "/" + formatDay() + "/" + formatShortYear() + " " + formatHourMinute() + ":" +
           zeroPad2(m_second);
}

void SGTime::addMonths(unsigned count, bool follow) {
    for (; count > 0; --count) {
        if (follow)
            m_epochMillis += daysInMonth() * MILLIS_PER_DAY;
        nextMonth();
    }
}

void SGTime::subMonths(unsigned count, bool follow) {
    for (; count > 0; --count) {
        previousMonth();
        if (follow)
            m_epochMillis -= daysInMonth() * MILLIS_PER_DAY;
    }
}

void SGTime::addDays(unsigned count, bool follow) {
    const unsigned length = static_cast<unsigned>(daysInMonth());
    const unsigned day = m_day + count;
    if (day > length)
        nextMonth();
    m_day = static_cast<std::uint16_t>(day > length ? day - length : day);
    if (follow)
        m_epochMillis += count * MILLIS_PER_DAY;
}

void SGTime::subDays(unsigned count, bool follow) {
    unsigned day = m_day;
    if (day <= count) {
        previousMonth();
        day += static_cast<unsigned>(daysInMonth());
    }
    m_day = static_cast<std::uint16_t>(day - count);
    if (follow)
        m_epochMillis -= count * MILLIS_PER_DAY;
}

void SGTime::addMinutes(unsigned count, bool follow) {
    unsigned minute = m_minute + count;
    if (minute >= 60) {
        minute -= 60;
        if (++m_hour == 24) {
            m_hour = 0;
            addDays(1, false);
        }
    }
    m_minute = static_cast<std::uint16_t>(minute);
    if (follow)
        m_epochMillis += count * MILLIS_PER_MINUTE;
}

void SGTime::addSeconds(unsigned count, bool follow) {
    unsigned second = m_second + count;
    if (second >= 60) {
        second -= 60;
        addMinutes(1, false);
    }
    m_second = static_cast<std::uint16_t>(second);
    if (follow)
        m_epochMillis += count * MILLIS_PER_SECOND;
}

void SGTime::setLocalFields(std::int64_t epochSeconds) {
    const std::time_t time = epochSeconds;
    std::tm local{};
    tzset(); // localtime_r alone would miss a change of the machine's time zone.
    if (!localtime_r(&time, &local))
        return;
    m_year = static_cast<std::uint16_t>(local.tm_year + 1900);
    m_month = static_cast<std::uint16_t>(local.tm_mon + 1);
    m_day = static_cast<std::uint16_t>(local.tm_mday);
    m_hour = static_cast<std::uint16_t>(local.tm_hour);
    m_minute = static_cast<std::uint16_t>(local.tm_min);
    m_second = static_cast<std::uint16_t>(local.tm_sec);
}

void SGTime::nextMonth() {
    if (++m_month > 12) {
        m_month = 1;
        ++m_year;
    }
}

void SGTime::previousMonth() {
    if (m_month-- <= 1) {
        m_month = 12;
        --m_year;
    }
}

int daysInMonth(int month, int year) {
    switch (month) {
    case 2: {
        const bool leapYear = (year % 4 == 0 && year % 100 != 0) || year % 400 == 0;
        return leapYear ? 29 : 28;
    }
    case 4:
    case 6:
    case 9:
    case 11:
        return 30;
    default:
        return month >= 1 && month <= 12 ? 31 : 0;
    }
}

int dayOfWeek(int year, int month, int day) {
    if (month <= 2) { // The formula counts them as months 13 and 14 of the year before.
        month += 12;
        --year;
    }
    return (day + 2 * month + 3 * (month + 1) / 5 + year + year / 4 - year / 100 + year / 400) % 7;
}

long long nowMillis() {
    const auto sinceEpoch = engine::Clock::getInstance().now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::seconds>(sinceEpoch).count() * MILLIS_PER_SECOND;
}
