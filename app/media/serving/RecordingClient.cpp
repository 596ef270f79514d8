#include "app/media/serving/RecordingClient.h"

#include "app/media/capture/stream/CameraServer.h"
#include "app/media/serving/LiveReceiver.h"
#include "app/media/serving/UnitEncryption.h"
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

/// Hands the stream on to the relay.
class Sender final : public LiveReceiver {
public:
    Sender(ViewerRelay& relay, const FeedThread& thread) : m_relay(relay), m_thread(thread) {}

    bool isWanted() override { return m_thread.isWanted(); }

    bool takeHeader(const StreamHeader& header) override {
        reportStep(5);
        if (m_relay.sendHeader(header))
            return true;
        reportStep(7);
        return false;
    }

    bool takeFrame(const StreamFrame& frame) override {
        if (m_relay.sendFrame(frame, m_keyFrames.take(frame)))
            return true;
        reportStep(8);
        return false;
    }

private:
    ViewerRelay& m_relay;
    const FeedThread& m_thread;
    LoneKeyFrames m_keyFrames;
};

void sendOwnStream(ViewerRelay& relay, const FeedThread& thread) {
    std::optional<StreamReader> reader = CameraServer::getInstance()->attachRelayStream();
    if (!reader)
        return;
    reportStep(4);
    Sender sender(relay, thread);
    if (!feedLiveStream(*reader, sender)) {
        reportStep(5);
        reportStep(6);
    }
}

} // namespace

void RecordingClient::start() {
    startSending(sendOwnStream);
}

void RecordingClient::update(float dt) {
    if (RelayClient::update(dt))
        LinuxNetMgr::getInstance()->closeNetConnect();
}
