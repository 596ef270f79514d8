#include "app/player/PlayPath.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/NativeProxy.h"
#include "app/foundation/StreamProbe.h"
#include "app/media/serving/LocalCameraServer.h"
#include "app/net/AccountData.h"
#include "app/net/EventCustonServerFrame.h"
#include "app/net/FrameFormat.h"
#include "app/net/HostResolver.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/WakeEvent.h"
#include "app/player/StreamUrl.h"

#include <algorithm>
#include <cstdint>

using LiveSource = CameraKind::LiveSource;

namespace {

// In seconds
constexpr float LONGEST_PROBE = 1.5f;
constexpr float LONGEST_WAIT_FOR_PHONE = 2;
constexpr float LONGEST_WAIT_FOR_SERVICE = 10;
constexpr float KEEP_ALIVE_INTERVAL = 2;
constexpr float PAUSE_AFTER_REFUSAL = 2;
constexpr float PAUSE_AFTER_FAILURE = 5;

bool isInLocalNetwork(const CameraRecord& camera) {
    const std::string& serial = camera.parameters.serialNumber;
    const std::string key = serial.empty() ? std::to_string(camera.id) : serial;
    return !AccountData::getInstance()->getLanDeviceBySerial(key).address.empty();
}

/// Many networks give out the same addresses, and not each system knows their names.
std::string describeNetwork() {
    return LinuxNetMgr::getInstance()->getLocalAddress() + ' ' + getNetworkName();
}

} // namespace

void PlayPath::lookForCamera() {
    m_isSought = true;
    m_soughtFrom = describeNetwork();
    switch (m_camera.getKind().liveSource) {
    case LiveSource::SERVICE:
        break;
    case LiveSource::ADDRESS:
        m_isReachable = true;
        break;
    case LiveSource::ADDRESS_WHEN_NEAR:
        startProbe();
        break;
    case LiveSource::OWN_STREAM_WHEN_NEAR:
        m_isReachable = isInLocalNetwork(m_camera);
        break;
    }
}

bool PlayPath::isElsewhere() const {
    // Without a connection there is no other way to the camera; it may have been lost for a moment only.
    return LinuxNetMgr::getInstance()->isLoggedIn() && m_soughtFrom != describeNetwork();
}

void PlayPath::startProbe() {
    m_probe = {}; // or it could still tell how it was before
    m_isReachable = m_isProbed = false;
    const std::string url = streamUrl(m_camera, LinuxNetMgr::getInstance()->getLocalAddress());
    m_probe =
        std::jthread([this, host = m_camera.ipAddress, url](const std::stop_token& stop) { probe(host, url, stop); });
    enter(Step::PROBING, LONGEST_PROBE);
}

void PlayPath::probe(const std::string& host, const std::string& url, const std::stop_token& stop) {
    constexpr int TRIES = 2;
    constexpr int LONGEST_LOOK_UP = 1000; // milliseconds
    WakeEvent cancel;
    const std::stop_callback onStop(stop, [&cancel] { cancel.set(); });
    for (int i = 0; i < TRIES && !m_isReachable && !stop.stop_requested(); ++i) {
        // The library could not break off the look-up of a name.
        m_isReachable = !resolveHost(host, 0, LONGEST_LOOK_UP, cancel).empty() && openStreamProbe(url, stop) == 1;
        m_isProbed = true;
    }
}

void PlayPath::enter(Step step, float patience) {
    m_step = step;
    m_patience = patience;
}

void PlayPath::start() {
    if (!m_isSought || isElsewhere())
        lookForCamera();
    if (m_step == Step::PROBING)
        return;
    if (!m_isReachable) {
        playByService();
    } else if (m_camera.getKind().liveSource == LiveSource::OWN_STREAM_WHEN_NEAR) {
        playLocalStream();
    } else {
        enter(Step::URL_PLAYS, 0);
        m_page.playUrl(streamUrl(m_camera, LinuxNetMgr::getInstance()->getLocalAddress()));
    }
}

void PlayPath::playLocalStream() {
    enter(Step::LOCAL_ASKED, LONGEST_WAIT_FOR_PHONE);
    m_localStream = std::make_unique<LinuxTcpClient>(LinuxNetMgr::getInstance()->getRelayPage());
    m_localStream->open(m_camera.ipAddress, LocalCameraServer::PORT);
}

