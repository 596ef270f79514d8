#pragma once

#include <string>

/// 1 when the major numbers of two versions such as "1.2.3" differ, 2 when the minor ones do, 3 for the patch numbers,
/// 0 when they are the same. A version without exactly three parts counts as 0.0.0.
int compareFirmwareVersions(const std::string& left, const std::string& right);
