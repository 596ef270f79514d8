#pragma once

#include <string>

/// How far a version such as "1.2.3" is ahead of another: 1 when its major number is higher, 2 for the minor one, 3 for
/// the patch number, 0 when it isn't newer. A version without exactly three parts counts as 0.0.0.
int compareFirmwareVersions(const std::string& newest, const std::string& current);
