#include "app/media/hub/EncryptVideoB2Client.h"

#include "app/foundation/JsonHelpers.h"
#include "app/media/hub/CameraInput.h"
#include "app/media/hub/HubKeyFrames.h"
#include "app/net/AccountData.h"
#include "app/net/account/ServerRequests.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <utility>

EncryptVideoB2Client::EncryptVideoB2Client(std::string url, int cameraId, RecordingTarget::Place place)
    : m_cameraId(cameraId),
      m_url(std::move(url)),
      m_target(cameraId, place) {}

void EncryptVideoB2Client::start() {
    m_thread.start([this] { run(); });
}

// ---- The thread

void EncryptVideoB2Client::run() {
    constexpr int PAUSE = 2000; // milliseconds
    while (m_thread.isWanted()) {
        followRecord();
        recordOnce();
        if (!m_thread.isWanted())
            break;
        noteAttemptEnd();
        m_thread.pause(PAUSE);
    }
    m_target.getCache().stop(); // here, where no other camera's end waits for it
}

bool EncryptVideoB2Client::followRecord() {
    const CameraRecord camera = AccountData::getInstance()->getCameraById(m_cameraId);
    const std::string formerUrl = m_url;
    if (hasHubStream(camera))
        m_url = hubCameraUrl(camera);
    return m_url != formerUrl;
}

void EncryptVideoB2Client::recordOnce() {
    constexpr std::uint32_t LAST_TIME = 4'200'000'000; // milliseconds; the next attempt begins at 0 again
    CameraInput input(m_thread);
    if (input.open(m_url, CameraInput::Source::NETWORK) != CameraInput::Result::OPEN)
        return;
    m_target.start(input.getHeader());
    noteStreamOpen();
    HubKeyFrames keyFrames;
    UnitEncryption encryption;
    StreamFrame frame;
    const auto push = [this](const EncryptedPiece& piece) {
        if (piece.bytes.empty())
            return false;
        m_target.push(piece);
        return true;
    };
    while (input.read(frame) && frame.timestamp <= LAST_TIME) {
        if (!frame.isAudio()) // sound alone makes no recording
            m_isStreaming = true;
        const bool isAlone = keyFrames.take(frame);
        if (isAlone && followRecord()) // another camera may be at the former address
            break;
        if (!std::ranges::all_of(encryption.encrypt(frame, isAlone), push))
            break;
    }
    m_isStreaming = false;
    m_target.endStream();
}

void EncryptVideoB2Client::noteStreamOpen() {
    m_endedAttempts = 0;
    if (!std::exchange(m_isKnownToWork, true))
        reportActivity();
}

void EncryptVideoB2Client::noteAttemptEnd() {
    constexpr int MANY = 5;
    if (++m_endedAttempts != MANY)
        return;
    m_isKnownToWork = false;
    reportActivity();
}

void EncryptVideoB2Client::reportActivity() const {
    MYJson::Value activity;
    activity["camera_id"] = m_cameraId;
    activity["camera_activity"] = m_cameraId;
    activity["info"] = "{}";
    MYJson::Value list(MYJson::arrayValue);
    list.append(activity);
    requestFromServer(FrameCommand::CAMERA_ACTIVITY, jsonToString(list));
}
