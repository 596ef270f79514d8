#include "app/phonecam/CameraMain.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/NativeProxy.h"
#include "app/media/capture/CameraController.h"
#include "app/media/capture/detection/DetectReport.h"
#include "app/media/capture/encoding/FFmpegEncoder.h"
#include "app/media/capture/stream/CameraServer.h"
#include "app/net/AccountData.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/SecurityData.h"
#include "app/net/account/ServerRequests.h"
#include "app/net/account/SignIn.h"
#include "app/phonecam/CameraControls.h"
#include "app/phonecam/CameraPlayer.h"
#include "app/phonecam/CameraSettings.h"
#include "app/phonecam/HubContral.h"
#include "app/phonecam/HubLayout.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/PopListView.h"
#include "engine/core/Director.h"
#include "engine/core/EventAcceleration.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerAcceleration.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/core/Scene.h"
#include "engine/core/Scheduler.h"
#include "engine/ui/Text.h"

#include <cmath>
#include <utility>

using namespace engine;

namespace {

constexpr Vec2 CENTER{0.5f, 0.5f};
constexpr Color3B BACKGROUND{166, 166, 166};
constexpr int STATISTICS_Z_ORDER = 100;
constexpr int TOUCH_PRIORITY = -136; // before the widgets

// In seconds
constexpr float LIVE_NOTICE_DELAY = 1;
constexpr float ANNOUNCEMENT_INTERVAL = 1;
constexpr float TIME_TO_SLEEP = 60;
constexpr float SEARCH_INTERVAL = 3;

constexpr char SEARCH[] = "CameraMain";

CameraParameters getParameters() {
    return AccountData::getInstance()->getOwnCamera().parameters;
}

} // namespace

// ---- Life

Scene* CameraMain::createScene() {
    if (OwnCameraPage* former = OwnCameraPage::getInstance())
        former->stopCamera();
    auto page = makeRef<CameraMain>();
    return page->init() ? createSceneWith(page) : nullptr;
}

CameraMain::CameraMain() : m_contral(HubContral::share()) {}

CameraMain::~CameraMain() {
    Director::getInstance()->getScheduler()->unschedule(SEARCH, m_camera.get());
    ovq::EventCustonListenerManager::getInstance()->removeListener(this);
}

bool CameraMain::init() {
    if (!BaseLayout::init())
        return false;
    setContentSize({VisibleSize.height, VisibleSize.width});
    setAnchorPoint(CENTER);
    setPosition(Vec2(VisibleSize.width / 2, VisibleSize.height / 2));
    setRotation(90);
    setBackgroundColorType(BackgroundColorType::SOLID);
    setBackgroundColor(BACKGROUND);

    m_preview = CameraPlayer::create(m_contentSize);
    m_preview->setAnchorPoint(CENTER);
    m_preview->setPosition(Vec2(m_contentSize.width / 2, m_contentSize.height / 2));
    addChild(m_preview);
    createTexts();
    m_controls = std::make_unique<CameraControls>(
        *this, CameraControls::Actions{.toggleTorch = [this] { toggleTorch(); },
                                       .switchCamera = [this] { switchCamera(); },
                                       .toggleLive = [this] { toggleLive(); },
                                       .openSettings = [this] { openOwnCameraSettings(*this); },
                                       .openHub = [this] { openHub(); }});
    setTouchEnabled(true);
    setClickCallback([this](Ref*) { m_controls->getBars().toggle(); });
    ovq::EventCustonListenerManager::getInstance()->addListener(this);
    openCamera();
    return true;
}

void CameraMain::createTexts() {
    m_sleepText = ui::Text::create(getLangText(TextId::PREVIEW_ASLEEP), AppFontFile, LargeFontSize);
    m_sleepText->setHorizontalAlignment(TextHAlignment::CENTER);
    m_sleepText->setPosition(m_preview->getPosition());
    m_sleepText->setVisible(false);
    addChild(m_sleepText);
    m_statistics = ui::Text::create("", AppFontFile, SmallFontSize);
    m_statistics->setPosition(Vec2(m_contentSize.width - 120, 100));
    addChild(m_statistics, STATISTICS_Z_ORDER);
}

