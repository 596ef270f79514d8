#pragma once

#include "app/net/ipcamera/Onvif.h"

#include <functional>
#include <string>

class WakeEvent;

// Finds cameras that speak ONVIF, and asks them where their picture is. Every call blocks, until `cancel` is set at the
// latest: for workers only.

using OnvifDeviceHandler = std::function<void(const OnvifDeviceAddress& device)>;

/// Asks the whole local network and listens for 8 seconds. `onFound` gets each host once, as soon as it has answered.
void onvifDiscoverDevices(const OnvifDeviceHandler& onFound, const WakeEvent& cancel);

/// Asks a camera that discovery has found; first without a name and password, for many don't want them.
OnvifMediaInfo onvifGetMediaInfo(const OnvifDeviceAddress& device, const std::string& username,
                                 const std::string& password, const WakeEvent& cancel);
