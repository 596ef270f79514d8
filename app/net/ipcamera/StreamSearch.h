#pragma once

#include "app/net/ipcamera/IpCameraInfo.h"
#include "app/net/ipcamera/Onvif.h"

#include <optional>
#include <stop_token>
#include <string>
#include <vector>

/// All that is known of a camera before its picture is found.
struct StreamSearchRequest {
    std::string cameraIp;
    std::string username;
    std::string password;
    std::vector<OnvifDeviceAddress> onvifDevices; // at that address
    std::vector<IpCameraInfo> sources;            // of the camera's model, in the order in which they are tried
};

struct FoundStream {
    /// With the id of the source that answered; -1 when the camera itself has told.
    IpCameraInfo camera;
    std::optional<OnvifMediaInfo> onvif;
};

struct StreamSearchResult {
    std::optional<FoundStream> stream; // nothing when none answers
    bool isSignInRefused = false;      // and so the camera hasn't told
};

/// Asks the camera where its picture is, or else tries the sources of its model. Blocks until one answers, or until
/// soon after `stop` is requested.
StreamSearchResult findStream(const StreamSearchRequest& request, const std::stop_token& stop);
