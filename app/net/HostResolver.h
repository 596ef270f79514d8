#pragma once

#include <cstdint>
#include <netinet/in.h>
#include <string>
#include <sys/socket.h>
#include <vector>

class WakeEvent;

/// Where a TCP socket connects to, IPv4 or IPv6.
struct SocketAddress {
    sockaddr_storage storage = {};
    socklen_t length = 0;
};

/// The addresses of a host, in the system's order of preference. Empty when it has none, when the system needs more
/// than `milliseconds` to tell, or when `cancel` is set meanwhile.
std::vector<SocketAddress> resolveHost(const std::string& host, std::uint16_t port, int milliseconds,
                                       const WakeEvent& cancel);
