#pragma once

#include "app/net/PeerMessage.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

/// A datagram socket in a test's hand.
class DatagramPort {
public:
    /// Port 0 takes a free one.
    explicit DatagramPort(const std::string& host = "127.0.0.1", std::uint16_t port = 0) {
        const int shared = 1; // with a socket on all addresses
        ::setsockopt(m_socket, SOL_SOCKET, SO_REUSEADDR, &shared, sizeof shared);
        sockaddr_in address = native({parseIPv4(host), port});
        if (::bind(m_socket, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0) {
            ::perror("bind");
            ::abort();
        }
        socklen_t length = sizeof address;
        ::getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &length);
        m_address = {ntohl(address.sin_addr.s_addr), ntohs(address.sin_port)};
        const int size = 4'000'000;
        ::setsockopt(m_socket, SOL_SOCKET, SO_RCVBUF, &size, sizeof size);
    }
    ~DatagramPort() { ::close(m_socket); }
    DatagramPort(const DatagramPort&) = delete;
    DatagramPort& operator=(const DatagramPort&) = delete;

    const PeerAddress& address() const { return m_address; }

    void send(std::string_view bytes, const PeerAddress& target) const {
        const sockaddr_in address = native(target);
        ::sendto(m_socket, bytes.data(), bytes.size(), 0, reinterpret_cast<const sockaddr*>(&address), sizeof address);
    }

    /// Empty when nothing comes in time.
    std::string receive(int milliseconds = 5000, PeerAddress* sender = nullptr) const {
        pollfd entry = {m_socket, POLLIN, 0};
        if (::poll(&entry, 1, milliseconds) <= 0)
            return {};
        std::array<char, 65536> buffer;
        sockaddr_in source{};
        socklen_t length = sizeof source;
        const ssize_t count =
            ::recvfrom(m_socket, buffer.data(), buffer.size(), 0, reinterpret_cast<sockaddr*>(&source), &length);
        if (sender)
            *sender = {ntohl(source.sin_addr.s_addr), ntohs(source.sin_port)};
        return {buffer.data(), count > 0 ? static_cast<std::size_t>(count) : 0};
    }

private:
    static sockaddr_in native(const PeerAddress& address) {
        sockaddr_in result{};
        result.sin_family = AF_INET;
        result.sin_port = htons(address.port);
        result.sin_addr.s_addr = htonl(address.host);
        return result;
    }

    int m_socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    PeerAddress m_address;
};

/// A message between peers as it travels.
template <typename... Numbers>
std::string peerMessage(PeerMessage type, int sender, int target, Numbers... numbers) {
    const auto fields = packInt32(sender, target, numbers...);
    return static_cast<char>(type) + std::string(fields.data(), fields.size());
}
