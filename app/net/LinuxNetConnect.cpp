#include "app/net/LinuxNetConnect.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ConnectionValues.h"
#include "app/net/DeviceMode.h"
#include "app/net/EventCustonListenerManager.h"
#include "app/net/FrameFormat.h"
#include "app/net/RelayPage.h"
#include "app/net/ServerLink.h"
#include "app/net/SessionFrame.h"
#include "engine/core/Log.h"

#include <poll.h>
#include <utility>

namespace {

constexpr std::size_t RECEIVE_SIZE = 16'384;
constexpr TcpSocket::BufferSizes BUFFERS = {.receive = 65'536, .send = 8'192};
constexpr int NO_LIMIT = -1;

bool isSessionReady() {
    const AccountData* account = AccountData::getInstance();
    return account->getMode() != 0 && !account->getToken().empty() && !account->getSocketId().empty();
}

/// Without its number: the screens know those of the other connection.
void postFrame(const FrameFields& fields, FrameCommand command, std::string_view body) {
    ovq::EventCustonListenerManager::getInstance()->postServerFrame(FRAME_PLAIN, UNKNOWN_REQUEST,
                                                                    static_cast<int>(fields.source), fields.destination,
                                                                    command, fields.type, std::string(body));
}

} // namespace

LinuxNetConnect::LinuxNetConnect(std::function<int()> timeout, RelayPageHolder& relayPage)
    : m_timeout(std::move(timeout)),
      m_relayPage(relayPage),
      m_splitter([] { return AccountData::getInstance()->getAESKey(); },
                 [this](int /*encryption*/, std::string_view payload) { handlePayload(payload); }) {
    m_receiveThread = std::thread([this] { runReceiving(); });
}

LinuxNetConnect::~LinuxNetConnect() {
    stop();
}

void LinuxNetConnect::stop() {
    m_running = false;
    m_end.set();
    m_wake.set();
    if (m_receiveThread.joinable())
        m_receiveThread.join();
}

// ---- Any thread

void LinuxNetConnect::resume() {
    const std::lock_guard lock(m_mutex);
    m_paused = false;
    m_wake.set();
}

void LinuxNetConnect::close() {
    const std::lock_guard lock(m_mutex);
    closeLocked();
}

void LinuxNetConnect::closeLocked() {
    if (m_state != State::CONNECTED)
        return;
    m_state = State::CLOSED;
    m_paused = true;
    m_bound = false;
    // The receive thread wakes up and does the rest.
    m_link->getSocket().shutDown();
    m_wake.set();
}

bool LinuxNetConnect::sendFrame(FrameCommand command, FrameType type, const std::string& body,
                                FrameEncryption encryption, int destination) {
    std::shared_ptr<ServerLink> link;
    {
        const std::lock_guard lock(m_mutex);
        if (m_state != State::CONNECTED)
            return false;
        link = m_link;
    }
    std::string frame = buildSessionFrame(m_sequence.take(), command, type, body, encryption, destination);
    if (frame.empty()) {
        if (encryption == FRAME_AES)
            engine::log("EncodeAES(AccountData::getInstance()->getAESKey(),data2);");
        return false;
    }
    if (command != FrameCommand::RELAY_MEDIA)
        return link->sendNow(std::move(frame));
    if (link->sendWaiting(frame))
        return true;

    const std::lock_guard lock(m_mutex);
    if (m_link == link)
        closeLocked();
    return false;
}

LinuxNetConnect::State LinuxNetConnect::getState() const {
    const std::lock_guard lock(m_mutex);
    return m_state;
}

bool LinuxNetConnect::isBound() const {
    const std::lock_guard lock(m_mutex);
    return m_bound;
}

bool LinuxNetConnect::isPaused() const {
    const std::lock_guard lock(m_mutex);
    return m_paused;
}

// ---- Main thread

void LinuxNetConnect::update(float dt) {
    constexpr int LONGEST_SILENCE = 21; // seconds
    std::shared_ptr<ServerLink> link;
    {
        const std::lock_guard lock(m_mutex);
        if (m_state != State::CONNECTED)
            return;
        link = m_link;
    }
    link->update(dt);
    m_silence += dt;
    if (static_cast<int>(m_silence) >= LONGEST_SILENCE)
        close();
    else if (!m_bindSent && isSessionReady())
        m_wake.set();
}

// ---- Receive thread

void LinuxNetConnect::runReceiving() {
    while (m_running) {
        if (getState() == State::CONNECTED) {
            receiveOnce();
        } else {
            endLink();
            if (isPaused())
                m_wake.wait(NO_LIMIT);
            else
                connectToSelected();
        }
        m_wake.clear();
    }
    endLink();
}

