#include "app/foundation/Bitrates.h"

#include "app/foundation/StringHelpers.h"

#include <algorithm>
#include <cstdlib>

std::vector<int> bitratesForResolution(const std::string& resolution) {
    const std::vector<std::string> sides = splitString(resolution, ":");
    if (sides.size() < 2)
        return {};
    const int smallerSide = std::min(std::atoi(sides[0].c_str()), std::atoi(sides[1].c_str()));
    if (smallerSide <= 480)
        return {64, 128, 256, 384, 512, 768, 1024};
    if (smallerSide < 720)
        return {128, 256, 384, 512, 768, 1024, 1536};
    return {256, 384, 512, 768, 1024, 1536, 2048};
}

std::vector<std::string> bitrateLabelsForResolution(const std::string& resolution) {
    std::vector<std::string> labels;
    for (const int bitrate : bitratesForResolution(resolution))
        labels.push_back(std::to_string(bitrate) + "k");
    return labels;
}
