#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

/// A parameter that can be set on a device, as the device's description file tells.
struct ZWaveConfigValue {
    std::string size = "0";
    std::string type; // of the control that changes it
    std::string genre;
    std::string index; // the parameter's number
    std::string label;
    std::string value;
    std::string readOnly = "false";
    std::string min;
    std::string max;
    std::string help;
    std::string units;
    std::vector<std::pair<std::string, std::string>> items; // label and value of each choice
};

/// Those of all descriptions for a product, in their order. None at all when the index of descriptions can't be read.
std::optional<std::vector<ZWaveConfigValue>> readZWaveConfigValues(unsigned manufacturerId, unsigned productType,
                                                                   unsigned productId);
