#pragma once

#include <string>

/// Local date and time, "2024-05-31 08:15:00", of a time since 1970 in units of 10^-scale seconds. With `withFraction`
/// 1, the part below the second follows after a blank.
std::string formatDateTimeSeconds(long long time, int scale, int withFraction);

/// The current local date and time in the same form.
std::string nowDateTimeString();