void CameraMain::openCamera() {
    CameraServer::getInstance()->createLocalStream();
    CameraServer::getInstance()->createRelayStream();
    m_camera = CameraController::create();
    tellVideoSizes();
    applyCameraSettings();
    if (AccountData::getInstance()->getOwnCamera().isOn())
        startCamera();

    constexpr int DETECTION_DELAY = 3; // seconds
    m_camera->setVideoDetectionDelayTime(DETECTION_DELAY);
    m_camera->setAudioDetectionDelayTime(DETECTION_DELAY);
    m_camera->setAudioDetectionSensitivityRatio(4);
    m_camera->setVideoDetectionSensitivityRatio(15);

    // Not the page's own timer, which rests while another page covers it: the device may be left alone there.
    Director::getInstance()->getScheduler()->schedule([this](float) { lookForCamera(); }, m_camera.get(),
                                                      SEARCH_INTERVAL, false, SEARCH);
}

void CameraMain::onEnter() {
    BaseLayout::onEnter();
    turnWindow(true);
    setStatusBarHidden(true);
    m_idleTime = 0;
    m_controls->layOut(m_orientation != Orientation::ON_ITS_SIDE); // bars that slid have stopped on the way
    listenToUser();
    if (std::exchange(m_hasNewSizes, false))
        tellVideoSizes(); // settings that were saved meanwhile hold the former ones
    scheduleUpdate();
}

void CameraMain::onExit() {
    unscheduleUpdate();
    getEventDispatcher()->removeEventListener(m_accelerationListener);
    getEventDispatcher()->removeEventListener(m_touchListener);
    m_accelerationListener = nullptr;
    m_touchListener = nullptr;
    setStatusBarHidden(false);
    turnWindow(false);
    BaseLayout::onExit();
}

void CameraMain::listenToUser() {
    m_accelerationListener =
        EventListenerAcceleration::create([this](const Acceleration* sample, Event*) { onAcceleration(*sample); });
    getEventDispatcher()->addListenerWithNodePriority(m_accelerationListener, this);

    m_touchListener = EventListenerTouchOneByOne::create();
    m_touchListener->onTouchBegan = [this](Touch*, Event*) {
        m_idleTime = 0;
        return false;
    };
    getEventDispatcher()->addListenerWithFixedPriority(m_touchListener, TOUCH_PRIORITY);
}

void CameraMain::update(float seconds) {
    m_idleTime += seconds;
    showPreview();
    m_controls->getBars().update(seconds);
    showState();
    announce(seconds);
    AccountData::getInstance()->getSecurityData()->showPendingAlarm();
}

// ---- How the device is held

void CameraMain::onAcceleration(const Acceleration& acceleration) {
    constexpr double MOVEMENT = 0.04; // in units of gravity, as is the next
    constexpr double CLEARLY = 0.9;
    const double sample[] = {acceleration.x, acceleration.y, acceleration.z};
    for (std::size_t axis = 0; axis < std::size(sample); ++axis) {
        if (std::abs(sample[axis] - m_lastAcceleration[axis]) <= MOVEMENT)
            continue;
        m_lastAcceleration[axis] = sample[axis];
        m_idleTime = 0;
    }
    if (std::abs(acceleration.x) > CLEARLY)
        turnTo(Orientation::ON_ITS_SIDE);
    else if (acceleration.y > CLEARLY)
        turnTo(Orientation::UPSIDE_DOWN);
    else if (acceleration.y < -CLEARLY)
        turnTo(Orientation::UPRIGHT);
}

void CameraMain::turnTo(Orientation orientation) {
    if (orientation == m_orientation)
        return;
    m_orientation = orientation;
    const bool isOnItsSide = orientation == Orientation::ON_ITS_SIDE;
    removeChildByName(PopListView::NAME);
    PopListView::close();
    const bool isUpsideDown = orientation == Orientation::UPSIDE_DOWN;
    setRotation(isUpsideDown ? -90 : 90);
    m_preview->setRotation(isUpsideDown ? 180 : 0); // the camera turns with the device
    for (ui::Text* text : {m_sleepText, m_statistics})
        text->setRotation(isOnItsSide ? 0 : -90);
    m_statistics->setPosition(isOnItsSide ? Vec2(m_contentSize.width - 120, 100)
                                          : Vec2(m_contentSize.width - 100, m_contentSize.height - 120));
    m_controls->layOut(!isOnItsSide);
}

