#include "app/net/TcpListener.h"

#include "app/net/WakeEvent.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>

TcpListener::TcpListener(std::uint16_t port)
    : m_socket(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, IPPROTO_TCP)) {
    constexpr int BACKLOG = 10;
    constexpr int ON = 1;
    const int descriptor = m_socket.getDescriptor();
    const sockaddr_in address = {AF_INET, htons(port), {htonl(INADDR_ANY)}, {}};
    setsockopt(descriptor, SOL_SOCKET, SO_REUSEADDR, &ON, sizeof ON);
    if (bind(descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 ||
        listen(descriptor, BACKLOG) != 0)
        m_socket = {};
}

std::uint16_t TcpListener::getPort() const {
    sockaddr_in address = {};
    socklen_t length = sizeof address;
    getsockname(m_socket.getDescriptor(), reinterpret_cast<sockaddr*>(&address), &length);
    return ntohs(address.sin_port);
}

TcpSocket TcpListener::accept(const WakeEvent& cancel) const {
    constexpr int NO_LIMIT = -1;
    constexpr int ON = 1;
    if (!cancel.waitFor(m_socket.getDescriptor(), POLLIN, NO_LIMIT))
        return {};
    TcpSocket client(accept4(m_socket.getDescriptor(), nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC));
    setsockopt(client.getDescriptor(), IPPROTO_TCP, TCP_NODELAY, &ON, sizeof ON);
    return client;
}
