#include "app/phonecam/HubContral.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/NativeProxy.h"
#include "app/media/capture/CameraController.h"
#include "app/media/capture/detection/DetectReport.h"
#include "app/media/upload/GoogleDriveStorage.h"
#include "app/net/AccountData.h"
#include "app/net/DeviceMode.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/RelayPage.h"
#include "app/net/RelayRefusal.h"
#include "app/net/SecurityData.h"
#include "app/net/account/LateReplies.h"
#include "app/net/account/ServerRequests.h"
#include "app/net/account/SignIn.h"
#include "app/phonecam/CameraSettings.h"
#include "app/ui/Alarm.h"
#include "app/ui/Pages.h"
#include "engine/core/Director.h"
#include "engine/core/Scheduler.h"

using namespace engine;

namespace {

constexpr char TICK[] = "HubContral";
constexpr int DRIVE_CACHE_LIMIT = 100; // MiB

/// Whether the user wants recordings of such events.
bool isAlarm(DetectReport::Event event) {
    const int mode = AccountData::getInstance()->getCameraData()->getAlarmMode();
    switch (event) {
    case DetectReport::MOTION:
        return isAlarmByMotion(mode);
    case DetectReport::SOUND:
        return needsSound(mode);
    case DetectReport::PEOPLE:
        return isAlarmByPeople(mode);
    }
    return false;
}

void refuseRelay(int viewerAddrId, int cameraId) {
    MYJson::Value reply;
    reply["status"] = 0;
    reply["command"] = static_cast<int>(RelayCommand::START);
    reply["cameraId"] = cameraId;
    reply["code"] = NO_RELAY;
    reply[IS_WATCHED] = 1;
    LinuxNetMgr::getInstance()->sendFrame(FrameCommand::RELAY_CONTROL, FRAME_REPLY, jsonToString(reply), FRAME_PLAIN,
                                          viewerAddrId);
}

} // namespace

// ---- Life

std::shared_ptr<HubContral> HubContral::share() {
    std::shared_ptr<HubContral> instance = s_instance.lock();
    if (!instance) {
        instance = std::make_shared<HubContral>();
        s_instance = instance;
    }
    return instance;
}

HubContral::HubContral()
    : m_cameraId(AccountData::getInstance()->getOwnCamera().id),
      m_isRinging(AccountData::getInstance()->getSecurityData()->isRinging()), // pages show what began before
      m_directSender(m_cameraId) {
    const AccountData& account = *AccountData::getInstance();
    if (account.getMode() != HUB_MODE)
        m_localServer.emplace();
    if (LinuxNetMgr* connection = LinuxNetMgr::getInstance(); !connection->getFtpServer())
        connection->setFtpServer(std::make_unique<FtpServer>());
    GoogleDriveStorage::getInstance()->setStreamKeys(account.getServerKey(), account.getStreamKey());
    GoogleDriveStorage::getInstance()->setStorageLimit(DRIVE_CACHE_LIMIT);
    DetectReport::getInstance()->setListener([this](DetectReport::Event event) {
        m_hubCameras.setMotionDetected(m_cameraId);
        if (m_recorder && isAlarm(event))
            m_recorder->setMotionStatus(true);
    });
    ovq::EventCustonListenerManager::getInstance()->addListener(this);
    setKeptAwake(true);
    Director::getInstance()->getScheduler()->schedule([this](float dt) { update(dt); }, this, 0.1f, false, TICK);
}

HubContral::~HubContral() {
    Director::getInstance()->getScheduler()->unschedule(TICK, this);
    ovq::EventCustonListenerManager::getInstance()->removeListener(this);
    DetectReport::getInstance()->setListener(nullptr);
    setKeptAwake(false);
    if (m_relay) // a write that waits for room ends with the connection
        LinuxNetMgr::getInstance()->closeNetConnect();
}

void HubContral::update(float dt) {
    constexpr float RECORDER_INTERVAL = 2;     // seconds
    constexpr float LONGEST_TALK_SILENCE = 15; // likewise

    updateRelay(dt);
    m_hubCameras.update(dt);
    if ((m_recorderClock -= dt) <= 0) {
        m_recorderClock = RECORDER_INTERVAL;
        if (isCamera())
            checkRecorder();
        m_hubCameras.checkRecorders();
    }
    // Whoever vanished while he spoke mustn't leave the camera deaf.
    if (m_isTalking && (m_talkSilence += dt) > LONGEST_TALK_SILENCE)
        endTalk();
}

