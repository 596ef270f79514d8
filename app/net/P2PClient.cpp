#include "app/net/P2PClient.h"

#include "app/net/AccountData.h"
#include "app/net/ClientDelegate.h"
#include "app/net/ConnectionValues.h"
#include "app/net/DeviceMode.h"
#include "app/net/EventCustonListenerManager.h"
#include "app/net/FrameFormat.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr std::size_t MAX_TRANSFERS = 4;

bool isCameraMode() {
    return AccountData::getInstance()->getMode() == CAMERA_MODE;
}

/// Length of the shortest datagram that holds all fields of its type.
std::size_t minimumSize(PeerMessage type) {
    switch (type) {
    case PeerMessage::REGISTERED:
        return 16;
    case PeerMessage::PUNCH:
    case PeerMessage::PEER_READY:
    case PeerMessage::SEARCH_LOCALLY:
        return 19;
    case PeerMessage::DATA_REQUEST:
    case PeerMessage::DATA_CHUNK:
        return 17;
    case PeerMessage::ACKNOWLEDGE:
        return 21;
    case PeerMessage::PEER_FOUND:
    case PeerMessage::PEER_FAILED:
    case PeerMessage::PEER_GONE:
    case PeerMessage::STOP:
    case PeerMessage::END_OF_TRANSFER:
        return 13;
    default:
        return PEER_HEADER_SIZE;
    }
}

bool comesFromRendezvous(PeerMessage type) {
    return type == PeerMessage::REGISTERED || type == PeerMessage::PUNCH || type == PeerMessage::PEER_READY ||
           type == PeerMessage::REGISTER_AGAIN || type == PeerMessage::SEARCH_LOCALLY;
}

bool steersTransfer(PeerMessage type) {
    return type == PeerMessage::ACKNOWLEDGE || type == PeerMessage::STOP || type == PeerMessage::END_OF_TRANSFER;
}

template <std::size_t Size>
std::string_view view(const std::array<char, Size>& bytes) {
    return {bytes.data(), bytes.size()};
}

} // namespace

P2PClient::P2PClient(const std::string& rendezvousHost, std::uint16_t rendezvousPort, Role role,
                     LiveUnitHandler onLiveUnit)
    : PeerSocket(static_cast<std::uint8_t>(role)),
      m_rendezvousHost(parseIPv4(rendezvousHost)),
      m_rendezvousPort(rendezvousPort),
      m_onLiveUnit(std::move(onLiveUnit)) {
    // In this order, or the registration could find the socket closed and would not be repeated.
    openSocket();
    std::printf("My local udp port %d\n", getLocalPort());
    registerToServer();
    startReceiving();
}

P2PClient::~P2PClient() {
    stopReceiving();
}

// ---- Registration

void P2PClient::registerToServer() {
    const std::uint16_t port = getLocalPort();
    if (m_registered || port == 0)
        return;
    m_registering = true;
    std::array<char, 7> payload;
    payload[0] = static_cast<char>(m_portOffset.load());
    writeInt32(&payload[1], static_cast<int>(getClientAddrId()));
    payload[5] = static_cast<char>(port >> 8);
    payload[6] = static_cast<char>(port);
    sendToRendezvous(PeerMessage::REGISTER, view(payload));
    // The server compares what it sees on both of its ports to tell the kind of network.
    const auto secondPort = static_cast<std::uint16_t>(m_rendezvousPort + 1);
    sendToAddress(PeerMessage::REGISTER, 0, view(payload), {m_rendezvousHost, secondPort});
}

bool P2PClient::sendToRendezvous(PeerMessage type, std::string_view payload) {
    return sendToAddress(type, 0, payload, {m_rendezvousHost, m_rendezvousPort});
}

void P2PClient::signOff() {
    m_registered = false;
    m_registering = false;
    sendToRendezvous(PeerMessage::SIGN_OFF);
    std::printf("Sign off");
}

void P2PClient::setCameraMode(bool camera) {
    if (camera == isCamera())
        return;
    signOff();
    m_portOffset = static_cast<std::uint8_t>(camera ? Role::CAMERA : Role::VIEWER);
    closeSocket();
}

// ---- The viewer's side

