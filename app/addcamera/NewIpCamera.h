#pragma once

#include "app/net/CameraHubEntry.h"
#include "app/net/account/CameraParameters.h"
#include "app/net/ipcamera/IpCameraInfo.h"
#include "app/net/ipcamera/Onvif.h"

#include <json/value.h>

#include <optional>
#include <string>
#include <vector>

/// All that the user and the search have told of the camera that is being added.
struct NewIpCamera {
    CameraHubEntry hub; // without an id: the service's own, which comes in from the internet
    IpCameraInfo info;
    std::string username;
    std::string password;
    std::optional<OnvifMediaInfo> onvif; // of the last camera that told it

    // As typed, for a camera that is reached through the router
    std::string publicIp;
    std::string publicPort;

    std::string name;
    SensorType sensorType = INTERIOR_SENSOR;
};

/// The request that adds it. `devices` are those that answered in the local network.
Json::Value createAddRequest(const NewIpCamera& camera, const std::vector<OnvifDeviceAddress>& devices);
