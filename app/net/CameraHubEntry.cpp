#include "app/net/CameraHubEntry.h"

#include "app/foundation/JsonHelpers.h"
#include "app/net/AccountData.h"

namespace {
constexpr int CAMERA_HUB = 1; // among the types of devices
} // namespace

std::vector<CameraHubEntry> getCameraHubs(HubChoice choice) {
    std::vector<CameraHubEntry> hubs;
    for (const HubRecord& hub : AccountData::getInstance()->getHubList())
        if (hub.type == CAMERA_HUB && (choice == HubChoice::ALL || hub.activated == 1))
            hubs.push_back({hub.id, hub.addrId, hub.name, jsonText(stringToObject(hub.parameters), "ftpUrl")});
    return hubs;
}
