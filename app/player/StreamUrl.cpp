#include "app/player/StreamUrl.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/account/AccountRecords.h"

namespace {

std::string placeOnCamera(const std::string& host, int port, const MYJson::Value& parameters) {
    const std::string path = jsonText(parameters, "videoAddress");
    return host + ':' + std::to_string(port) + (path.starts_with('/') ? "" : "/") + path;
}

} // namespace

std::string streamUrl(const CameraRecord& camera, const std::string& localAddress) {
    const MYJson::Value parameters = stringToJson(camera.parameters);
    std::string url = jsonText(parameters, "video_protocol");
    url = (url.empty() ? "rtsp" : url) + "://";
    if (!camera.username.empty() && !camera.password.empty())
        url += percentEncode(camera.username) + ':' + percentEncode(camera.password) + '@';

    const std::string ownAddress = jsonText(parameters, "cameraIP");
    const std::string ownNetwork = stripLastDotPart(ownAddress);
    if (ownNetwork.empty() || ownNetwork != stripLastDotPart(localAddress))
        return url + placeOnCamera(camera.ipAddress, camera.rtspPort, parameters);
    const int ownPort = jsonInt(parameters, "cameraPort");
    return url + placeOnCamera(ownAddress, ownPort != 0 ? ownPort : camera.rtspPort, parameters);
}
