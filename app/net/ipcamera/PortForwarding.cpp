#include "app/net/ipcamera/PortForwarding.h"

#include "app/foundation/StringHelpers.h"
#include "app/net/UPnPClient.h"

#include <algorithm>
#include <set>

namespace {

constexpr int FIRST_PORT = 10'000;
constexpr int LAST_PORT = 19'999;

/// -1 when others have them all.
int findFreePort(const std::list<UPnPPortMapping>& mappings, const std::string& cameraIp) {
    std::set<std::string> taken;
    for (const UPnPPortMapping& mapping : mappings)
        if (mapping.internalClient != cameraIp)
            taken.insert(mapping.externalPort);
    for (int port = FIRST_PORT; port <= LAST_PORT; ++port)
        if (taken.count(std::to_string(port)) == 0)
            return port;
    return -1;
}

} // namespace

PublicAddress forwardPort(const std::string& cameraIp, int cameraPort, std::chrono::milliseconds limit,
                          const std::stop_token& stop) {
    PublicAddress address;
    UPnPClient gateway(limit, stop);
    if (gateway.discover() != 0)
        return address;
    address.ip = gateway.getExternalIPAddress();
    if (address.ip.empty() || isPrivateIPv4(address.ip)) // then it stands behind another router
        return address;
    const int port = findFreePort(gateway.getPortMappingList(), cameraIp);
    if (port < 0)
        return address;
    const std::string portText = std::to_string(port);
    if (gateway.addPortMapping({cameraIp, std::to_string(cameraPort), portText, "TCP", "Quillbeam Pro"}) != 0)
        return address;
    // Some say yes and forget it.
    const std::list<UPnPPortMapping> mappings = gateway.getPortMappingList();
    const bool isKept = std::any_of(mappings.begin(), mappings.end(),
                                    [&portText](const auto& mapping) { return mapping.externalPort == portText; });
    if (isKept)
        address.port = port;
    return address;
}
