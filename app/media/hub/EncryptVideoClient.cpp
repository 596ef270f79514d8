#include "app/media/hub/EncryptVideoClient.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LoggedAddress.h"
#include "app/media/hub/CameraInput.h"
#include "app/media/hub/HubKeyFrames.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"

#include <utility>

EncryptVideoClient::EncryptVideoClient(std::string url, int viewerAddrId, int cameraId)
    : m_url(std::move(url)),
      m_cameraId(cameraId),
      m_relay(viewerAddrId, cameraId) {}

void EncryptVideoClient::start() {
    m_thread.start([this] { run(); });
}

void EncryptVideoClient::setViewerWanted(bool isWanted) {
    keepAlive();
    if (isWanted)
        m_relay.repeatHeader();
    else
        m_thread.askToStop();
}

void EncryptVideoClient::stop() {
    if (!m_thread.isWanted())
        return;
    m_thread.askToStop();
    m_relay.sendEnd();
}

void EncryptVideoClient::update(float dt) {
    constexpr float LONGEST_SILENCE = 20;
    if (!isRunning())
        return;
    m_silence += dt;
    if (m_silence > LONGEST_SILENCE || isFinished())
        stop();
}

// ---- The thread

void EncryptVideoClient::run() {
    constexpr int PAUSE = 1000; // milliseconds
    ViewerRelay::waitForConnection(m_thread);
    if (!m_thread.isWanted() || relay())
        return;
    m_thread.pause(PAUSE);
    if (m_thread.isWanted())
        relay();
}

bool EncryptVideoClient::relay() {
    CameraInput input(m_thread);
    const CameraInput::Result result = input.open(m_url, CameraInput::Source::NETWORK);
    if (result == CameraInput::Result::NO_PICTURES)
        reportNoPictures();
    else if (result == CameraInput::Result::OPEN)
        send(input);
    return result != CameraInput::Result::UNREADABLE;
}

void EncryptVideoClient::send(CameraInput& input) {
    constexpr std::uint32_t LAST_TIME = 4'200'000'000; // milliseconds
    if (!m_relay.sendHeader(input.getHeader()))
        return;
    HubKeyFrames keyFrames;
    StreamFrame frame;
    bool hasBegun = false; // with a key frame
    while (input.read(frame)) {
        const bool isUsable = frame.timestamp <= LAST_TIME;
        if (!isUsable && hasBegun)
            return;
        const bool isAlone = isUsable && keyFrames.take(frame);
        hasBegun = hasBegun || isAlone;
        if (!hasBegun)
            continue;
        if (!m_relay.sendFrame(frame, isAlone))
            return;
    }
}

void EncryptVideoClient::reportNoPictures() const {
    MYJson::Value report;
    report["status"] = 0;
    report["message"] = "Could not open input url : " + hideCredentials(m_url);
    report["signal"] = 1;
    report["cameraId"] = static_cast<unsigned>(m_cameraId);
    LinuxNetMgr::getInstance()->sendFrame(FrameCommand::RELAY_CONTROL, FRAME_REQUEST, jsonToString(report), FRAME_PLAIN,
                                          m_relay.getViewer());
}
