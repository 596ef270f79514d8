#include "app/home/CameraEdit.h"

#include "app/foundation/JsonHelpers.h"
#include "app/net/account/AccountRecords.h"

#include <algorithm>

MYJson::Value createEditRequest(const CameraRecord& camera, const std::string& name, const MYJson::Value& parameters) {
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
    body["type"] = 1;
    body["parameters"] = jsonToString(parameters);
    return body;
}

bool restartsStream(const MYJson::Value& before, const MYJson::Value& after) {
    constexpr const char* MEMBERS[] = {"is_live",          "video_bandwidth",     "video_level",
                                       "back_video_size",  "back_video_bitrate",  "back_video_framerate",
                                       "front_video_size", "front_video_bitrate", "front_video_framerate"};
    return std::any_of(std::begin(MEMBERS), std::end(MEMBERS),
                       [&](const char* member) { return jsonText(before, member) != jsonText(after, member); });
}
