#include "app/foundation/Weekdays.h"

namespace {

/// The day's bit, 0 for a day that no mask holds. Bit numbers count modulo 32.
unsigned short weekdayBit(int day) {
    if (day == 0)
        return 0;
    return static_cast<unsigned short>(1u << ((static_cast<unsigned>(day) - 1) % 32));
}

} // namespace

void setWeekdayBit(unsigned short* mask, int day) {
    *mask |= weekdayBit(day);
}

void clearWeekdayBit(unsigned short* mask, int day) {
    *mask &= static_cast<unsigned short>(~weekdayBit(day));
}

bool hasWeekdayBit(const unsigned short* mask, int day) {
    return (*mask & weekdayBit(day)) != 0;
}