// ---- Buttons

void CameraMain::toggleTorch() {
    m_camera->torchInNight(false);
    setTorch(!m_isTorchOn);
}

void CameraMain::setTorch(bool isOn) {
    m_isTorchOn = isOn;
    m_controls->setTorch(true, isOn);
    if (isOn)
        m_camera->turnOnLEDLight();
    else
        m_camera->turnOffLEDLight();
}

void CameraMain::switchCamera() {
    const bool isBack = getParameters().usesBackCamera;
    AccountData::getInstance()->getCameraData()->setUseBackCamera(!isBack);
    restartCamera();
}

void CameraMain::toggleLive() {
    const bool isLive = !m_isLive;
    AccountData::getInstance()->getCameraData()->setLive(isLive);
    if (isLive)
        restartCamera(); // with settings that were changed while it was off
    else
        stopCamera();
}

void CameraMain::openHub() {
    HubLayout* hub = HubLayout::create(VisibleSize);
    hub->setBackLayer(this);
    Director::getInstance()->replaceScene(createSceneWith(hub));
}

void CameraMain::onBack() {
    const auto leave = [] { Director::getInstance()->end(); };
    if (m_orientation == Orientation::ON_ITS_SIDE)
        PopListView::showConfirmOn(this, getLangText(TextId::CONFIRM_APP_EXIT), leave);
    else
        PopListView::showConfirm(this, getLangText(TextId::CONFIRM_APP_EXIT), leave);
}

// ---- The camera

void CameraMain::startCamera() {
    m_camera->start();
    setLiveSwitch(true);
    m_timeToLiveNotice = LIVE_NOTICE_DELAY;
}

void CameraMain::stopCamera() {
    m_camera->stop();
    m_camera->turnOffLEDLight();
    m_isTorchOn = false;
    applyTorchMode();
    setLiveSwitch(false);
}

/// One may be plugged in at any time.
void CameraMain::lookForCamera() {
    if (!m_camera->findNewCameras())
        return;
    m_hasNewSizes = !m_touchListener;
    tellVideoSizes();
    restartCamera();
}

void CameraMain::tellVideoSizes() {
    if (m_camera->getCameraNames().empty())
        return; // or settings that are saved now would lose the chosen size
    AccountData::getInstance()->getCameraData()->setVideoSizeLists(
        m_camera->getCameraResolutionsByName("Back Camera"), m_camera->getCameraResolutionsByName("Front Camera"));
}

void CameraMain::restartCamera() {
    m_camera->stop();
    m_contral->resetRecorderBitrate();
    applyCameraSettings();
    if (AccountData::getInstance()->getOwnCamera().isOn())
        startCamera();
}

void CameraMain::setLiveSwitch(bool live) {
    m_isLive = live;
    m_controls->setLive(live);
}

void CameraMain::applyCameraSettings() {
    const CameraParameters parameters = getParameters();
    m_applied = parameters;
    applyCameraParameters(parameters, *m_camera);
    if (parameters.hasAudio)
        m_camera->turnOnCameraAudio();
    else
        m_camera->turnOffCameraAudio();
    m_controls->setBackCamera(parameters.usesBackCamera);
    applyTorchMode();
}

void CameraMain::applyTorchMode() {
    const CameraParameters parameters = getParameters();
    const bool isByHand = isTorchAvailable() && parameters.usesBackCamera && parameters.torchMode == 1;
    if (!isByHand && m_isTorchOn)
        setTorch(false); // there is no button for it now
    m_controls->setTorch(isByHand, m_isTorchOn);
}

void CameraMain::clearStreamBuffer() {
    CameraServer::getInstance()->reset();
}

