#pragma once

#include <string>

// In the user's language; empty for a month outside 1 to 12.

std::string monthName(int month);
std::string monthShortName(int month);
