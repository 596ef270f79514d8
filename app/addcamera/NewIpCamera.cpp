#include "app/addcamera/NewIpCamera.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/VideoAddress.h"
#include "app/net/account/AccountRecords.h"

#include <algorithm>

namespace {

constexpr int MOTION_AND_SOUND = 3;

MYJson::Value createParameters(const NewIpCamera& camera) {
    MYJson::Value parameters;
    parameters["cameraHubSRC"] = camera.hub.addrId;
    parameters["cameraHubId"] = camera.hub.id;
    parameters["sensor_type"] = camera.sensorType;
    parameters["alarm_mode"] = MOTION_AND_SOUND;
    for (const char* protocol : {"rtsp", "http", "https"})
        if (camera.info.protocol == std::string(protocol) + "://")
            parameters["video_protocol"] = protocol;
    setVideoAddress(parameters, camera.info.url, camera.username, camera.password);
    parameters["cameraIP"] = camera.info.ipAddress;
    parameters["cameraPort"] = camera.info.port;
    parameters["snapshot_url"] = camera.info.snapshotUrl;
    parameters["snapshot_port"] = textToInt(camera.info.snapshotPort);
    return parameters;
}

void addOnvif(MYJson::Value& parameters, const NewIpCamera& camera, const std::vector<OnvifDeviceAddress>& devices) {
    const std::string& host = camera.info.ipAddress;
    const auto device =
        std::find_if(devices.begin(), devices.end(), [&host](const auto& each) { return each.host == host; });
    if (device == devices.end())
        return;
    parameters["onvifPort"] = device->port;
    parameters["onvifServiceUrl"] = device->path;
    if (!camera.onvif || camera.onvif->streamHost != host)
        return;
    parameters["onvifOnvifUrl"] = camera.onvif->mediaServicePath;
    parameters["isNeedPassword"] = camera.onvif->needsPassword != 0;
}

} // namespace

MYJson::Value createAddRequest(const NewIpCamera& camera, const std::vector<OnvifDeviceAddress>& devices) {
    const bool isBehindHub = camera.hub.id > 0;
    const int publicPort = textToInt(camera.publicPort);
    const bool isPublic = !isBehindHub && !camera.publicIp.empty() && publicPort > 0;

    MYJson::Value request;
    request["name"] = camera.name;
    request["mac_address"] = "";
    request["username"] = camera.username;
    request["password"] = camera.password;
    request["http_port"] = 0;
    request["hub_id"] = camera.hub.id;
    request["type"] = isBehindHub ? HUB_CAMERA : IP_CAMERA;
    request["ip_address"] = isPublic ? camera.publicIp : camera.info.ipAddress;
    request["rtsp_port"] = isPublic ? publicPort : camera.info.port;

    MYJson::Value parameters = createParameters(camera);
    if (!isBehindHub) {
        parameters["cameraPublicIP"] = camera.publicIp;
        parameters["cameraPublicPort"] = publicPort;
    }
    addOnvif(parameters, camera, devices);
    request["parameters"] = jsonToString(parameters);
    return request;
}