// ---- What it tells

void CameraMain::showPreview() {
    using State = CameraPlayer::State;
    const bool isAsleep = m_isLive && m_idleTime > TIME_TO_SLEEP;
    m_sleepText->setVisible(isAsleep);
    m_preview->setState(isAsleep ? State::ASLEEP : m_isLive ? State::AWAKE : State::OFF);
}

void CameraMain::showState() {
    using Notice = CameraControls::Notice;
    const AccountData::CameraRecord camera = AccountData::getInstance()->getOwnCamera();
    const DetectReport& report = *DetectReport::getInstance();
    if (!m_isLive)
        m_controls->show(Notice::STOPPED);
    else if (report.getMotion() && camera.parameters.detectsMotion)
        m_controls->show(Notice::MOTION);
    else if (report.getSound() && camera.parameters.detectsSound)
        m_controls->show(Notice::SOUND);
    else
        m_controls->show(m_contral->isCameraRecording() ? Notice::RECORDING : Notice::IDLE);

    const FFmpegEncoder& encoder = *m_camera->getFFmpegEncoder();
    m_statistics->setString("Fps: " + std::to_string(m_isLive ? encoder.getFrameRate() : 0) +
                            "  Bitrate: " + std::to_string(m_isLive ? encoder.getBitrate() : 0) + "Kb");
}

void CameraMain::announce(float seconds) {
    const int cameraId = AccountData::getInstance()->getOwnCamera().id;
    if (m_timeToLiveNotice > 0 && (m_timeToLiveNotice -= seconds) <= 0) {
        m_timeToLiveNotice = 0;
        MYJson::Value notice;
        notice["cameraId"] = static_cast<unsigned>(cameraId);
        requestFromServer(FrameCommand::CAMERA_EDIT, jsonToString(notice));
    }
    if ((m_sinceAnnouncement += seconds) <= ANNOUNCEMENT_INTERVAL)
        return;
    m_sinceAnnouncement = 0;
    AccountData::announceCamera(cameraId);
}

// ---- The service

void CameraMain::onServerFrameEvent(EventCustonServerFrame* frame) {
    if (frame->getCommand() == FrameCommand::CAMERA_EDIT && frame->getType() == FRAME_REQUEST)
        takeEdit(*frame);
    else if (frame->getCommand() == FrameCommand::EVENT_BROADCAST)
        leaveIfRemoved(stringToJson(frame->getBody()));
    else if (frame->getCommand() == FrameCommand::USER_RELOGIN)
        followRecord(); // the reply to an edit may have been lost with the connection
}

/// A camera that works as it should isn't disturbed: viewers and recordings would lose the picture.
void CameraMain::followRecord() {
    const CameraRecord camera = AccountData::getInstance()->getOwnCamera();
    if (camera.isOn() && !(m_isLive && isSameForCamera(m_applied, camera.parameters)))
        restartCamera();
    else if (!camera.isOn() && m_isLive)
        stopCamera();
}

/// Somebody has deleted this camera. Whoever has the device now may be a stranger to the home.
void CameraMain::leaveIfRemoved(const MYJson::Value& push) {
    const int cameraId = jsonInt(jsonMember(push, "info"), "id");
    if (jsonText(push, "type") != "camera remove" || cameraId != AccountData::getInstance()->getOwnCamera().id)
        return;
    stopCamera();
    clearStreamBuffer();
    signOff();
    goToModeChoice();
}

/// A viewer has changed the settings.
void CameraMain::takeEdit(const EventCustonServerFrame& frame) {
    const MYJson::Value camera = stringToJson(frame.getBody());
    AccountData* account = AccountData::getInstance();
    const int cameraId = jsonInt(camera, "cameraId");
    if (cameraId < 1 || cameraId != account->getOwnCamera().id)
        return;
    account->getCameraData()->updateFromJson(frame.getBody());
    if (account->getOwnCamera().isOn())
        restartCamera();
    else
        stopCamera();
    requestFromServer(FrameCommand::CAMERA_EDIT, frame.getBody());
    acknowledge(frame);
}