// ---- Viewers

void HubContral::updateRelay(float dt) {
    std::erase_if(m_formerRelays, [](const auto& relay) { return relay->isFinished(); });
    if (!m_relay)
        return;
    if (LinuxNetMgr::getInstance()->GetConnectState() == ConnectState::CONNECTED)
        m_relay->update(dt);
    else
        m_relay->stop();
}

void HubContral::startP2PPlay() {
    m_directSender.start();
}

void HubContral::stopP2PPlay() {
    m_directSender.stop();
}

void HubContral::controlRelay(const EventCustonServerFrame& frame) {
    const MYJson::Value request = stringToJson(frame.getBody());
    const auto command = static_cast<RelayCommand>(jsonInt(request, "command"));
    const int cameraId = command == RelayCommand::START ? jsonInt(jsonMember(request, "cameraInfo"), "id")
                                                        : jsonInt(request, "cameraId");
    const int asking = frame.getSrcAddrId();
    if (findViewer(cameraId).value_or(asking) != asking) { // who keeps the picture
        if (command == RelayCommand::START)
            refuseRelay(asking, cameraId);
    } else if (isOwnCamera(cameraId)) {
        controlOwnRelay(frame, command);
    } else {
        controlHubRelay(frame, request);
    }
}

std::optional<int> HubContral::findViewer(int cameraId) const {
    if (!isOwnCamera(cameraId))
        return m_hubCameras.findViewer(cameraId);
    return m_relay && m_relay->isRunning() ? std::optional(m_relay->getViewer()) : std::nullopt;
}

void HubContral::controlOwnRelay(const EventCustonServerFrame& frame, RelayCommand command) {
    if (command == RelayCommand::START)
        startRelay(frame);
    else if (command == RelayCommand::KEEP && m_relay)
        m_relay->keepAlive();
    else if (command == RelayCommand::STOP && m_relay)
        m_relay->setViewerWanted(false);
}

void HubContral::controlHubRelay(const EventCustonServerFrame& frame, const MYJson::Value& request) {
    const auto command = static_cast<RelayCommand>(jsonInt(request, "command"));
    const int cameraId = jsonInt(request, "cameraId");
    if (command == RelayCommand::START) {
        if (m_hubCameras.startRelay(readCameraRecord(jsonMember(request, "cameraInfo")), frame.getSrcAddrId()))
            acknowledge(frame);
    } else if (command == RelayCommand::KEEP) {
        m_hubCameras.keepRelay(cameraId);
    } else if (command == RelayCommand::STOP) {
        m_hubCameras.stopRelay(cameraId);
    }
}

void HubContral::startRelay(const EventCustonServerFrame& frame) {
    if (m_relay && m_relay->isRunning()) {
        m_relay->setViewerWanted(true);
        return;
    }
    if (m_relay)
        m_formerRelays.push_back(std::move(m_relay));
    m_relay = std::make_unique<RecordingClient>(frame.getSrcAddrId(), m_cameraId);
    m_relay->start();
    acknowledge(frame);
}

void HubContral::hearViewer(const std::string& message) {
    constexpr char SOUND = 1;
    CameraController* camera = CameraController::getInstance();
    if (AlarmShown || !camera)
        return;
    if (!message.starts_with(SOUND)) {
        endTalk();
        return;
    }
    m_isTalking = true;
    m_talkSilence = 0;
    camera->getAudioController()->setCaptureHeld(true);
    camera->pushAudioData(message.substr(1), AudioController::Coding::AAC);
}

void HubContral::endTalk() {
    m_isTalking = false;
    if (CameraController* camera = CameraController::getInstance())
        camera->getAudioController()->setCaptureHeld(false);
}

// ---- Recordings

