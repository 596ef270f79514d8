#include "app/media/serving/RecordingClient.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/StringHelpers.h"
#include "app/media/capture/stream/CameraServer.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"

#include <chrono>
#include <optional>

namespace {

/// How far a relay got. The service keeps these texts.
void reportStep(int step) {
    LinuxNetMgr::getInstance()->sendFrame(FrameCommand::NET_ERROR, FRAME_REQUEST,
                                          "RecordingClient::openRtsp() " + std::to_string(step), FRAME_PLAIN,
                                          SERVER_ADDR_ID);
}

std::string messageHead(RelayPage::StreamData kind, int cameraId) {
    return static_cast<char>(kind) + int32ToBigEndian(cameraId);
}

} // namespace

RecordingClient::RecordingClient(int viewerAddrId, int cameraId) : m_viewerAddrId(viewerAddrId), m_cameraId(cameraId) {}

void RecordingClient::start() {
    m_thread.start([this] { run(); });
}

void RecordingClient::stop() {
    if (!m_thread.isWanted())
        return;
    m_thread.askToStop();
    MYJson::Value notice;
    notice["cameraId"] = static_cast<unsigned>(m_cameraId);
    notice["signal"] = 1;
    LinuxNetMgr::getInstance()->sendFrame(FrameCommand::RELAY_CONTROL, FRAME_REQUEST, jsonToString(notice), FRAME_PLAIN,
                                          m_viewerAddrId);
}

void RecordingClient::update(float dt) {
    constexpr float LONGEST_SILENCE = 20;
    if (!isRunning())
        return;
    m_silence += dt;
    if (m_silence <= LONGEST_SILENCE)
        return;
    LinuxNetMgr::getInstance()->closeNetConnect();
    stop();
}

// ---- The thread

void RecordingClient::run() {
    waitForConnection();
    if (!isWanted())
        return;
    std::optional<StreamReader> reader = CameraServer::getInstance()->attachRelayStream();
    if (!reader)
        return;
    reportStep(4);
    if (!feedLiveStream(*reader, *this)) {
        reportStep(5);
        reportStep(6);
    }
}

void RecordingClient::waitForConnection() const {
    constexpr int INTERVAL = 100;        // milliseconds
    constexpr int LONGEST_WAIT = 20'000; // a connect has failed by then, and nobody repeats it
    for (int waited = 0; waited < LONGEST_WAIT && m_thread.isWanted(); waited += INTERVAL) {
        if (LinuxNetMgr::getInstance()->isNetConnectReady())
            return;
        m_thread.pause(INTERVAL);
    }
}

bool RecordingClient::takeHeader(const StreamHeader& header) {
    reportStep(5);
    const std::string body = messageHead(RelayPage::StreamData::HEADER, m_cameraId) + header.toBlock();
    if (LinuxNetMgr::getInstance()->sendFrame(FrameCommand::RELAY_MEDIA, FRAME_REQUEST, body, FRAME_PLAIN,
                                              m_viewerAddrId))
        return true;
    reportStep(7);
    return false;
}

bool RecordingClient::takeFrame(const StreamFrame& frame) {
    const bool isAlone = m_keyFrames.take(frame);
    if (m_isSlow && !isAlone)
        return true;
    for (const EncryptedPiece& piece : m_encryption.encrypt(frame, isAlone)) {
        if (send(piece))
            continue;
        reportStep(8);
        return false;
    }
    return true;
}

bool RecordingClient::send(const EncryptedPiece& piece) {
    constexpr std::chrono::seconds SLOW{3};
    if (piece.bytes.empty())
        return false;
    std::string body = messageHead(piece.kind, m_cameraId);
    if (piece.isWholeUnit())
        body += int32ToBigEndian(static_cast<int>(piece.time));
    body += piece.bytes;

    LinuxNetMgr* connection = LinuxNetMgr::getInstance();
    const auto start = std::chrono::steady_clock::now();
    const bool isSent =
        connection->sendFrame(FrameCommand::RELAY_MEDIA, FRAME_REQUEST, body, FRAME_PLAIN, m_viewerAddrId);
    if (!isSent || std::chrono::steady_clock::now() - start > SLOW)
        m_isSlow = true;
    else if (piece.isWholeUnit())
        m_isSlow = false;
    if (!isSent)
        m_encryption.dropChain();
    return isSent || connection->isNetConnectConnected();
}
