#include "app/net/ConnectionValues.h"

#include <mutex>

namespace {

std::mutex g_mutex; // guards all below
ServerAddress g_currentServer;
std::uint32_t g_clientAddrId = 0;
std::string g_serverPublicKey;

} // namespace

ServerAddress getCurrentServer() {
    const std::lock_guard lock(g_mutex);
    return g_currentServer;
}

void setCurrentServer(const ServerAddress& server) {
    const std::lock_guard lock(g_mutex);
    g_currentServer = server;
}

void replaceCurrentServer(const ServerAddress& expected, const ServerAddress& server) {
    const std::lock_guard lock(g_mutex);
    if (g_currentServer == expected)
        g_currentServer = server;
}

std::uint32_t getClientAddrId() {
    const std::lock_guard lock(g_mutex);
    return g_clientAddrId;
}

void setClientAddrId(std::uint32_t id) {
    const std::lock_guard lock(g_mutex);
    g_clientAddrId = id;
}

std::string getServerPublicKey() {
    const std::lock_guard lock(g_mutex);
    return g_serverPublicKey;
}

void setServerPublicKey(const std::string& key) {
    const std::lock_guard lock(g_mutex);
    g_serverPublicKey = key;
}
