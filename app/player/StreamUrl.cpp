#include "app/player/StreamUrl.h"

#include "app/foundation/StringHelpers.h"
#include "app/net/StreamAddress.h"
#include "app/net/account/AccountRecords.h"

std::string streamUrl(const CameraRecord& camera, const std::string& localAddress) {
    const CameraParameters& parameters = camera.parameters;
    std::string url = parameters.videoProtocol;
    url = (url.empty() ? "rtsp" : url) + "://";
    if (!camera.username.empty() && !camera.password.empty())
        url += encodeCredentials(camera.username, camera.password);

    const std::string& path = parameters.videoAddress;
    const std::string& ownAddress = parameters.localAddress;
    const std::string ownNetwork = stripLastDotPart(ownAddress);
    if (ownNetwork.empty() || ownNetwork != stripLastDotPart(localAddress))
        return url + placeOnCamera(camera.ipAddress, camera.rtspPort, path);
    const int ownPort = parameters.localPort;
    return url + placeOnCamera(ownAddress, ownPort != 0 ? ownPort : camera.rtspPort, path);
}