void PlayPath::playByService() {
    enter(Step::RELAY_WANTED, LONGEST_WAIT_FOR_SERVICE);
    LinuxNetMgr::getInstance()->startNetConnect();
}

void PlayPath::stop() {
    m_localStream.reset();
    if (isRelayed())
        sendRelayCommand(RelayCommand::STOP);
    m_step = Step::IDLE;
}

void PlayPath::update(float seconds) {
    if (m_step == Step::IDLE || m_step == Step::URL_PLAYS)
        return;
    if (m_step == Step::RELAY_WANTED && askForRelay())
        enter(Step::RELAY_ASKED, LONGEST_WAIT_FOR_SERVICE);
    if (m_step == Step::RELAY_PLAYS && (m_keepAliveClock += seconds) > KEEP_ALIVE_INTERVAL) {
        m_keepAliveClock = 0;
        sendRelayCommand(RelayCommand::KEEP);
    }
    m_patience -= seconds;
    if (m_patience < 0 || (m_step == Step::PROBING && m_isProbed))
        endPatience();
}

void PlayPath::endPatience() {
    if (m_step == Step::LOCAL_ASKED || m_step == Step::LOCAL_PLAYS)
        m_isReachable = false;
    // Without the internet, the camera may still be found in the same network. A slow one has answered meanwhile.
    if (m_step == Step::RELAY_WANTED)
        m_isSought = m_isReachable;
    if (m_step == Step::LOCAL_ASKED) { // nothing has played, so what the page says stays true
        m_localStream.reset();
        playByService();
    } else {
        m_page.startPlay();
    }
}

bool PlayPath::takeHeader() {
    if (m_step == Step::LOCAL_ASKED)
        enter(Step::LOCAL_PLAYS, LONGEST_SILENCE);
    else if (m_step == Step::RELAY_ASKED)
        enter(Step::RELAY_PLAYS, LONGEST_SILENCE);
    else
        return false;
    m_keepAliveClock = 0;
    m_wasRefused = false;
    return true;
}

void PlayPath::tryAgainLater() {
    // A phone in the same network that was away for a moment can be reached there again.
    if (m_camera.getKind().liveSource == LiveSource::OWN_STREAM_WHEN_NEAR)
        m_isSought = false;
    enter(Step::PAUSING, PAUSE_AFTER_FAILURE);
}

void PlayPath::leaveLocalStream() {
    if (m_step == Step::LOCAL_ASKED || m_step == Step::LOCAL_PLAYS)
        endPatience();
}

void PlayPath::takeRefusal() {
    enter(Step::PAUSING, m_wasRefused ? PAUSE_AFTER_REFUSAL : 0);
    m_wasRefused = true;
}

void PlayPath::takeRestartSignal() {
    if (m_step == Step::RELAY_ASKED) // it may speak of the stream before, which was stopped for this one
        m_patience = std::min(m_patience, PAUSE_AFTER_FAILURE);
    else if (m_step != Step::URL_PLAYS && m_step != Step::RELAY_WANTED)
        m_page.startPlay();
}

bool PlayPath::isLate(const EventCustonServerFrame& reply) const {
    // A refusal may take longer than this waits for it: until a stream plays, that of any try counts.
    return reply.isLateFor(m_step == Step::RELAY_PLAYS ? m_request : m_firstRequest);
}

bool PlayPath::askForRelay() {
    const LinuxNetMgr* network = LinuxNetMgr::getInstance();
    if (!network->isNetConnectConnected() || !network->isNetConnectReady() ||
        !sendRelayCommand(RelayCommand::START, &m_request))
        return false;
    m_firstRequest = std::min(m_firstRequest, m_request);
    return true;
}

bool PlayPath::sendRelayCommand(RelayCommand command, int* number) const {
    MYJson::Value body;
    body["cameraId"] = m_camera.id;
    body["command"] = static_cast<int>(command);
    return LinuxNetMgr::getInstance()->sendFrame(FrameCommand::RELAY_CONTROL, FRAME_REQUEST, jsonToString(body),
                                                 FRAME_AES, SERVER_ADDR_ID, number);
}
