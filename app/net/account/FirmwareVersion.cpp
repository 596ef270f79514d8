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

int compareFirmwareVersions(const std::string& newest, const std::string& current) {
    const std::vector<long> newestNumbers = versionNumbers(newest);
    const std::vector<long> currentNumbers = versionNumbers(current);
    for (int i = 0; i < 3; ++i)
        if (newestNumbers[i] != currentNumbers[i])
            return newestNumbers[i] > currentNumbers[i] ? i + 1 : 0;
    return 0;
}
