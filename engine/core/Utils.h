#pragma once

#include <cstdint>

namespace engine::utils {

/// Reads the leading decimal number of a text, at most 7 digits after the point; 0 when there is none or for null.
double atof(const char* text);

/// For spans: counts from an arbitrary moment.
std::int64_t getTimeInMilliseconds();

} // namespace engine::utils
