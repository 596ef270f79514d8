#include "app/net/HostResolver.h"

#include "app/net/WakeEvent.h"

#include <cstring>
#include <memory>
#include <mutex>
#include <netdb.h>
#include <poll.h>
#include <thread>

namespace {

std::vector<SocketAddress> lookUp(const std::string& host, const std::string& port, int flags) {
    addrinfo hints = {};
    hints.ai_socktype = SOCK_STREAM;
    hints.ai_protocol = IPPROTO_TCP;
    hints.ai_flags = AI_NUMERICSERV | flags;
    addrinfo* found = nullptr;
    if (getaddrinfo(host.c_str(), port.c_str(), &hints, &found) != 0)
        return {};

    std::vector<SocketAddress> addresses;
    for (const addrinfo* entry = found; entry; entry = entry->ai_next) {
        if (entry->ai_family != AF_INET && entry->ai_family != AF_INET6)
            continue;
        SocketAddress& address = addresses.emplace_back();
        std::memcpy(&address.storage, entry->ai_addr, entry->ai_addrlen);
        address.length = entry->ai_addrlen;
    }
    freeaddrinfo(found);
    return addresses;
}

/// What the looking thread leaves for the asking one, which may have given up by then.
struct Answer {
    WakeEvent ready;
    std::mutex mutex;
    std::vector<SocketAddress> addresses; // guarded by mutex
};

} // namespace

std::vector<SocketAddress> resolveHost(const std::string& host, std::uint16_t port, int milliseconds,
                                       const WakeEvent& cancel) {
    const std::string portText = std::to_string(port);
    if (std::vector<SocketAddress> numeric = lookUp(host, portText, AI_NUMERICHOST); !numeric.empty())
        return numeric;

    // getaddrinfo has no limit of its own and can't be broken off.
    const auto answer = std::make_shared<Answer>();
    std::thread([answer, host, portText] {
        std::vector<SocketAddress> addresses = lookUp(host, portText, 0);
        {
            const std::lock_guard lock(answer->mutex);
            answer->addresses = std::move(addresses);
        }
        answer->ready.set();
    }).detach();

    cancel.waitFor(answer->ready.getDescriptor(), POLLIN, milliseconds);
    const std::lock_guard lock(answer->mutex);
    return std::move(answer->addresses);
}