bool P2PClient::connectToPeer(int peerId) {
    std::printf("connect to peerId %d\n", peerId);
    if (!m_coneNat)
        return false;
    {
        const std::lock_guard lock(m_peerMutex);
        m_peers[peerId] = {};
    }
    const auto payload = packInt32(peerId);
    sendToRendezvous(PeerMessage::CONNECT, view(payload));
    sendToRendezvous(PeerMessage::CONNECT, view(payload)); // in case the first gets lost
    return true;
}

P2PClient::PeerState P2PClient::getPeerState(int peerId) {
    const std::lock_guard lock(m_peerMutex);
    const auto peer = m_peers.find(peerId);
    if (peerId == 0 || peer == m_peers.end() || peer->second.failed)
        return PeerState::FAILED;
    if (!peer->second.address.isKnown())
        return PeerState::SEARCHING;
    return peer->second.heard ? PeerState::HEARD : PeerState::FOUND;
}

void P2PClient::sendDataRequest(int peerId, int kind, int cookieId) {
    std::printf("sent request=%d  peerId:%d\n", kind, peerId);
    {
        const std::lock_guard lock(m_inputMutex);
        m_input = std::make_unique<P2PInputBuffer>(peerId, kind, cookieId);
    }
    sendMessage(PeerMessage::DATA_REQUEST, peerId, view(packInt32(kind, cookieId)));
}

void P2PClient::sendStop(int peerId, int cookieId) {
    sendMessage(PeerMessage::STOP, peerId, view(packInt32(cookieId)));
    const std::lock_guard lock(m_inputMutex);
    if (m_input && m_input->belongsTo(peerId, cookieId))
        m_input->close();
}

void P2PClient::endTransfer(int peerId, bool close, int cookieId) {
    if (isCamera())
        return;
    {
        const std::lock_guard lock(m_inputMutex);
        if (m_input && m_input->getPeerId() != peerId)
            return;
        if (m_input && close)
            m_input->close();
    }
    sendMessage(PeerMessage::END_OF_TRANSFER, peerId, view(packInt32(cookieId)));
}

void P2PClient::onChunk(int peerId, std::string_view bytes) {
    const int cookieId = readInt32(bytes, 9);
    std::vector<std::string> units;
    std::optional<P2PInputBuffer::Acknowledgement> acknowledgement;
    int kind = 0;
    {
        std::unique_lock lock(m_inputMutex);
        if (m_input && m_input->isClosed()) {
            lock.unlock();
            endTransfer(peerId, true, cookieId);
            return;
        }
        if (!m_input || !m_input->belongsTo(peerId, cookieId)) {
            lock.unlock();
            sendMessage(PeerMessage::STOP, peerId, view(packInt32(cookieId)));
            return;
        }
        if (isCameraMode()) {
            m_input->close();
            return;
        }
        m_input->write(bytes.substr(17), readInt32(bytes, 13));
        units = m_input->drain();
        acknowledgement = m_input->takeAcknowledgement(P2PInputBuffer::Clock::now());
        kind = m_input->getKind();
    }
    if (acknowledgement)
        acknowledge(peerId, cookieId, *acknowledgement);
    for (const std::string& unit : units)
        deliver(peerId, kind, unit);
}

void P2PClient::acknowledge(int peerId, int cookieId, const P2PInputBuffer::Acknowledgement& what) {
    sendMessage(PeerMessage::ACKNOWLEDGE, peerId, view(packInt32(cookieId, what.position, what.missing)));
}

void P2PClient::onSilence() {
    std::unique_lock lock(m_inputMutex);
    if (!m_input)
        return;
    const auto reminder = m_input->takeReminder(P2PInputBuffer::Clock::now());
    const int peerId = m_input->getPeerId();
    const int cookieId = m_input->getCookieId();
    lock.unlock();
    if (reminder)
        acknowledge(peerId, cookieId, *reminder);
}

std::chrono::milliseconds P2PClient::getSilenceTime() {
    const std::lock_guard lock(m_inputMutex);
    return m_input ? m_input->getPatience() : PeerSocket::getSilenceTime();
}

