#include "app/net/UdpSocket.h"

#include <cerrno>
#include <cstdio>
#include <netinet/in.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <sys/uio.h>
#include <unistd.h>

namespace {

iovec part(std::string_view bytes) {
    return {const_cast<char*>(bytes.data()), bytes.size()};
}

} // namespace

std::shared_ptr<UdpSocket> UdpSocket::open(std::uint16_t port) {
    const int descriptor = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    if (descriptor < 0)
        return nullptr;
    std::shared_ptr<UdpSocket> result(new UdpSocket(descriptor));

    const timeval sendTimeout = {2, 0};
    setsockopt(descriptor, SOL_SOCKET, SO_SNDTIMEO, &sendTimeout, sizeof sendTimeout);
    // A whole window may arrive at once. The system gives what it allows.
    const int receiveSize = 2 * PEER_RING_SIZE;
    setsockopt(descriptor, SOL_SOCKET, SO_RCVBUF, &receiveSize, sizeof receiveSize);

    const int on = 1;
    if (setsockopt(descriptor, SOL_SOCKET, SO_BROADCAST, &on, sizeof on) != 0 ||
        setsockopt(descriptor, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on) != 0) {
        std::perror("setsockopt");
        return nullptr;
    }
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    if (bind(descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0)
        return nullptr;
    return result;
}

UdpSocket::~UdpSocket() {
    close(m_descriptor);
}

bool UdpSocket::join(const PeerAddress& group) const {
    const ip_mreq membership = {.imr_multiaddr = {htonl(group.host)}, .imr_interface = {htonl(INADDR_ANY)}};
    return setsockopt(m_descriptor, IPPROTO_IP, IP_ADD_MEMBERSHIP, &membership, sizeof membership) == 0;
}

bool UdpSocket::send(std::string_view header, std::string_view payload, std::string_view data,
                     const PeerAddress& address) const {
    sockaddr_in target = {};
    target.sin_family = AF_INET;
    target.sin_port = htons(address.port);
    target.sin_addr.s_addr = htonl(address.host);
    iovec parts[] = {part(header), part(payload), part(data)};
    msghdr message = {};
    message.msg_name = &target;
    message.msg_namelen = sizeof target;
    message.msg_iov = parts;
    message.msg_iovlen = 3;
    // Streams keep to the pace of the network. Everything else is short, and the main thread may be asking.
    return sendmsg(m_descriptor, &message, data.empty() ? MSG_DONTWAIT : 0) >= 0;
}

UdpSocket::Status UdpSocket::receive(char* buffer, std::size_t size, std::size_t& count, PeerAddress& sender) const {
    sockaddr_in source = {};
    socklen_t length = sizeof source;
    const ssize_t result =
        recvfrom(m_descriptor, buffer, size, MSG_DONTWAIT, reinterpret_cast<sockaddr*>(&source), &length);
    if (result < 0)
        return errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR ? Status::NOTHING : Status::BROKEN;
    count = static_cast<std::size_t>(result);
    sender = {ntohl(source.sin_addr.s_addr), ntohs(source.sin_port)};
    return Status::RECEIVED;
}
