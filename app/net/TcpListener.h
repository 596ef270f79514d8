#pragma once

#include "app/net/TcpSocket.h"

#include <cstdint>

class WakeEvent;

/// Takes connections on one port of all IPv4 addresses of this machine. Used by one thread.
class TcpListener {
public:
    /// 0 for a free port.
    explicit TcpListener(std::uint16_t port);

    /// False when the port is taken.
    bool isOpen() const { return m_socket.isOpen(); }
    std::uint16_t getPort() const;

    /// Waits for the next one. Not open when `cancel` was set meanwhile, or the client has gone again. What is written
    /// leaves at once: streams must not wait for their own next frame.
    TcpSocket accept(const WakeEvent& cancel) const;

private:
    TcpSocket m_socket;
};
