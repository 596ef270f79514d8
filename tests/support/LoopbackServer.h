#pragma once

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdint>
#include <string>
#include <utility>

/// A peer on this machine that does nothing by itself: a test accepts, reads and writes for it.
class LoopbackServer {
public:
    /// On a free port of 127.0.0.1, unless told otherwise.
    explicit LoopbackServer(const std::string& host = "127.0.0.1", std::uint16_t port = 0)
        : m_address{AF_INET, htons(port), {::inet_addr(host.c_str())}, {}} {
        ::bind(m_listener, reinterpret_cast<sockaddr*>(&m_address), sizeof m_address);
        ::listen(m_listener, 8);
        socklen_t length = sizeof m_address;
        ::getsockname(m_listener, reinterpret_cast<sockaddr*>(&m_address), &length);
    }

    ~LoopbackServer() {
        for (const int filler : m_fillers)
            ::close(filler);
        ::close(m_peer);
        ::close(m_listener);
    }

    LoopbackServer(const LoopbackServer&) = delete;
    LoopbackServer& operator=(const LoopbackServer&) = delete;

    const sockaddr_in& address() const { return m_address; }
    std::uint16_t port() const { return ntohs(m_address.sin_port); }

    /// Takes the next connection in place of the last one.
    bool accept(int milliseconds = 10'000) {
        pollfd entry = {m_listener, POLLIN, 0};
        if (::poll(&entry, 1, milliseconds) <= 0)
            return false;
        ::close(m_peer);
        m_peer = ::accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC);
        return true;
    }

    /// Fills the queue of waiting connections, so that further ones get neither a yes nor a no.
    void refuseToAnswer() {
        ::listen(m_listener, 0);
        for (int& filler : m_fillers) {
            filler = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
            ::connect(filler, reinterpret_cast<const sockaddr*>(&m_address), sizeof m_address);
        }
    }

    void answerAgain() {
        ::listen(m_listener, 8);
        while (accept(0)) {
        }
    }

    void hangUp() { ::close(std::exchange(m_peer, -1)); }

    void write(const std::string& bytes) { ::send(m_peer, bytes.data(), bytes.size(), MSG_NOSIGNAL); }

    /// What has arrived, at most `size` bytes; empty when there is nothing in time or the client has gone.
    std::string read(std::size_t size = 65'536, int milliseconds = 10'000) {
        pollfd entry = {m_peer, POLLIN, 0};
        if (::poll(&entry, 1, milliseconds) <= 0)
            return {};
        std::string bytes(size, '\0');
        const ssize_t count = ::recv(m_peer, bytes.data(), size, 0);
        bytes.resize(count > 0 ? static_cast<std::size_t>(count) : 0);
        return bytes;
    }

private:
    sockaddr_in m_address;
    int m_listener = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    int m_peer = -1;
    int m_fillers[2] = {-1, -1};
};
