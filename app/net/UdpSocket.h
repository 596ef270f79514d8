#pragma once

#include "app/net/PeerMessage.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string_view>

/// An IPv4 datagram socket on all of the machine's addresses. Any thread may send while one receives.
class UdpSocket {
public:
    /// Null when the port can't be had. It may be shared with other sockets that allow it.
    static std::shared_ptr<UdpSocket> open(std::uint16_t port);
    ~UdpSocket();
    UdpSocket(const UdpSocket&) = delete;
    UdpSocket& operator=(const UdpSocket&) = delete;

    int getDescriptor() const { return m_descriptor; }

    /// From now on it receives what comes for the multicast group too. False when the network can't.
    bool join(const PeerAddress& group) const;

    /// One datagram made of three parts. May wait for room in the system's queue if there is `data`.
    bool send(std::string_view header, std::string_view payload, std::string_view data,
              const PeerAddress& address) const;

    enum class Status { RECEIVED, NOTHING, BROKEN };
    /// Never waits. Cuts a datagram that is longer than the buffer.
    Status receive(char* buffer, std::size_t size, std::size_t& count, PeerAddress& sender) const;

private:
    explicit UdpSocket(int descriptor) : m_descriptor(descriptor) {}

    const int m_descriptor;
};