void HubContral::checkRecorder() {
    AccountData& account = *AccountData::getInstance();
    const bool isForDrive = account.getCameraData()->getDriveFlag();
    const auto place = isForDrive ? RecordingTarget::Place::GOOGLE_DRIVE : RecordingTarget::Place::CLOUD_STORAGE;
    const bool isWanted = RecordingTarget::isAvailable(place);
    if (!isWanted || place != m_recorderPlace)
        m_recorder.reset();
    if (!isWanted)
        return;
    m_recorderPlace = place;
    if (!m_recorder)
        m_recorder = std::make_unique<ConstRecordingClient>(m_cameraId, place);
    if (account.getOwnCamera().isOn())
        m_recorder->start();
    followRecorderBitrate();
}

void HubContral::followRecorderBitrate() {
    const int ratio = m_recorder->getBitrateRatio();
    CameraController* camera = CameraController::getInstance();
    if (ratio == m_bitrateRatio || !camera)
        return;
    m_bitrateRatio = ratio;
    camera->updateBitrateRatio(static_cast<float>(ratio) / 100);
}

void HubContral::resetRecorderBitrate() {
    if (m_recorder)
        m_recorder->resetBitrateRatio();
    m_bitrateRatio = 100;
}

bool HubContral::isCameraRecording() const {
    const CameraController* camera = CameraController::getInstance();
    if (!camera || !camera->isFilming())
        return false;
    return m_recorder ? m_recorder->isScheduled() : m_relay && m_relay->isRunning();
}

bool HubContral::isCameraRecording(int cameraId) const {
    return isOwnCamera(cameraId) ? isCameraRecording() : m_hubCameras.isRecording(cameraId);
}

void HubContral::takeUploadAddress(const EventCustonServerFrame& frame) {
    const MYJson::Value reply = stringToJson(frame.getBody());
    if (jsonInt(reply, "status") != 1)
        return;
    const std::string url = jsonText(reply, "uploadUrl");
    const std::string token = jsonText(reply, "authorizationToken");
    if (m_recorder)
        m_recorder->setUploadUrl(frame.getSequence(), url, token);
    m_hubCameras.setUploadUrl(frame.getSequence(), url, token);
}

// ---- The service

void HubContral::ringSiren() {
    AccountData& account = *AccountData::getInstance();
    const bool isRinging = account.getSecurityData()->isRinging(); // it has heard of it first
    if (isRinging && !m_isRinging && account.getHubData()->isSirenOn())
        Alarm::show();
    m_isRinging = isRinging;
}

/// A viewer has changed the hub's name or settings.
void HubContral::editHub(const EventCustonServerFrame& frame) {
    forgetLateReply(FrameCommand::HUB_EDIT);
    AccountData::getInstance()->getHubData()->updateFromHubJson(frame.getBody());
    requestFromServer(FrameCommand::HUB_EDIT, frame.getBody());
    acknowledge(frame);
}

/// Somebody has deleted this hub. Whoever has the device now may be a stranger to the home.
void HubContral::leaveIfRemoved(const MYJson::Value& push) const {
    const int hubId = jsonInt(jsonMember(push, "info"), "id");
    if (isCamera() || jsonText(push, "type") != "hub remove" ||
        hubId != AccountData::getInstance()->getHubData()->getRecord().id)
        return;
    signOff();
    goToModeChoice();
}

void HubContral::onServerFrameEvent(EventCustonServerFrame* frame) {
    switch (frame->getCommand()) {
    case FrameCommand::SECURITY_STATUS_BROADCAST:
    case FrameCommand::USER_RELOGIN: // tells of an alarm that began meanwhile
        ringSiren();
        break;
    case FrameCommand::RELAY_CONTROL:
        if (frame->getType() == FRAME_REQUEST)
            controlRelay(*frame);
        break;
    case FrameCommand::PLAYER_SOUND:
        if (frame->getType() == FRAME_REQUEST)
            hearViewer(frame->getBody());
        break;
    case FrameCommand::HUB_EDIT:
        if (frame->getType() == FRAME_REQUEST)
            editHub(*frame);
        break;
    case FrameCommand::GET_UPLOAD_ADDRESS:
        takeUploadAddress(*frame);
        break;
    case FrameCommand::EVENT_BROADCAST:
        leaveIfRemoved(stringToJson(frame->getBody()));
        break;
    default:
        break;
    }
}
