#pragma once

#include <string>

namespace Json {
class Value;
}

namespace engine {
struct Size;
}

namespace engine::ui {
class Layout;
}

// What the pages share that offer a camera new firmware. Main thread only.

struct FirmwareVersion {
    std::string number;
    std::string url;
    std::string md5;
};

/// From the service's list, for the model that the serial number begins with. Empty when there is none.
FirmwareVersion findFirmware(const Json::Value& versionsReply, const std::string& serialNumber);

/// What a page of that size shows while the camera installs it.
engine::ui::Layout* createFirmwareProgress(const engine::Size& page);
