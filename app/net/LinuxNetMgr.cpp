#include "app/net/LinuxNetMgr.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/NativeProxy.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ClientDelegate.h"
#include "app/net/ClientKeys.h"
#include "app/net/DeviceMode.h"
#include "app/net/EventCustonListenerManager.h"
#include "app/net/FrameFormat.h"
#include "app/net/LoggedBody.h"
#include "app/net/P2PClient.h"
#include "app/net/SecurityData.h"
#include "app/net/ServerLink.h"
#include "app/net/SessionFrame.h"
#include "engine/core/Director.h"
#include "engine/core/Log.h"
#include "engine/core/Scheduler.h"
#include "engine/platform/Clock.h"

#include <chrono>
#include <cstdint>
#include <cstdlib>
#include <poll.h>
#include <utility>

namespace {

constexpr std::size_t RECEIVE_SIZE = 16'384;
constexpr std::uint16_t RENDEZVOUS_PORT = 9000;
constexpr int RETRY_PAUSE = 1000; // milliseconds, before a new connect and after a failed one
constexpr std::chrono::milliseconds FAREWELL_LIMIT{1000};

/// How a frame leaves.
enum class Way {
    QUEUE,
    AT_ONCE,       // or not at all
    WITH_PATIENCE, // waits for room in the socket
    MEDIA_CONNECTION,
};

Way wayOf(FrameCommand command) {
    switch (command) {
    case FrameCommand::PLAYER_SOUND:
    case FrameCommand::PLAYER_CAMERA_CHANNEL:
        return Way::AT_ONCE;
    case FrameCommand::RECORDED_FILE:
        return Way::WITH_PATIENCE;
    case FrameCommand::RELAY_MEDIA:
    case FrameCommand::BIND_VIEWER_MEDIA:
        return Way::MEDIA_CONNECTION;
    default:
        return Way::QUEUE;
    }
}

bool sendOn(ServerLink& link, Way way, std::string frame) {
    if (way == Way::WITH_PATIENCE)
        return link.sendWaiting(frame);
    if (way == Way::AT_ONCE)
        return link.sendNow(std::move(frame));
    link.queue(std::move(frame));
    return true;
}

} // namespace

LinuxNetMgr* LinuxNetMgr::getInstance() {
    static LinuxNetMgr* const instance = [] {
        auto* manager = new LinuxNetMgr;
        // The threads must not outlive the process's static objects, which they use.
        std::atexit([] { getInstance()->stop(); });
        return manager;
    }();
    return instance;
}

LinuxNetMgr::LinuxNetMgr()
    : m_gatewayHost(GatewayHost),
      m_gatewayAddress(GatewayAddress),
      m_splitter([] { return AccountData::getInstance()->getAESKey(); },
                 [this](FrameEncryption encryption, std::string_view payload) { handlePayload(encryption, payload); }),
      m_networkName(getNetworkName()),
      m_netConnect([this] { return getSocketTimeout(); }, m_relayPage),
      m_lan(getClientPrivateKeyPath(),
            [](const LinuxUDP::Frame& frame) {
                AccountData::getInstance()->handleLanMessage(frame.command, frame.type, frame.body, frame.sender);
            }),
      m_hubFileIntake(WritablePath + "cache/") {
    engine::Director::getInstance()->getScheduler()->schedule([this](float dt) { update(dt); }, this, 0.1f, false,
                                                              "LinuxNetMgr");
    m_lan.start();
    m_receiveThread = std::thread([this] { runReceiving(); });
}

void LinuxNetMgr::stop() {
    m_running = false;
    m_wake.set();
    m_receiveThread.join();
    m_netConnect.stop();
    if (m_peerClient)
        m_peerClient->stopReceiving();
    m_lan.stop();
    m_hubFileIntake.setServer(nullptr);
}

// ---- Sending

bool LinuxNetMgr::sendFrame(FrameCommand command, FrameType type, const std::string& body, FrameEncryption encryption,
                            int destination, int* sequence) {
    const Way way = wayOf(command);
    if (way == Way::MEDIA_CONNECTION)
        return m_netConnect.sendFrame(command, type, body, encryption, destination);

    const bool isLogged = sequence && command != FrameCommand::PLAYER_SOUND; // which leaves eight times a second
    const std::string name = isLogged ? frameCmdName(command) + "," + frameCmdTypeName(type) : std::string();
    bool isSent = false;
    // Until the sign-in a server lacks the session's key, and may end the connection on which it is being asked for.
    const bool isReadable =
        encryption != FRAME_AES || m_loggedIn || AccountData::getInstance()->getAESKey() == FrameKey;
    if (const std::shared_ptr<ServerLink> link = isReadable ? linkFor(command) : nullptr) {
        const std::uint32_t carried = m_sequence.take();
        if (isLogged)
            engine::log("sendFrame(%s):%s", name.c_str(), loggedBody(body, encryption).c_str());
        if (sequence)
            *sequence = static_cast<int>(carried);
        if (type == FRAME_REQUEST)
            m_requests.add(command, destination, static_cast<int>(carried));
        std::string frame = buildSessionFrame(carried, command, type, body, encryption, destination);
        isSent = !frame.empty() && sendOn(*link, way, std::move(frame));
    }
    if (!isSent && isLogged)
        engine::log("sendFrame error (%s)", name.c_str());
    return isSent;
}