void LinuxNetConnect::connectToSelected() {
    {
        const std::lock_guard lock(m_mutex);
        m_state = State::CONNECTING;
    }
    const ServerAddress server = getCurrentServer();
    TcpSocket socket = TcpSocket::connect(server.host, server.port, BUFFERS, 1000 * m_timeout(), m_end);
    if (!socket.isOpen()) {
        const std::lock_guard lock(m_mutex);
        m_state = State::CLOSED;
        m_paused = true;
        return;
    }

    const auto link = std::make_shared<ServerLink>(std::move(socket), ServerLink::KeepAlive::ALWAYS, m_timeout(),
                                                   [this] { close(); });
    link->start();
    m_silence = 0;
    // Before anyone else can send: the server takes no media from strangers.
    bindToSession(*link);
    const std::lock_guard lock(m_mutex);
    m_link = link;
    m_state = State::CONNECTED;
}

void LinuxNetConnect::endLink() {
    std::shared_ptr<ServerLink> link;
    {
        const std::lock_guard lock(m_mutex);
        link = std::move(m_link);
    }
    if (!link)
        return;
    link->end();
    m_splitter.reset();
    m_bindSent = false;
}

void LinuxNetConnect::receiveOnce() {
    bindToSession(*m_link);
    TcpSocket& socket = m_link->getSocket();
    if (!m_wake.waitFor(socket.getDescriptor(), POLLIN, NO_LIMIT))
        return;
    char buffer[RECEIVE_SIZE];
    const TcpSocket::Result result = socket.read(buffer, sizeof buffer);
    if (result.status == TcpSocket::Status::NOT_YET)
        return;
    if (result.count == 0) {
        close();
        return;
    }
    m_silence = 0;
    m_splitter.feed({buffer, result.count});
}

void LinuxNetConnect::bindToSession(ServerLink& link) {
    if (m_bindSent || !isSessionReady())
        return;
    m_bindSent = true;
    const AccountData* account = AccountData::getInstance();
    const bool isViewer = account->getMode() == VIEWER_MODE;
    MYJson::Value body;
    body["userId"] = account->getUserId();
    body["token"] = bytesToHex(account->getAESKey());
    body["socketId"] = account->getSocketId();
    body["socketType"] = isViewer ? 3 : 2;
    link.sendNow(buildSessionFrame(m_sequence.take(),
                                   isViewer ? FrameCommand::BIND_VIEWER_MEDIA : FrameCommand::BIND_CAMERA_MEDIA,
                                   FRAME_REQUEST, jsonToString(body), FRAME_RSA, SERVER_ADDR_ID));
}

void LinuxNetConnect::handlePayload(std::string_view payload) {
    const FrameFields fields = readFrameFields(payload);
    const std::string_view body = payload.substr(FRAME_HEADER_SIZE);
    if (fields.command == FrameCommand::RELAY_MEDIA)
        relayMedia(fields, body);
    else if (fields.type != FRAME_REPLY)
        return;
    else if (fields.command == FrameCommand::BIND_CAMERA_MEDIA || fields.command == FrameCommand::BIND_VIEWER_MEDIA)
        takeBindReply(fields, body);
    else if (fields.command == FrameCommand::PLAYER_CAMERA_MEDIA)
        postFrame(fields, FrameCommand::PLAYER_CAMERA_MEDIA, body);
}

void LinuxNetConnect::relayMedia(const FrameFields& fields, std::string_view body) {
    constexpr std::size_t HEAD_SIZE = 5; // kind and camera id
    constexpr std::size_t UNIT_HEAD_SIZE = 9;
    if (body.size() < HEAD_SIZE)
        return;
    const auto cameraId = static_cast<int>(readFrameInt(body, 1));
    const auto kind = static_cast<RelayPage::StreamData>(body[0]);
    m_relayPage.callFor(cameraId, [&](RelayPage& page) {
        if (kind == RelayPage::StreamData::PIECE) {
            page.decryptStreamData(body.substr(HEAD_SIZE), kind);
        } else if (kind == RelayPage::StreamData::WHOLE_UNIT && body.size() >= UNIT_HEAD_SIZE) {
            page.decryptStreamData(body.substr(UNIT_HEAD_SIZE), kind);
        } else if (kind == RelayPage::StreamData::HEADER) {
            page.expectStream();
            postFrame(fields, FrameCommand::RELAY_MEDIA, body);
        }
    });
}

void LinuxNetConnect::takeBindReply(const FrameFields& fields, std::string_view body) {
    constexpr int ACCEPTED = 1;
    if (jsonInt(stringToJson(std::string(body)), "status") == ACCEPTED) {
        const std::lock_guard lock(m_mutex);
        m_bound = m_state == State::CONNECTED;
        return;
    }
    close();
    // The page that waits for its stream knows refusals by this command.
    if (fields.command == FrameCommand::BIND_VIEWER_MEDIA)
        postFrame(fields, FrameCommand::RELAY_CONTROL, body);
}
