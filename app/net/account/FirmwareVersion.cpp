#include "app/net/account/FirmwareVersion.h"

#include "app/foundation/StringHelpers.h"

#include <cstdlib>
#include <vector>

namespace {

std::vector<long> versionNumbers(const std::string& version) {
    const std::vector<std::string> parts = splitString(version, ".");
    if (parts.size() != 3)
        return {0, 0, 0};
    std::vector<long> numbers;
    for (const std::string& part : parts)
        numbers.push_back(std::strtol(part.c_str(), nullptr, 10));
    return numbers;
}

} // namespace

int compareFirmwareVersions(const std::string& left, const std::string& right) {
    const std::vector<long> leftNumbers = versionNumbers(left);
    const std::vector<long> rightNumbers = versionNumbers(right);
    for (int i = 0; i < 3; ++i)
        if (leftNumbers[i] != rightNumbers[i])
            return i + 1;
    return 0;
}
