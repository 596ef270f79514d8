#include "app/net/ipcamera/StreamSearch.h"

#include "app/foundation/StreamProbe.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/HostResolver.h"
#include "app/net/StopEvent.h"
#include "app/net/StreamAddress.h"
#include "app/net/ipcamera/OnvifClient.h"
#include "app/net/ipcamera/OpenPorts.h"

#include <chrono>
#include <set>

namespace {

constexpr std::chrono::seconds PORT_PATIENCE{1};

StreamSearchResult askCamera(const StreamSearchRequest& request, const WakeEvent& cancel) {
    StreamSearchResult result;
    for (const OnvifDeviceAddress& device : request.onvifDevices) {
        const OnvifMediaInfo info = onvifGetMediaInfo(device, request.username, request.password, cancel);
        if (info.streamHost.empty()) {
            result.isSignInRefused |= info.isSignInRefused;
            continue;
        }
        FoundStream& stream = result.stream.emplace();
        stream.camera.protocol = info.streamScheme + "://";
        stream.camera.ipAddress = request.cameraIp;
        stream.camera.url = info.streamPath;
        stream.camera.port = textToInt(info.streamPort);
        stream.camera.snapshotUrl = info.snapshotPath;
        stream.camera.snapshotPort = info.snapshotPort;
        stream.onvif = info;
        break;
    }
    return result;
}

std::string createUrl(const IpCameraInfo& source, const StreamSearchRequest& request) {
    if (source.protocol == "rtsp://")
        return source.protocol + encodeCredentials(request.username, request.password) +
               placeOnCamera(request.cameraIp, source.port, source.url);
    return source.protocol + placeOnCamera(request.cameraIp, source.port,
                                           insertCredentials(source.url, request.username, request.password));
}

/// A model has dozens of sources on a handful of ports. A closed or silent one would cost each of them its time.
std::set<int> findPorts(const StreamSearchRequest& request, const WakeEvent& cancel) {
    std::set<std::uint16_t> ports;
    for (const IpCameraInfo& source : request.sources)
        if (source.port > 0 && source.port <= UINT16_MAX)
            ports.insert(static_cast<std::uint16_t>(source.port));

    std::uint32_t host = parseIPv4(request.cameraIp);
    if (host == 0)
        for (const SocketAddress& address : resolveHost(request.cameraIp, 0, 1000, cancel))
            if (address.storage.ss_family == AF_INET)
                host = ntohl(reinterpret_cast<const sockaddr_in&>(address.storage).sin_addr.s_addr);

    constexpr std::size_t AT_ONCE = 100;
    std::set<int> open;
    std::vector<PeerAddress> targets;
    for (auto port = ports.begin(); port != ports.end();) {
        targets.push_back({host, *port});
        if (++port != ports.end() && targets.size() < AT_ONCE)
            continue;
        for (const PeerAddress& target : findOpenPorts(targets, PORT_PATIENCE, cancel))
            open.insert(target.port);
        targets.clear();
    }
    return open;
}

std::optional<FoundStream> trySources(const StreamSearchRequest& request, const std::stop_token& stop,
                                      const WakeEvent& cancel) {
    const std::set<int> ports = findPorts(request, cancel);
    for (const IpCameraInfo& source : request.sources) {
        if (stop.stop_requested())
            return std::nullopt;
        if (ports.count(source.port) == 0 || openStreamProbe(createUrl(source, request), stop) == 0)
            continue;
        FoundStream stream = {source, std::nullopt};
        stream.camera.ipAddress = request.cameraIp;
        return stream;
    }
    return std::nullopt;
}

} // namespace

StreamSearchResult findStream(const StreamSearchRequest& request, const std::stop_token& stop) {
    if (request.cameraIp.empty())
        return {}; // an address without a host would mean this very machine
    const StopEvent cancel(stop);
    StreamSearchResult result = askCamera(request, cancel);
    if (!result.stream)
        result.stream = trySources(request, stop, cancel);
    return result;
}
