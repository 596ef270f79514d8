#include "app/media/serving/LocalRecordingClient.h"

#include "app/foundation/StringHelpers.h"
#include "app/media/capture/stream/CameraServer.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/P2PInputBuffer.h"

#include <algorithm>

void LocalRecordingClient::start() {
    m_hasNewViewer = true;
    m_thread.start([this] { run(); });
}

void LocalRecordingClient::run() {
    m_keyFrames = {};
    m_encryption = {};
    StreamReader reader = CameraServer::getInstance()->attachReader();
    feedLiveStream(reader, *this);
}

bool LocalRecordingClient::takeHeader(const StreamHeader& header) {
    m_hasNewViewer = false;
    m_header = header.toBlock();
    return send(RelayPage::StreamData::HEADER, m_header);
}

bool LocalRecordingClient::takeFrame(const StreamFrame& frame) {
    const bool isAlone = m_keyFrames.take(frame);
    const auto pieces = m_encryption.encrypt(frame, isAlone);
    return std::ranges::all_of(pieces, [this](const EncryptedPiece& piece) {
        // Viewers that play already take no notice of another header.
        if (piece.isWholeUnit() && m_hasNewViewer.exchange(false) && !send(RelayPage::StreamData::HEADER, m_header))
            return false;
        return !piece.bytes.empty() && send(piece.kind, piece.bytes);
    });
}

bool LocalRecordingClient::send(RelayPage::StreamData kind, std::string_view data) const {
    std::string unit = static_cast<char>(kind) + int32ToBigEndian(m_cameraId);
    unit.append(int32ToBigEndian(static_cast<int>(data.size()))).append(data);
    return LinuxNetMgr::getInstance()->sendP2PFrame(P2PInputBuffer::LIVE_STREAM, unit);
}
