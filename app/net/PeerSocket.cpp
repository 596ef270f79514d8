#include "app/net/PeerSocket.h"

#include "app/net/UdpSocket.h"

#include <array>
#include <poll.h>
#include <vector>

namespace {

constexpr std::size_t MAX_DATAGRAM = 20'480;
constexpr int RETRY_PAUSE = 1000; // milliseconds
constexpr std::uint32_t BROADCAST_HOST = 0xFFFFFFFF;
/// Datagrams between two looks at whether the socket was closed.
constexpr int DRAIN_LIMIT = 64;

} // namespace

PeerSocket::PeerSocket(std::uint8_t portOffset) : m_portOffset(portOffset) {}

PeerSocket::~PeerSocket() {
    stopReceiving();
}

void PeerSocket::startReceiving() {
    m_running = true;
    m_thread = std::thread([this] { runReceiving(); });
}

void PeerSocket::stopReceiving() {
    m_running = false;
    m_wake.set();
    if (m_thread.joinable())
        m_thread.join();
}

bool PeerSocket::openSocket() {
    const std::lock_guard lock(m_socketMutex);
    if (m_socket)
        return true;
    const auto port = static_cast<std::uint16_t>(FIRST_LOCAL_PORT + m_portOffset);
    m_socket = UdpSocket::open(port);
    m_localPort = m_socket ? port : 0;
    return m_socket != nullptr;
}

void PeerSocket::closeSocket() {
    const std::lock_guard lock(m_socketMutex);
    m_socket.reset();
    m_localPort = 0;
    m_wake.set();
}

std::shared_ptr<UdpSocket> PeerSocket::getSocket() const {
    const std::lock_guard lock(m_socketMutex);
    return m_socket;
}

// ---- Sending

bool PeerSocket::sendMessage(PeerMessage type, int peerId, std::string_view payload, std::string_view data) {
    PeerAddress address;
    {
        const std::lock_guard lock(m_peerMutex);
        const auto peer = m_peers.find(peerId);
        if (peer == m_peers.end())
            return false;
        address = peer->second.address;
    }
    return send(type, peerId, payload, data, address);
}

bool PeerSocket::sendToAddress(PeerMessage type, int target, std::string_view payload, const PeerAddress& address) {
    return send(type, target, payload, {}, address);
}

bool PeerSocket::sendBroadcast(PeerMessage type, int target, std::string_view payload, std::uint16_t port) {
    return send(type, target, payload, {}, {BROADCAST_HOST, port});
}

bool PeerSocket::send(PeerMessage type, int target, std::string_view payload, std::string_view data,
                      const PeerAddress& address) const {
    const std::shared_ptr<UdpSocket> socket = getSocket();
    if (!socket || !address.isKnown())
        return false;
    std::array<char, PEER_HEADER_SIZE> header;
    header[0] = static_cast<char>(type);
    writeInt32(&header[1], m_ownPeerId);
    writeInt32(&header[5], target);
    return socket->send({header.data(), header.size()}, payload, data, address);
}

// ---- Receive thread

void PeerSocket::runReceiving() {
    std::vector<char> buffer(MAX_DATAGRAM);
    while (m_running) {
        if (!openSocket()) {
            m_wake.wait(RETRY_PAUSE);
            m_wake.clear();
            continue;
        }
        const std::shared_ptr<UdpSocket> socket = getSocket();
        if (!socket)
            continue;
        if (!m_wake.waitFor(socket->getDescriptor(), POLLIN, static_cast<int>(getSilenceTime().count()))) {
            if (m_wake.wait(0))
                m_wake.clear();
            else
                onSilence();
            continue;
        }
        auto status = UdpSocket::Status::RECEIVED;
        for (int i = 0; i < DRAIN_LIMIT && status == UdpSocket::Status::RECEIVED; ++i) {
            std::size_t count = 0;
            PeerAddress sender;
            status = socket->receive(buffer.data(), buffer.size(), count, sender);
            if (status == UdpSocket::Status::RECEIVED && count > 0)
                onDatagram({buffer.data(), count}, sender);
        }
        if (status == UdpSocket::Status::BROKEN)
            closeSocket();
    }
}