std::shared_ptr<ServerLink> LinuxNetMgr::linkFor(FrameCommand command) const {
    if (command != FrameCommand::GET_ADDR_ID && getClientAddrId() == 0)
        return nullptr;
    const std::lock_guard lock(m_mutex);
    return m_state == ConnectState::CONNECTED ? m_link : nullptr;
}

P2PClient* LinuxNetMgr::getPeerClient() const {
    const std::lock_guard lock(m_mutex);
    return m_peerClient.get();
}

bool LinuxNetMgr::sendP2PFrame(int kind, const std::string& data) {
    P2PClient* client = getPeerClient();
    if (!client)
        return false;
    if (kind == P2PInputBuffer::LIVE_STREAM)
        return client->sendToPeers(kind, data);
    return client->sendToPeers(kind, '\1' + int32ToBigEndian(static_cast<int>(data.size())) + data);
}

void LinuxNetMgr::deliverP2PStream(std::string_view unit) {
    const auto kind = static_cast<RelayPage::StreamData>(unit[0]);
    const int cameraId = readInt32(unit, 1);
    const std::string_view data = unit.substr(P2PInputBuffer::LIVE_HEADER_SIZE);
    if (kind == RelayPage::StreamData::HEADER) {
        m_relayPage.callFor(cameraId, [](RelayPage& page) { page.expectStream(); });
        m_relayPage.post([cameraId, header = std::string(data)](RelayPage& page) {
            if (page.getCameraId() == cameraId)
                page.onStreamHeader(header);
        });
        return;
    }
    m_relayPage.callFor(cameraId, [kind, data](RelayPage& page) { page.decryptStreamData(data, kind); });
}

// ---- State

ConnectState LinuxNetMgr::GetConnectState() const {
    const std::lock_guard lock(m_mutex);
    return m_state;
}

ServerAddress LinuxNetMgr::getLiveServer() const {
    const std::lock_guard lock(m_mutex);
    return m_liveServer;
}

std::string LinuxNetMgr::getLocalAddress() const {
    const std::lock_guard lock(m_mutex);
    return m_localAddress;
}

void LinuxNetMgr::requestReconnect() {
    const std::lock_guard lock(m_mutex);
    if (m_state != ConnectState::CONNECTED)
        return;
    m_state = ConnectState::BROKEN;
    m_wake.set();
}

// ---- Receive thread

void LinuxNetMgr::runReceiving() {
    while (m_running)
        if (!receiveOnce())
            m_wake.wait(RETRY_PAUSE);
    closeLink();
}

bool LinuxNetMgr::receiveOnce() {
    if (m_link && GetConnectState() != ConnectState::CONNECTED) {
        closeLink(FAREWELL_LIMIT); // a reconnect was asked for, maybe right after a sign-off
        return false;
    }
    if (!m_link && !connectToSelected())
        return false;

    TcpSocket& socket = m_link->getSocket();
    if (!m_wake.waitFor(socket.getDescriptor(), POLLIN, RETRY_PAUSE))
        return true;
    char buffer[RECEIVE_SIZE];
    const TcpSocket::Result result = socket.read(buffer, sizeof buffer);
    if (result.status == TcpSocket::Status::CLOSED)
        closeLink();
    // A server that has ended its side is noticed by its silence, like one that hangs.
    if (result.count == 0)
        return result.status == TcpSocket::Status::NOT_YET;

    m_silence = 0;
    m_splitter.feed({buffer, result.count});
    return true;
}

bool LinuxNetMgr::connectToSelected() {
    const ServerAddress selected = getCurrentServer();
    const ServerAddress named = {m_gatewayHost, selected.port};
    const ServerAddress fixed = {m_gatewayAddress, selected.port};
    bool isConnected = connect(selected);
    if (!isConnected && selected == named && named != fixed) {
        replaceCurrentServer(named, fixed);
        isConnected = connect(fixed);
    }
    if (!isConnected) {
        replaceCurrentServer(fixed, named); // which may be known the next time, or lead elsewhere
        return false;
    }
    startPeerClient();
    return true;
}

bool LinuxNetMgr::connect(const ServerAddress& server) {
    {
        const std::lock_guard lock(m_mutex);
        m_state = ConnectState::CONNECTING;
        m_liveServer = server;
    }
    TcpSocket socket = TcpSocket::connect(server.host, server.port, {}, 1000 * m_socketTimeout, m_wake);
    if (socket.isOpen()) {
        useLink(std::move(socket));
        return true;
    }
    const std::lock_guard lock(m_mutex);
    m_state = ConnectState::BROKEN;
    m_liveServer = {};
    return false;
}

