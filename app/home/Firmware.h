#pragma once

#include <string>

namespace engine {
struct Size;
}

namespace engine::ui {
class Layout;
}

// What the pages share that offer a camera new firmware. Main thread only.

/// Two lines, as the title of a message box.
std::string describeFirmware(const std::string& current, const std::string& newest);

/// What a page of that size shows while the camera installs it.
engine::ui::Layout* createFirmwareProgress(const engine::Size& page);
