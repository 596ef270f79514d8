#include "app/net/ipcamera/PortForwarding.h"

#include "app/foundation/StringHelpers.h"
#include "app/net/UPnPClient.h"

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
    if (gateway.forward({cameraIp, std::to_string(cameraPort), std::to_string(port), "TCP", "Quillbeam Pro"}))
        address.port = port;
    return address;
}
