#include "app/media/hub/EncryptVideoClient.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LoggedAddress.h"
#include "app/media/hub/CameraInput.h"
#include "app/media/hub/HubKeyFrames.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"

#include <utility>

namespace {

void reportNoPictures(const std::string& url, const ViewerRelay& relay) {
    MYJson::Value report;
    report["status"] = 0;
    report["message"] = "Could not open input url : " + hideCredentials(url);
    report["signal"] = 1;
    report["cameraId"] = static_cast<unsigned>(relay.getCameraId());
    LinuxNetMgr::getInstance()->sendFrame(FrameCommand::RELAY_CONTROL, FRAME_REQUEST, jsonToString(report), FRAME_PLAIN,
                                          relay.getViewer());
}

void send(CameraInput& input, ViewerRelay& relay) {
    constexpr std::uint32_t LAST_TIME = 4'200'000'000; // milliseconds
    if (!relay.sendHeader(input.getHeader()))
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
        if (!relay.sendFrame(frame, isAlone))
            return;
    }
}

/// False when the camera can't be reached.
bool sendCamera(const std::string& url, ViewerRelay& relay, const FeedThread& thread) {
    CameraInput input(thread);
    const CameraInput::Result result = input.open(url, CameraInput::Source::NETWORK);
    if (result == CameraInput::Result::NO_PICTURES)
        reportNoPictures(url, relay);
    else if (result == CameraInput::Result::OPEN)
        send(input, relay);
    return result != CameraInput::Result::UNREADABLE;
}

} // namespace

EncryptVideoClient::EncryptVideoClient(std::string url, int viewerAddrId, int cameraId)
    : RelayClient(viewerAddrId, cameraId),
      m_url(std::move(url)) {}

void EncryptVideoClient::start() {
    startSending([url = m_url](ViewerRelay& relay, const FeedThread& thread) {
        constexpr int PAUSE = 1000; // milliseconds
        if (sendCamera(url, relay, thread))
            return;
        thread.pause(PAUSE);
        if (thread.isWanted())
            sendCamera(url, relay, thread);
    });
}