void LinuxNetMgr::useLink(TcpSocket socket) {
    auto link = std::make_shared<ServerLink>(std::move(socket), ServerLink::KeepAlive::WHEN_QUIET, getSocketTimeout(),
                                             [this] { requestReconnect(); });
    m_requests.forgetAll();
    {
        const std::lock_guard lock(m_mutex);
        m_link = link;
        m_localAddress = link->getSocket().getLocalAddress();
        m_state = ConnectState::CONNECTED;
    }
    m_lan.useIPv6(link->getSocket().getLocalAddress().find(':') != std::string::npos);
    link->start();
}

void LinuxNetMgr::closeLink(std::chrono::milliseconds limit) {
    std::shared_ptr<ServerLink> link;
    {
        const std::lock_guard lock(m_mutex);
        link = std::move(m_link);
        m_state = ConnectState::BROKEN;
        m_liveServer = {};
        m_wake.clear();
    }
    if (!link)
        return;
    link->end(limit);
    m_splitter.reset();
    m_silence = 0;
    m_loggedIn = false;
    setServerPublicKey(""); // the server may come back with another one, and couldn't read who signs in
    AccountData::getInstance()->getHubData()->setOutdated(true); // before the next connection's number is known
    m_notices.onClosed();
    m_recordingUploads.onClosed();
    AccountData::getInstance()->setSocketId("");
    if (m_peerClient)
        m_peerClient->signOff();
    closeNetConnect();
}

void LinuxNetMgr::startPeerClient() {
    if (m_peerClient || getClientAddrId() == 0)
        return;
    const bool isCamera = AccountData::getInstance()->getMode() == CAMERA_MODE;
    auto client = std::make_unique<P2PClient>(m_gatewayAddress, RENDEZVOUS_PORT,
                                              isCamera ? P2PClient::Role::CAMERA : P2PClient::Role::VIEWER,
                                              [this](std::string_view unit) { deliverP2PStream(unit); });
    const std::lock_guard lock(m_mutex);
    m_peerClient = std::move(client);
}

void LinuxNetMgr::handlePayload(FrameEncryption encryption, std::string_view payload) {
    FrameFields fields = readFrameFields(payload);
    const auto answered = fields.type == FRAME_REPLY ? m_requests.settle(fields) : std::nullopt;
    if (answered && fields.command == FrameCommand::CONNECTION_STATE && m_notices.takeAnswer(*answered))
        return;
    std::string body(payload.substr(FRAME_HEADER_SIZE));
    if (handleCommand(fields.command, body)) {
        ovq::EventCustonListenerManager::getInstance()->postServerFrame(
            encryption, static_cast<int>(fields.sequence), static_cast<int>(fields.source), fields.destination,
            fields.command, fields.type, std::move(body));
    }
}

bool LinuxNetMgr::handleCommand(FrameCommand command, const std::string& body) {
    MYJson::Value json;
    if (isSignIn(command)) {
        if (!parseJson(body, json))
            return false;
        if (jsonInt(json, "status") == 1) {
            m_loggedIn = true;
            m_notices.onSignedIn();
            startNetConnect();
        }
        return true;
    }
    switch (command) {
    case FrameCommand::NET_ERROR:
        return parseJson(body, json);
    case FrameCommand::RECORDED_FILE:
        // The answers to the pieces, which are numbered from 1, say nothing.
        json = stringToObject(body);
        if (!json.empty() && jsonInt(json, "sequence") == 0)
            m_recordingUploads.setAccepted(jsonInt(json, "fileId"), jsonInt(json, "status") == 1);
        return false;
    default:
        return true;
    }
}

// ---- Main thread

void LinuxNetMgr::followMode(int mode) {
    P2PClient* client = getPeerClient();
    if (client && mode == 0)
        client->signOff();
    else if (client)
        client->setCameraMode(mode == CAMERA_MODE);
}

void LinuxNetMgr::update(float dt) {
    AccountData::getInstance()->getSecurityData()->setConnected(m_loggedIn);
    std::shared_ptr<ServerLink> link;
    {
        const std::lock_guard lock(m_mutex);
        link = m_link;
    }
    if (link) {
        m_silence += dt;
        link->update(dt);
    }

    constexpr float NETWORK_INTERVAL = 3; // seconds
    m_netConnect.update(dt);
    m_networkClock += dt;
    if (m_networkClock > NETWORK_INTERVAL) {
        m_networkClock = 0;
        if (hasNetworkChanged() && link)
            link->giveUp();
    } else if (link && static_cast<int>(m_silence) > m_socketTimeout) {
        m_silence = 0;
        link->giveUp();
    }
}

bool LinuxNetMgr::hasNetworkChanged() {
    std::string name = getNetworkName();
    if (name == m_networkName)
        return false;
    const bool wasKnown = !m_networkName.empty(); // the system takes a moment to tell the first one
    m_networkName = std::move(name);
    return wasKnown;
}

void LinuxNetMgr::onEnterForeground() {
    constexpr std::chrono::seconds LONG_SLEEP(11);
    m_networkClock = 0;
    if (!hasNetworkChanged() && engine::Clock::getInstance().steadyNow() - BackgroundTime < LONG_SLEEP)
        return;
    if (const std::shared_ptr<ServerLink> link = linkFor(FrameCommand::GET_ADDR_ID)) // which always can be sent
        link->giveUp();
    ClientDelegate::getInstance()->onAwake();
}
