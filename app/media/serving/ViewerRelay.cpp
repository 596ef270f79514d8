#include "app/media/serving/ViewerRelay.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/StringHelpers.h"
#include "app/media/format/StreamHeader.h"
#include "app/media/serving/FeedThread.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"

#include <algorithm>
#include <chrono>

namespace {

std::string messageHead(RelayPage::StreamData kind, int cameraId) {
    return static_cast<char>(kind) + int32ToBigEndian(cameraId);
}

} // namespace

void ViewerRelay::waitForConnection(const FeedThread& thread) {
    // In milliseconds
    constexpr int INTERVAL = 100;
    constexpr int PAUSE_BETWEEN_CONNECTS = 1'000;
    constexpr int LONGEST_WAIT = 20'000;
    LinuxNetMgr* connection = LinuxNetMgr::getInstance();
    for (int waited = 0; waited < LONGEST_WAIT && thread.isWanted(); waited += INTERVAL) {
        if (connection->isNetConnectReady())
            return;
        if (waited % PAUSE_BETWEEN_CONNECTS == 0)
            connection->startNetConnect();
        thread.pause(INTERVAL);
    }
}

bool ViewerRelay::sendHeader(const StreamHeader& header) {
    m_needsHeader = false;
    m_header = header;
    return sendHeader();
}

bool ViewerRelay::sendHeader() const {
    const std::string body = messageHead(RelayPage::StreamData::HEADER, m_cameraId) + m_header.toBlock();
    return LinuxNetMgr::getInstance()->sendFrame(FrameCommand::RELAY_MEDIA, FRAME_REQUEST, body, FRAME_PLAIN,
                                                 m_viewerAddrId);
}

bool ViewerRelay::sendFrame(const StreamFrame& frame, bool isAlone) {
    if (m_isSlow && !isAlone)
        return true;
    // Viewers that play already take no notice of another header.
    if (isAlone && m_needsHeader.exchange(false) && !sendHeader())
        return false;
    const auto pieces = m_encryption.encrypt(frame, isAlone);
    return std::ranges::all_of(pieces, [this](const EncryptedPiece& piece) { return send(piece); });
}

bool ViewerRelay::send(const EncryptedPiece& piece) {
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

void ViewerRelay::sendEnd() const {
    MYJson::Value notice;
    notice["cameraId"] = static_cast<unsigned>(m_cameraId);
    notice["signal"] = 1;
    LinuxNetMgr::getInstance()->sendFrame(FrameCommand::RELAY_CONTROL, FRAME_REQUEST, jsonToString(notice), FRAME_PLAIN,
                                          m_viewerAddrId);
}