void P2PClient::deliver(int peerId, int kind, const std::string& unit) const {
    if (kind == P2PInputBuffer::LIVE_STREAM) {
        m_onLiveUnit(unit);
        return;
    }
    ovq::EventCustonListenerManager::getInstance()->postServerFrame(
        FRAME_PLAIN, 1, peerId, static_cast<int>(getClientAddrId()), FrameCommand::PLAYER_CAMERA_CHANNEL, FRAME_REPLY,
        unit.substr(P2PInputBuffer::DATA_HEADER_SIZE));
}

// ---- The camera's side

bool P2PClient::sendToPeers(int kind, std::string_view unit) {
    if (unit.empty())
        return true;
    const std::lock_guard lock(m_transferMutex);
    bool taken = false;
    for (auto& [key, transfer] : m_transfers) {
        if (transfer.buffer->getKind() != kind)
            continue;
        transfer.buffer->write(unit);
        taken = true;
    }
    return taken;
}

void P2PClient::startTransfer(int peerId, int kind, int cookieId, const PeerAddress& viewer) {
    const TransferKey key(peerId, cookieId);
    removeTransfer(key);
    if (m_transfers.size() >= MAX_TRANSFERS)
        return;
    {
        const std::lock_guard lock(m_peerMutex);
        m_peers[peerId].address = viewer;
    }
    {
        const std::lock_guard lock(m_transferMutex);
        m_transfers[key] = {viewer.host, std::make_unique<P2POutputBuffer>(peerId, kind, cookieId, this)};
    }
    if (kind == P2PInputBuffer::LIVE_STREAM && isCameraMode())
        ClientDelegate::getInstance()->startP2PPlay();
}

bool P2PClient::removeTransfer(const TransferKey& key) {
    const std::lock_guard lock(m_transferMutex);
    return m_transfers.erase(key) > 0;
}

void P2PClient::onStop(const TransferKey& key) {
    removeTransfer(key);
    // The viewer may have moved on to another stream.
    const bool watchesOn = std::any_of(m_transfers.begin(), m_transfers.end(),
                                       [&key](const auto& transfer) { return transfer.first.first == key.first; });
    if (watchesOn)
        return;
    bool isLast = false;
    {
        const std::lock_guard lock(m_peerMutex);
        m_peers.erase(key.first);
        isLast = m_peers.empty();
    }
    // Waits for the thread that sends the stream, so no lock may be held.
    if (isLast && isCameraMode())
        ClientDelegate::getInstance()->stopP2PPlay();
}

// ---- Messages

void P2PClient::onDatagram(std::string_view bytes, const PeerAddress& sender) {
    if (bytes.size() < PEER_HEADER_SIZE)
        return;
    const auto type = static_cast<PeerMessage>(bytes[0]);
    if (bytes.size() < minimumSize(type))
        return;
    if (comesFromRendezvous(type)) {
        if (sender.host == m_rendezvousHost)
            onRendezvousMessage(type, bytes);
        return;
    }
    const int senderId = readInt32(bytes, 1);
    if (steersTransfer(type)) {
        steerTransfer(type, senderId, bytes, sender);
        return;
    }
    noteHeard(senderId);
    switch (type) {
    case PeerMessage::PUNCH_DATA:
        std::printf("punch data received, from %s:%d\n", formatIPv4(sender.host).c_str(), sender.port);
        break;
    case PeerMessage::REMOTE_READY:
        if (setPeerAddress(senderId, sender))
            std::printf("#remoteReady ip:%s port:%d peerid:%d#\n", formatIPv4(sender.host).c_str(), sender.port,
                        senderId);
        break;
    case PeerMessage::PEER_FOUND:
        setPeerAddress(readInt32(bytes, 9), sender);
        break;
    case PeerMessage::PEER_FAILED:
    case PeerMessage::PEER_GONE:
        setPeerFailed(readInt32(bytes, 9));
        break;
    case PeerMessage::LOCAL_SEARCH:
        if (readInt32(bytes, 5) != m_ownPeerId)
            break;
        std::printf("internal detect received, from %s:%d\n", formatIPv4(sender.host).c_str(), sender.port);
        sendToAddress(PeerMessage::REMOTE_READY, senderId, {}, sender);
        std::puts("ask data request");
        break;
    case PeerMessage::DATA_REQUEST:
        startTransfer(senderId, readInt32(bytes, 9), readInt32(bytes, 13), sender);
        break;
    case PeerMessage::DATA_CHUNK:
        onChunk(senderId, bytes);
        break;
    default:
        break;
    }
}

