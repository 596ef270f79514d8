#include "app/net/ipcamera/OnvifClient.h"

#include "app/net/HttpExchange.h"
#include "app/net/UdpSocket.h"
#include "app/net/WakeEvent.h"
#include "app/net/ipcamera/OnvifMessages.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <netinet/in.h>
#include <poll.h>
#include <set>
#include <sys/socket.h>

using namespace std::chrono;

namespace {

constexpr char GROUP_HOST[] = "239.255.255.250";
constexpr std::uint16_t GROUP_PORT = 3702;
constexpr int LISTENING_TIME = 8000; // milliseconds
constexpr std::size_t LONGEST_DATAGRAM = 10'240;
constexpr seconds LONGEST_REQUEST{5};

/// One camera, asked with or without a sign-in.
class Query {
public:
    Query(const OnvifDeviceAddress& device, const WakeEvent& cancel) : m_device(device), m_cancel(cancel) {}

    bool isRefused() const { return m_isRefused; }

    /// `signIn` makes the header of each request.
    OnvifMediaInfo run(const std::function<std::string()>& signIn) {
        OnvifMediaInfo info;
        const std::string service = readMediaServicePath(post(m_device.path, createGetCapabilities(signIn())));
        const auto token = readProfileToken(post(service, createGetProfiles(signIn())));
        if (!token)
            return info;
        const auto stream = readUri(post(service, createGetStreamUri(signIn(), *token)));
        if (!stream)
            return info;
        info.streamScheme = stream->scheme;
        info.streamHost = stream->host;
        info.streamPort = stream->port;
        info.streamPath = stream->path;
        info.mediaServicePath = service;
        if (const auto snapshot = readUri(post(service, createGetSnapshotUri(signIn(), *token)))) {
            info.snapshotPath = snapshot->path;
            info.snapshotPort = snapshot->port;
        }
        return info;
    }

private:
    /// The whole reply; empty unless the camera has accepted the request.
    std::string post(const std::string& path, const std::string& body) {
        std::uint16_t port = 0;
        std::from_chars(m_device.port.data(), m_device.port.data() + m_device.port.size(), port);
        const std::string request =
            "POST " + path + " HTTP/1.1\r\nHost: " + m_device.host +
            "\r\nContent-Type: application/soap+xml;charset=utf-8\r\nContent-Length: " + std::to_string(body.size()) +
            "\r\n\r\n" + body;
        const std::string reply =
            exchangeHttp(m_device.host, port, request, steady_clock::now() + LONGEST_REQUEST, m_cancel);
        m_isRefused |= isSignInRefused(reply);
        return isHttpSuccess(reply) ? reply : std::string();
    }

    const OnvifDeviceAddress& m_device;
    const WakeEvent& m_cancel;
    bool m_isRefused = false; // any request
};

} // namespace

void onvifDiscoverDevices(const OnvifDeviceHandler& onFound, const WakeEvent& cancel) {
    const PeerAddress group = {parseIPv4(GROUP_HOST), GROUP_PORT};
    const std::shared_ptr<UdpSocket> socket = UdpSocket::open(0);
    const std::string probe = createProbe();
    const auto end = steady_clock::now() + milliseconds(LISTENING_TIME);
    // Twice, as datagrams get lost.
    if (!socket || !socket->join(group) || !socket->send(probe, {}, {}, group) || !socket->send(probe, {}, {}, group)) {
        cancel.wait(LISTENING_TIME); // the network may be back by then
        return;
    }

    std::set<std::string> hosts;
    std::string datagram(LONGEST_DATAGRAM, '\0');
    while (true) {
        const auto left = duration_cast<milliseconds>(end - steady_clock::now()).count();
        if (left <= 0 || !cancel.waitFor(socket->getDescriptor(), POLLIN, static_cast<int>(left)))
            return;
        std::size_t size = 0;
        PeerAddress sender;
        if (socket->receive(datagram.data(), datagram.size(), size, sender) != UdpSocket::Status::RECEIVED)
            continue;
        const auto device = readProbeMatch(std::string_view(datagram).substr(0, size));
        if (device && hosts.insert(device->host).second)
            onFound(*device);
    }
}

OnvifMediaInfo onvifGetMediaInfo(const OnvifDeviceAddress& device, const std::string& username,
                                 const std::string& password, const WakeEvent& cancel) {
    OnvifMediaInfo info = Query(device, cancel).run([] { return std::string(); });
    if (!info.streamHost.empty())
        return info;
    Query query(device, cancel);
    info = query.run([&] { return onvifMakeSecurityHeader(username, password); });
    info.isSignInRefused = info.streamHost.empty() && query.isRefused();
    info.needsPassword = info.streamHost.empty() ? 0 : 1;
    return info;
}
