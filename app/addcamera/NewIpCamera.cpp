#include "app/addcamera/NewIpCamera.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/CameraData.h"
#include "app/net/VideoAddress.h"
#include "app/net/account/AccountRecords.h"

#include <algorithm>

namespace {

CameraParameters createParameters(const NewIpCamera& camera) {
    CameraParameters parameters;
    parameters.hubAddrId = camera.hub.addrId;
    parameters.hubId = camera.hub.id;
    parameters.sensorType = camera.sensorType;
    parameters.alarmMode = ALARM_BY_BOTH;
    for (const char* protocol : {"rtsp", "http", "https"})
        if (camera.info.protocol == std::string(protocol) + "://")
            parameters.videoProtocol = protocol;
    setVideoAddress(parameters, camera.info.url, camera.username, camera.password);
    parameters.localAddress = camera.info.ipAddress;
    parameters.localPort = camera.info.port;
    parameters.snapshotUrl = camera.info.snapshotUrl;
    parameters.snapshotPort = textToInt(camera.info.snapshotPort);
    return parameters;
}

void addOnvif(CameraParameters& parameters, const NewIpCamera& camera, const std::vector<OnvifDeviceAddress>& devices) {
    const std::string& host = camera.info.ipAddress;
    const auto device =
        std::find_if(devices.begin(), devices.end(), [&host](const auto& each) { return each.host == host; });
    if (device == devices.end())
        return;
    parameters.onvifPort = device->port;
    parameters.onvifServicePath = device->path;
    if (!camera.onvif || camera.onvif->streamHost != host)
        return;
    parameters.onvifMediaPath = camera.onvif->mediaServicePath;
    parameters.onvifNeedsPassword = camera.onvif->needsPassword != 0;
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

    CameraParameters parameters = createParameters(camera);
    if (!isBehindHub) {
        parameters.publicAddress = camera.publicIp;
        parameters.publicPort = publicPort;
    }
    addOnvif(parameters, camera, devices);
    request["parameters"] = parameters.toText();
    return request;
}
