#include "app/net/TcpSocket.h"

#include "app/net/HostResolver.h"
#include "app/net/WakeEvent.h"

#include <cerrno>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <unistd.h>
#include <utility>

namespace {

TcpSocket::Result resultOf(ssize_t count) {
    if (count >= 0)
        return {TcpSocket::Status::DONE, static_cast<std::size_t>(count)};
    const bool again = errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR;
    return {again ? TcpSocket::Status::NOT_YET : TcpSocket::Status::CLOSED, 0};
}

bool finishConnect(int descriptor, int milliseconds, const WakeEvent& cancel) {
    if (errno != EINPROGRESS || !cancel.waitFor(descriptor, POLLOUT, milliseconds))
        return false;
    int error = 0;
    socklen_t length = sizeof error;
    return getsockopt(descriptor, SOL_SOCKET, SO_ERROR, &error, &length) == 0 && error == 0;
}

} // namespace

TcpSocket::~TcpSocket() {
    if (isOpen())
        close(m_descriptor);
}

TcpSocket::TcpSocket(TcpSocket&& other) noexcept : m_descriptor(std::exchange(other.m_descriptor, -1)) {}

TcpSocket& TcpSocket::operator=(TcpSocket&& other) noexcept {
    std::swap(m_descriptor, other.m_descriptor);
    return *this;
}

TcpSocket TcpSocket::connect(const SocketAddress& address, BufferSizes buffers, int milliseconds,
                             const WakeEvent& cancel) {
    TcpSocket result(socket(address.storage.ss_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, IPPROTO_TCP));
    const int descriptor = result.m_descriptor;
    if (!result.isOpen())
        return {};
    setsockopt(descriptor, SOL_SOCKET, SO_RCVBUF, &buffers.receive, sizeof buffers.receive);
    setsockopt(descriptor, SOL_SOCKET, SO_SNDBUF, &buffers.send, sizeof buffers.send);
    if (::connect(descriptor, reinterpret_cast<const sockaddr*>(&address.storage), address.length) != 0 &&
        !finishConnect(descriptor, milliseconds, cancel))
        return {};
    return result;
}

TcpSocket TcpSocket::connect(const std::string& host, std::uint16_t port, BufferSizes buffers, int milliseconds,
                             const WakeEvent& cancel) {
    for (const SocketAddress& address : resolveHost(host, port, milliseconds, cancel)) {
        TcpSocket socket = connect(address, buffers, milliseconds, cancel);
        if (socket.isOpen())
            return socket;
    }
    return {};
}

std::string TcpSocket::getLocalAddress() const {
    sockaddr_storage address = {};
    socklen_t length = sizeof address;
    char text[NI_MAXHOST] = {};
    if (getsockname(m_descriptor, reinterpret_cast<sockaddr*>(&address), &length) != 0 ||
        getnameinfo(reinterpret_cast<const sockaddr*>(&address), length, text, sizeof text, nullptr, 0,
                    NI_NUMERICHOST) != 0)
        return {};
    return text;
}

TcpSocket::Result TcpSocket::read(char* buffer, std::size_t size) {
    return resultOf(recv(m_descriptor, buffer, size, 0));
}

TcpSocket::Result TcpSocket::write(std::string_view bytes) {
    return resultOf(send(m_descriptor, bytes.data(), bytes.size(), MSG_NOSIGNAL));
}

void TcpSocket::limitDelivery(int milliseconds) {
    setsockopt(m_descriptor, IPPROTO_TCP, TCP_USER_TIMEOUT, &milliseconds, sizeof milliseconds);
}

bool TcpSocket::waitForRoom(int milliseconds) const {
    pollfd entry = {m_descriptor, POLLOUT, 0};
    return poll(&entry, 1, milliseconds) != 0;
}

void TcpSocket::shutDown() {
    shutdown(m_descriptor, SHUT_RDWR);
}

void TcpSocket::giveUp() {
    const linger dropUnsent = {.l_onoff = 1, .l_linger = 0};
    setsockopt(m_descriptor, SOL_SOCKET, SO_LINGER, &dropUnsent, sizeof dropUnsent);
    shutDown();
}
