#include "app/media/serving/RecordingClient.h"

#include "app/media/capture/stream/CameraServer.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"

#include <optional>

namespace {

/// How far a relay got. The service keeps these texts.
void reportStep(int step) {
    LinuxNetMgr::getInstance()->sendFrame(FrameCommand::NET_ERROR, FRAME_REQUEST,
                                          "RecordingClient::openRtsp() " + std::to_string(step), FRAME_PLAIN,
                                          SERVER_ADDR_ID);
}

} // namespace

RecordingClient::RecordingClient(int viewerAddrId, int cameraId) : m_relay(viewerAddrId, cameraId) {}

void RecordingClient::start() {
    m_thread.start([this] { run(); });
}

void RecordingClient::setViewerWanted(bool isWanted) {
    keepAlive();
    if (isWanted)
        m_relay.repeatHeader();
    else
        m_thread.askToStop();
}

void RecordingClient::stop() {
    if (!m_thread.isWanted())
        return;
    m_thread.askToStop();
    m_relay.sendEnd();
}

void RecordingClient::update(float dt) {
    constexpr float LONGEST_SILENCE = 20;
    if (!isRunning())
        return;
    m_silence += dt;
    if (m_silence > LONGEST_SILENCE)
        LinuxNetMgr::getInstance()->closeNetConnect();
    if (m_silence > LONGEST_SILENCE || isFinished())
        stop();
}

// ---- The thread

void RecordingClient::run() {
    ViewerRelay::waitForConnection(m_thread);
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

bool RecordingClient::takeHeader(const StreamHeader& header) {
    reportStep(5);
    if (m_relay.sendHeader(header))
        return true;
    reportStep(7);
    return false;
}

bool RecordingClient::takeFrame(const StreamFrame& frame) {
    if (m_relay.sendFrame(frame, m_keyFrames.take(frame)))
        return true;
    reportStep(8);
    return false;
}
