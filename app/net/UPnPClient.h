#pragma once

#include "app/net/StopEvent.h"

#include <chrono>
#include <cstdint>
#include <list>
#include <stop_token>
#include <string>

struct PeerAddress;

/// A port of the internet gateway that leads to a device on the local network, in the words of the gateway.
struct UPnPPortMapping {
    std::string internalClient; // the device's address
    std::string internalPort;
    std::string externalPort;
    std::string protocol; // "TCP" or "UDP"
    std::string description;
};

/// Asks the home's router to forward ports. `discover` comes first. Every call blocks until the gateway has answered,
/// for 5 seconds at most; none waits beyond the client's own time or a requested stop. One thread at a time.
class UPnPClient {
public:
    explicit UPnPClient(std::chrono::milliseconds limit = std::chrono::seconds(10), std::stop_token stop = {});

    /// 0 when a gateway has been found.
    int discover();

    /// Empty when the gateway doesn't tell.
    std::string getExternalIPAddress();
    /// 0 when the gateway has accepted it.
    int addPortMapping(const UPnPPortMapping& mapping);
    /// Adds it and looks whether it is there: some gateways say yes and forget it.
    bool forward(const UPnPPortMapping& mapping);
    std::list<UPnPPortMapping> getPortMappingList();
    /// `found` tells whether there is a mapping at that place.
    UPnPPortMapping getGenericPortMappingEntry(unsigned index, bool* found);

private:
    std::string searchGateway(PeerAddress& sender) const;
    /// The reply's head and body; empty without an answer.
    std::string httpGet(const std::string& path) const;
    std::string sendAction(const std::string& action, const std::string& arguments) const;
    std::string exchange(const std::string& request) const;
    /// Milliseconds.
    int getNextWait() const;

    const std::chrono::steady_clock::time_point m_end;
    const StopEvent m_cancel;
    std::string m_host; // a dotted IPv4 address
    std::uint16_t m_port = 0;
    std::string m_controlUrl;
};
