#include "app/media/serving/ConstRecordingClient.h"

#include "app/media/capture/stream/CameraServer.h"
#include "engine/core/Log.h"

#include <optional>

void ConstRecordingClient::start() {
    if (isRunning())
        return;
    m_target.setMotionStatus(false);
    m_thread.start([this] { run(); });
}

void ConstRecordingClient::run() {
    m_keyFrames = {};
    m_encryption = {};
    std::optional<StreamReader> reader = CameraServer::getInstance()->attachLocalStream();
    if (!reader)
        return;
    feedLiveStream(*reader, *this);
    m_target.endStream();
}

bool ConstRecordingClient::takeHeader(const StreamHeader& header) {
    m_target.start(header);
    return true;
}

bool ConstRecordingClient::takeFrame(const StreamFrame& frame) {
    // Milliseconds. The next run begins at 0 again, with recordings of its own.
    constexpr std::uint32_t LONGEST_GAP = 20'000;
    constexpr std::uint32_t LAST_TIME = 4'200'000'000;
    if (frame.type == StreamFrame::KEY_FRAME && frame.timestamp - m_keyFrames.getLastTime() > LONGEST_GAP)
        return false;
    if (frame.timestamp > LAST_TIME) {
        engine::log("ConstRecordingClient: time %u", frame.timestamp);
        return false;
    }
    for (const EncryptedPiece& piece : m_encryption.encrypt(frame, m_keyFrames.take(frame))) {
        if (piece.bytes.empty())
            return false;
        m_target.push(piece);
    }
    return true;
}
