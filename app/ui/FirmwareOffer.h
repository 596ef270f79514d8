#pragma once

#include <string>

struct CameraRecord;

// New firmware for a camera, as several pages offer it. Main thread only.

/// How far the newest version is from the camera's, as `AccountData::isFirmwareUpdateAvailable` tells.
enum class FirmwareUpdate { MAJOR = 1, MINOR = 2 };

/// Asks whether to install it, and leads on to where that is watched. False, without a question, unless there is an
/// update of that kind.
bool offerFirmwareUpdate(const CameraRecord& camera, FirmwareUpdate update);

/// Two lines, as the title of a message box.
std::string describeFirmware(const std::string& current, const std::string& newest);
