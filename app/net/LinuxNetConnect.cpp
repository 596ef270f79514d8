#include "app/net/LinuxNetConnect.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/DeviceMode.h"
#include "app/net/EventCustonListenerManager.h"
#include "app/net/FrameFormat.h"
#include "app/net/RelayPage.h"
#include "app/net/ServerLink.h"
#include "app/net/SessionFrame.h"
#include "app/shell/ConnectionValues.h"
#include "engine/core/Log.h"

#include <poll.h>
#include <utility>

namespace {

enum Command {
    PlayerControl = 83,
    Media = 84,
    CameraBinding = 90,
    ViewerBinding = 91,
    MediaNotice = 93,
};

enum MediaKind { StreamHeader = 1, WholeUnit = 2, UnitPiece = 3 };

constexpr std::size_t ReceiveSize = 16'384;
constexpr TcpSocket::BufferSizes Buffers = {.receive = 65'536, .send = 8'192};
constexpr int NoLimit = -1;

bool isSessionReady() {
    const AccountData* account = AccountData::getInstance();
    return account->getMode() != 0 && !account->getToken().empty() && !account->getSocketId().empty();
}

void postFrame(const FrameFields& fields, int command, std::string_view body) {
    ovq::EventCustonListenerManager::getInstance()->postServerFrame(FramePlain, static_cast<int>(fields.sequence),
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
    if (m_state != State::Connected)
        return;
    m_state = State::Closed;
    m_paused = true;
    m_bound = false;
    // The receive thread wakes up and does the rest.
    m_link->getSocket().shutDown();
    m_wake.set();
}

int LinuxNetConnect::sendFrame(int command, int type, const std::string& body, int encryption, int destination) {
    std::shared_ptr<ServerLink> link;
    {
        const std::lock_guard lock(m_mutex);
        if (m_state != State::Connected)
            return 0;
        link = m_link;
    }
    std::string frame = buildSessionFrame(m_sequence.take(), command, type, body, encryption, destination);
    if (frame.empty()) {
        if (encryption == FrameAES)
            engine::log("EncodeAES(AccountData::getInstance()->getAESKey(),data2);");
        return 0;
    }
    if (command != Media)
        return link->sendNow(std::move(frame));
    if (link->sendWaiting(frame))
        return 1;

    const std::lock_guard lock(m_mutex);
    if (m_link == link)
        closeLocked();
    return 0;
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
    constexpr int longestSilence = 21; // seconds
    std::shared_ptr<ServerLink> link;
    {
        const std::lock_guard lock(m_mutex);
        if (m_state != State::Connected)
            return;
        link = m_link;
    }
    link->update(dt);
    m_silence += dt;
    if (static_cast<int>(m_silence) >= longestSilence) {
        close();
    } else if (!m_bindSent && isSessionReady()) {
        m_wake.set();
    }
}

// ---- Receive thread

void LinuxNetConnect::runReceiving() {
    while (m_running) {
        if (getState() == State::Connected) {
            receiveOnce();
        } else {
            endLink();
            if (isPaused()) {
                m_wake.wait(NoLimit);
            } else {
                connectToSelected();
            }
        }
        m_wake.clear();
    }
    endLink();
}

void LinuxNetConnect::connectToSelected() {
    {
        const std::lock_guard lock(m_mutex);
        m_state = State::Connecting;
    }
    const ServerAddress server = getCurrentServer();
    TcpSocket socket = TcpSocket::connect(server.host, server.port, Buffers, 1000 * m_timeout(), m_end);
    if (!socket.isOpen()) {
        const std::lock_guard lock(m_mutex);
        m_state = State::Closed;
        m_paused = true;
        return;
    }

    const auto link =
        std::make_shared<ServerLink>(std::move(socket), ServerLink::KeepAlive::Always, m_timeout, [this] { close(); });
    link->start();
    m_silence = 0;
    // Before anyone else can send: the server takes no media from strangers.
    bindToSession(*link);
    const std::lock_guard lock(m_mutex);
    m_link = link;
    m_state = State::Connected;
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
    if (!m_wake.waitFor(socket.getDescriptor(), POLLIN, NoLimit))
        return;
    char buffer[ReceiveSize];
    const TcpSocket::Result result = socket.read(buffer, sizeof buffer);
    if (result.status == TcpSocket::Status::TryAgain)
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
    link.sendNow(buildSessionFrame(m_sequence.take(), isViewer ? ViewerBinding : CameraBinding, FrameRequest,
                                   jsonToString(body), FrameRSA, ServerAddrId));
}

void LinuxNetConnect::handlePayload(std::string_view payload) {
    const FrameFields fields = readFrameFields(payload);
    const std::string_view body = payload.substr(FrameHeaderSize);
    if (fields.command == Media) {
        relayMedia(fields, body);
    } else if (fields.type != FrameReply) {
        return;
    } else if (fields.command == CameraBinding || fields.command == ViewerBinding) {
        takeBindReply(fields, body);
    } else if (fields.command == MediaNotice) {
        postFrame(fields, MediaNotice, body);
    }
}

void LinuxNetConnect::relayMedia(const FrameFields& fields, std::string_view body) {
    constexpr std::size_t headSize = 5; // kind and camera id
    constexpr std::size_t unitHeadSize = 9;
    if (body.size() < headSize)
        return;
    const auto cameraId = static_cast<int>(readFrameInt(body, 1));
    const int kind = body[0];
    m_relayPage.callFor(cameraId, [&](RelayPage& page) {
        if (kind == UnitPiece) {
            page.decryptStreamData(body.substr(headSize), RelayPage::StreamData::Piece);
        } else if (kind == WholeUnit && body.size() >= unitHeadSize) {
            page.decryptStreamData(body.substr(unitHeadSize), RelayPage::StreamData::WholeUnit);
        } else if (kind == StreamHeader) {
            postFrame(fields, Media, body);
        }
    });
}

void LinuxNetConnect::takeBindReply(const FrameFields& fields, std::string_view body) {
    constexpr int accepted = 1;
    if (jsonInt(stringToJson(std::string(body)), "status") == accepted) {
        const std::lock_guard lock(m_mutex);
        m_bound = m_state == State::Connected;
        return;
    }
    close();
    // The page that waits for its stream knows refusals by this command.
    if (fields.command == ViewerBinding)
        postFrame(fields, PlayerControl, body);
}
