#pragma once

#include <cstdint>
#include <string>

// Where the connection goes and how it speaks there. Any thread; the main thread writes.

struct ServerAddress {
    std::string host;
    std::uint16_t port = 0;

    bool operator==(const ServerAddress& other) const = default;
};

ServerAddress getCurrentServer();
void setCurrentServer(const ServerAddress& server);
/// Unless another server than `expected` has been selected meanwhile.
void replaceCurrentServer(const ServerAddress& expected, const ServerAddress& server);

/// The id by which the service's servers address this client; 0 before registration.
std::uint32_t getClientAddrId();
void setClientAddrId(std::uint32_t id);

/// PEM text; empty until the selected server has told it.
std::string getServerPublicKey();
void setServerPublicKey(const std::string& key);
