#include "app/net/LinuxTcpClient.h"

#include "app/foundation/StringHelpers.h"
#include "app/net/EventCustonListenerManager.h"
#include "app/net/FrameFormat.h"
#include "app/net/RelayPage.h"
#include "engine/core/Log.h"

#include <poll.h>

namespace {

constexpr std::size_t RECEIVE_SIZE = 16'384;
// Large enough that the stream doesn't stall while the page decrypts.
constexpr TcpSocket::BufferSizes BUFFERS = {.receive = 131'072, .send = 8'192};
constexpr int CONNECT_TIMEOUT = 15'000; // milliseconds

} // namespace

LinuxTcpClient::LinuxTcpClient(RelayPageHolder& relayPage)
    : m_relayPage(relayPage),
      m_splitter([this](std::string_view header) { postHeader(header); },
                 [this](std::string_view data, bool startsChain) {
                     const auto kind = startsChain ? RelayPage::StreamData::WHOLE_UNIT : RelayPage::StreamData::PIECE;
                     m_relayPage.call([&](RelayPage& page) { page.decryptStreamData(data, kind); });
                 }) {}

LinuxTcpClient::~LinuxTcpClient() {
    Disconnect();
    if (m_thread.joinable())
        m_thread.join();
}

void LinuxTcpClient::open(const std::string& host, std::uint16_t port) {
    if (!host.empty() && !m_thread.joinable())
        m_thread = std::thread([this, host, port] { run(host, port); });
}

void LinuxTcpClient::Disconnect() {
    m_disconnected = true;
    m_wake.set();
}

void LinuxTcpClient::run(const std::string& host, std::uint16_t port) {
    TcpSocket socket = TcpSocket::connect(host, port, BUFFERS, CONNECT_TIMEOUT, m_wake);
    if (m_disconnected)
        return;
    if (!socket.isOpen()) {
        engine::log("Connect connect error");
        leaveToService();
        return;
    }
    socket.write("GET_VIDEO");
    receive(socket);
    engine::log("LinuxTcpClient::Disconnect 网络连接断开"); // network connection broken
    if (!m_disconnected)
        leaveToService();
}

void LinuxTcpClient::leaveToService() {
    m_relayPage.post([](RelayPage& page) { page.resumePlayByService(); });
}

void LinuxTcpClient::receive(TcpSocket& socket) {
    constexpr int NO_LIMIT = -1;
    char buffer[RECEIVE_SIZE];
    while (!m_disconnected) {
        if (!m_wake.waitFor(socket.getDescriptor(), POLLIN, NO_LIMIT))
            continue;
        const TcpSocket::Result result = socket.read(buffer, sizeof buffer);
        if (result.status == TcpSocket::Status::NOT_YET)
            continue;
        if (result.count == 0 || !m_splitter.feed({buffer, result.count}))
            return;
    }
}

void LinuxTcpClient::postHeader(std::string_view header) {
    m_relayPage.call([header](RelayPage& page) {
        page.expectStream();
        std::string body(1, static_cast<char>(RelayPage::StreamData::HEADER));
        body.append(int32ToBigEndian(page.getCameraId())).append(header);
        ovq::EventCustonListenerManager::getInstance()->postServerFrame(FRAME_PLAIN, 0, 0, 0, FrameCommand::RELAY_MEDIA,
                                                                        FRAME_REPLY, std::move(body));
    });
}
