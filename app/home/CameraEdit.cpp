#include "app/home/CameraEdit.h"

#include "app/foundation/JsonHelpers.h"
#include "app/net/account/AccountRecords.h"

namespace {

bool differs(const CameraVideoFormat& before, const CameraVideoFormat& after) {
    return !before.size.isSameAs(after.size) || !before.bitrate.isSameAs(after.bitrate) ||
           !before.frameRate.isSameAs(after.frameRate);
}

} // namespace

MYJson::Value createEditRequest(const CameraRecord& camera, const std::string& name,
                                const CameraParameters& parameters) {
    MYJson::Value body;
    body["cameraId"] = static_cast<unsigned>(camera.id);
    body["name"] = name;
    body["username"] = camera.username;
    body["password"] = camera.password;
    body["hub_id"] = static_cast<unsigned>(camera.hubId);
    body["mac_address"] = camera.macAddress;
    body["ip_address"] = camera.ipAddress;
    body["http_port"] = 0;
    body["rtsp_port"] = camera.rtspPort;
    body["type"] = camera.type;
    body["parameters"] = parameters.toText();
    return body;
}

bool restartsStream(const CameraParameters& before, const CameraParameters& after) {
    return !before.isLive.isSameAs(after.isLive) || !before.bandwidthMode.isSameAs(after.bandwidthMode) ||
           !before.videoLevel.isSameAs(after.videoLevel) || differs(before.backVideo, after.backVideo) ||
           differs(before.frontVideo, after.frontVideo);
}
