#pragma once

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <string>

/// A connection to a server on this machine.
class LoopbackClient {
public:
    explicit LoopbackClient(int port) {
        const sockaddr_in address = {AF_INET, htons(static_cast<std::uint16_t>(port)), {htonl(INADDR_LOOPBACK)}, {}};
        ::connect(m_socket, reinterpret_cast<const sockaddr*>(&address), sizeof address);
    }
    ~LoopbackClient() { ::close(m_socket); }
    LoopbackClient(const LoopbackClient&) = delete;
    LoopbackClient& operator=(const LoopbackClient&) = delete;

    void write(const std::string& text) const { ::send(m_socket, text.data(), text.size(), MSG_NOSIGNAL); }

    /// Has the connection end at once and without a goodbye.
    void tearOff() const {
        const linger none = {1, 0};
        ::setsockopt(m_socket, SOL_SOCKET, SO_LINGER, &none, sizeof none);
    }

    /// Nothing more will come from here.
    void finish() const { ::shutdown(m_socket, SHUT_WR); }

    /// Until so many bytes have come, or the other side has closed or is silent.
    std::string read(std::size_t size, int milliseconds = 10'000) const {
        std::string result;
        char buffer[10'000];
        pollfd entry = {m_socket, POLLIN, 0};
        while (result.size() < size && ::poll(&entry, 1, milliseconds) > 0) {
            const ssize_t count = ::recv(m_socket, buffer, std::min(size - result.size(), sizeof buffer), 0);
            if (count <= 0)
                break;
            result.append(buffer, static_cast<std::size_t>(count));
        }
        return result;
    }

    bool isClosed() const {
        pollfd entry = {m_socket, POLLIN, 0};
        char byte;
        return ::poll(&entry, 1, 10'000) > 0 && ::recv(m_socket, &byte, 1, 0) <= 0;
    }

private:
    int m_socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
};