void P2PClient::steerTransfer(PeerMessage type, int viewerId, std::string_view bytes, const PeerAddress& sender) {
    // This thread alone changes the transfers, so it may look without their lock, which a writer can hold for long.
    const TransferKey key(viewerId, readInt32(bytes, 9));
    const auto transfer = m_transfers.find(key);
    if (transfer == m_transfers.end() || transfer->second.viewerHost != sender.host)
        return;
    noteHeard(viewerId);
    if (type == PeerMessage::ACKNOWLEDGE)
        transfer->second.buffer->onAck(readInt32(bytes, 13), readInt32(bytes, 17));
    else if (type == PeerMessage::STOP)
        onStop(key);
    else
        removeTransfer(key);
}

void P2PClient::noteHeard(int peerId) {
    const std::lock_guard lock(m_peerMutex);
    const auto peer = m_peers.find(peerId);
    if (peer == m_peers.end())
        return;
    peer->second.heard = true;
    peer->second.failed = false;
}

void P2PClient::onRendezvousMessage(PeerMessage type, std::string_view bytes) {
    if (type == PeerMessage::REGISTERED) {
        onRegistered(bytes);
        return;
    }
    if (type == PeerMessage::REGISTER_AGAIN) {
        if (!m_registering) {
            m_registered = false;
            registerToServer();
        }
        return;
    }
    const PeerAddress address = {static_cast<std::uint32_t>(readInt32(bytes, 9)), readUint16(bytes, 13)};
    const int peerId = readInt32(bytes, 15);
    if (type == PeerMessage::PUNCH) {
        // Makes this side's router let the other side in.
        sendToAddress(PeerMessage::PUNCH_DATA, peerId, {}, address);
        std::printf("Punch data for %d sent to IP %s port %d\n", peerId, formatIPv4(address.host).c_str(),
                    address.port);
        sendToRendezvous(PeerMessage::PUNCH_SENT, view(packInt32(peerId)));
    } else if (type == PeerMessage::PEER_READY) {
        onPeerReady(peerId, address);
    } else {
        sendBroadcast(PeerMessage::LOCAL_SEARCH, peerId, {}, address.port);
    }
}

void P2PClient::onRegistered(std::string_view bytes) {
    m_ownPeerId = readInt32(bytes, 5);
    m_coneNat = bytes[15] != 0;
    m_registering = false;
    m_registered = true;
    if (isCamera())
        AccountData::getInstance()->setPeerId(static_cast<unsigned>(m_ownPeerId.load()));
    sendToRendezvous(PeerMessage::HELLO);
    std::printf("My peer id assigned by server is %d\n", m_ownPeerId.load());
    std::printf("My public IP %s port %d, Cone NAT: %d\n",
                formatIPv4(static_cast<std::uint32_t>(readInt32(bytes, 9))).c_str(), readUint16(bytes, 13),
                static_cast<unsigned char>(bytes[15]));
}

void P2PClient::onPeerReady(int peerId, const PeerAddress& address) {
    std::printf("peer ready %s:%d id %d\n", formatIPv4(address.host).c_str(), address.port, peerId);
    if (isCamera()) {
        sendToAddress(PeerMessage::REMOTE_READY, peerId, {}, address);
        std::puts("ask data request");
    } else {
        setPeerAddress(peerId, address);
    }
}

bool P2PClient::setPeerAddress(int peerId, const PeerAddress& address) {
    const std::lock_guard lock(m_peerMutex);
    const auto peer = m_peers.find(peerId);
    if (peer == m_peers.end()) {
        std::printf("didn't send request to peer %d\n", peerId);
        return false;
    }
    peer->second.address = address;
    return true;
}

void P2PClient::setPeerFailed(int peerId) {
    const std::lock_guard lock(m_peerMutex);
    const auto peer = m_peers.find(peerId);
    if (peer != m_peers.end())
        peer->second.failed = true;
}
