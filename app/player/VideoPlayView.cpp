#include "app/player/VideoPlayView.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/NativeProxy.h"
#include "app/foundation/SGTime.h"
#include "app/media/format/StreamHeader.h"
#include "app/media/player/Player.h"
#include "app/net/ConnectionValues.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/RelayRefusal.h"
#include "app/net/ServerChangeMgr.h"
#include "app/net/account/LateReplies.h"
#include "app/net/account/ServerRequests.h"
#include "app/player/PictureZoom.h"
#include "app/player/TalkBack.h"
#include "app/player/TouchLayout.h"
#include "app/player/VideoControls.h"
#include "app/player/VideoPlayer.h"
#include "app/player/VideoSpeedPlay.h"
#include "app/ui/Alarm.h"
#include "app/ui/FirmwareOffer.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/OverlayRotation.h"
#include "app/ui/widgets/PopListView.h"
#include "engine/core/DesktopKeys.h"
#include "engine/core/Director.h"
#include "engine/core/EventAcceleration.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerAcceleration.h"
#include "engine/core/EventListenerKeyboard.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

#include <cmath>
#include <utility>

using namespace engine;

namespace {

constexpr Vec2 CENTER{0.5f, 0.5f};
constexpr float UPRIGHT_ROTATION = -90; // on the page
constexpr float TOP_PANEL_HEIGHT = 70;
constexpr int NOTICE_Z_ORDER = 100; // over the picture
constexpr float BUSY_OVER_TEXT = 90;
constexpr char POPUP[] = "picker";
constexpr int CALL_Z_ORDER = 50; // of its buttons
constexpr float HANGUP_SCALE = 0.3f;
constexpr float CALL_MARGIN = 100; // from the edges to the middles of the buttons

// In seconds
constexpr float ORIENTATION_DELAY = 1;
constexpr float PICTURES_MISSING = 4;
constexpr std::uint32_t LONGEST_CLOCK_STEP = 59;

} // namespace

VideoPlayView* VideoPlayView::create(const Size& size, const AccountData::CameraRecord& camera, Occasion occasion) {
    auto page = makeRef<VideoPlayView>();
    return page->init(size, camera, occasion) ? page.autorelease() : nullptr;
}

VideoPlayView* VideoPlayView::createForRecording(const Size& size, const AccountData::CameraRecord& camera,
                                                 std::int64_t moment) {
    VideoPlayView* page = create(size, camera, Occasion::VISIT);
    if (page)
        page->m_firstMoment = moment;
    return page;
}

VideoPlayView::VideoPlayView() = default;

VideoPlayView::~VideoPlayView() = default;

// ---- Building

bool VideoPlayView::init(const Size& size, const AccountData::CameraRecord& camera, Occasion occasion) {
    if (!BaseLayout::init())
        return false;
    m_camera = camera;
    m_isCameraOn = camera.isOn();
    m_clock = SGTime::create();

    setContentSize({size.height, size.width});
    setAnchorPoint(CENTER);
    setPosition(Vec2(size.width / 2, size.height / 2));
    createStage();
    const bool isCall = occasion == Occasion::DOORBELL_CALL;
    m_talk = std::make_unique<TalkBack>(isCall ? TalkBack::ButtonSize::LARGE : TalkBack::ButtonSize::SMALL,
                                        [this] { toggleTalk(); });
    if (!m_camera.getKind().canTalk)
        m_talk->disable();
    if (isCall)
        createCallButtons();
    else
        createControls();
    turnPictures();
    showUpright();
    return true;
}

void VideoPlayView::createStage() {
    m_stage = createLayoutWithSize(m_contentSize);
    m_stage->setAnchorPoint(CENTER);
    m_stage->setClippingEnabled(true);
    addChild(m_stage);

    const Vec2 middle(m_contentSize.width / 2, m_contentSize.height / 2);
    m_player = VideoPlayer::create(m_contentSize, [this](double time) { onPicture(time); });
    m_player->setAnchorPoint(CENTER);
    m_player->setPosition(middle);
    m_speedPlay = std::make_unique<VideoSpeedPlay>(static_cast<PlayerPage&>(*this), *m_player);
    m_player->setSnapshot(cameraPictureName(m_camera.id, m_camera.addrId));
    m_stage->addChild(m_player);

    createTouchLayout();

    m_statusText = ui::Text::create("", AppFontFile, LargeFontSize);
    m_statusText->setPosition(middle);
    m_stage->addChild(m_statusText, NOTICE_Z_ORDER);
    createPictureLabel();
}

void VideoPlayView::createPictureLabel() {
    constexpr float FROM_CORNER = 100; // the upper right one
    constexpr float HEIGHT = 40;
    ui::Text* text = ui::Text::create(getLangText(TextId::IMAGE), AppFontFile, LargeFontSize);
    const Size size(text->getContentSize().width + 20, HEIGHT);
    text->setPosition(Vec2(size.width / 2, HEIGHT / 2));
    m_pictureLabel = createColoredLayout(size, Color3B::BLACK, 200);
    m_pictureLabel->setTouchEnabled(false);
    m_pictureLabel->setAnchorPoint(CENTER);
    m_pictureLabel->setPosition(Vec2(m_contentSize.width - FROM_CORNER, m_contentSize.height - FROM_CORNER));
    m_pictureLabel->setVisible(false);
    m_pictureLabel->addChild(text);
    m_stage->addChild(m_pictureLabel, NOTICE_Z_ORDER);
}

void VideoPlayView::createTouchLayout() {
    m_zoom = std::make_unique<PictureZoom>(*m_player);
    TouchLayout::Events events;
    events.onTap = [this] {
        if (m_isFullScreen && m_controls)
            m_controls->getBars().toggle();
    };
    events.onSwipe = [this](TouchLayout::Direction direction) { sendPtzCommand(direction); };
    events.mayTouch = [this] { return !askWhileRecording(); };
    events.hasPicture = [this] { return m_player->isShowingPicture(); };
    m_stage->addChild(TouchLayout::create(m_contentSize, *m_zoom, events));
}

void VideoPlayView::createControls() {
    VideoControls::Actions actions;
    actions.goBack = [this](Ref*) { onBack(); };
    actions.openSettings = unlessRecording(&VideoPlayView::openSettings);
    actions.openEvents = unlessRecording(&VideoPlayView::openEvents);
    actions.toggleSound = unlessRecording(&VideoPlayView::toggleSound);
    actions.showFullScreen = unlessRecording(&VideoPlayView::turnToFullScreen);
    actions.toggleRecording = [this](Ref*) { toggleRecording(); };
    if (m_camera.getKind().hasSwitch)
        actions.toggleCamera = unlessRecording(&VideoPlayView::toggleCamera);
    m_controls = std::make_unique<VideoControls>(*this, m_camera.name, m_talk->getButton(), actions);
    m_controls->setSoundOn(m_isSoundOn);
    m_controls->setCameraOn(m_isCameraOn);
    m_controls->setTime(m_clock->formatDateTime());
    m_recordings = std::make_unique<RecordingNavigation>(static_cast<RecordingNavigation::Page&>(*this), m_playback,
                                                         m_camera.id, *this);
}

void VideoPlayView::createCallButtons() {
    m_isSoundOn = true; // there is no button for it, and the caller speaks
    m_hangupButton = ui::Button::create("hangup.png");
    m_hangupButton->setScale(HANGUP_SCALE);
    m_hangupButton->setClickCallback([this](Ref*) { onBack(); });
    addChild(m_hangupButton, CALL_Z_ORDER);
    addChild(&m_talk->getButton(), CALL_Z_ORDER);
}

void VideoPlayView::turnPictures() {
    m_player->setOverturned(m_camera.parameters.isFlipped);
    if (m_recordings)
        m_recordings->setOverturned(m_camera.parameters.isFlipped);
}

void VideoPlayView::onEnter() {
    BaseLayout::onEnter();
    LinuxNetMgr::getInstance()->getRelayPage().set(this);
    LinuxNetMgr::getInstance()->startNetConnect();
    ovq::EventCustonListenerManager::getInstance()->addListener(this);
    auto* listener = EventListenerAcceleration::create(
        [this](const Acceleration* acceleration, Event*) { onAcceleration(*acceleration); });
    getEventDispatcher()->addListenerWithNodePriority(listener, this);
    followFullScreenKey();
    scheduleUpdate();
    PlayerWentToBackground = false;
    const AccountData& account = *AccountData::getInstance();
    NetCameraEventsV3::getInstance()->setFrameKey(m_camera.getKind().isReadByService ? account.getServerKey()
                                                                                     : account.getStreamKey());
    if (m_firstMoment)
        m_recordings->playEvent(*m_firstMoment);
    else
        playIfOn();
}

void VideoPlayView::onExit() {
    RelayPageHolder& relayPage = LinuxNetMgr::getInstance()->getRelayPage();
    if (relayPage.get() == this)
        relayPage.set(nullptr);
    m_playback.stop();
    endTalk();
    stopPlay();
    NetCameraEventsV3::getInstance()->releaseAll();
    BaseLayout::onExit();
    unscheduleUpdate();
    getEventDispatcher()->removeListenersForNode(this);
    ovq::EventCustonListenerManager::getInstance()->removeListener(this);
    if (m_isWindowTurned)
        turnBack();
    setOverlayRotation(0);
    setStatusBarHidden(false);
}

void VideoPlayView::update(float seconds) {
    if (AlarmShown) {
        endCallKitCall();
        goHome();
        return;
    }
    if (PlayerWentToBackground && !InBackground) {
        PlayerWentToBackground = false;
        if (m_controls)
            m_controls->getBars().hide();
        if (m_isPlaying && isLive())
            startPlay(); // what waits for being shown is from before the sleep
    }
    m_path.update(seconds);
    if (m_hasReadEnded && isLive()) {
        stopPlay(TextId::CAMERA_CONNECTION_TIMEOUT);
        m_path.tryAgainLater();
    }
    if (m_isPlaying && isLive() && (m_sincePicture += seconds) > PICTURES_MISSING)
        setBusy(true);
    if (m_recordings)
        m_recordings->update(seconds);
    m_speedPlay->update();
    followOrientation(seconds);
    if (m_talk->lacksMicrophone()) {
        endTalk();
        showMessage(TextId::MICROPHONE_MISSING);
    }
    if (!m_controls)
        return;
    SlidingBars& bars = m_controls->getBars();
    const bool hasZoomed = std::exchange(m_shownScale, m_player->getScale()) != m_player->getScale();
    if (m_talk->isOn() || m_recorder.isRunning())
        bars.keepShown();
    else if (hasZoomed)
        bars.hide();
    bars.update(seconds);
}

// ---- Layouts

void VideoPlayView::showUpright() {
    m_isFullScreen = false;
    setRotation(-UPRIGHT_ROTATION);
    setOverlayRotation(0);
    setStatusBarHidden(false);
    removeChildByName(PopListView::NAME);
    removeChildByName(POPUP);
    endTalk();

    const float scale = m_contentSize.height / m_contentSize.width;
    m_stage->setScale(scale);
    m_stage->setRotation(UPRIGHT_ROTATION);
    m_stage->setPosition(Vec2(StatusBarHeight + TOP_PANEL_HEIGHT + m_contentSize.height * scale / 2, //
                              m_contentSize.height / 2));
    m_statusText->setScale(1 / scale);
    if (m_controls) {
        m_controls->showUpright();
        m_recordings->showUpright();
        m_recordings->getControls().showUpright(m_controls->getBottomPanel());
    } else {
        const float bottom = m_contentSize.width - CALL_MARGIN;
        m_hangupButton->setPosition(Vec2(bottom, m_contentSize.height / 2));
        m_talk->getButton().setPosition(Vec2(bottom, m_contentSize.height - CALL_MARGIN));
        for (Node* button : {m_hangupButton, &m_talk->getButton()})
            button->setRotation(UPRIGHT_ROTATION);
    }
}

void VideoPlayView::showFullScreen() {
    m_isFullScreen = true;
    setOverlayRotation(getRotation());
    setStatusBarHidden(true);
    PopListView::close();
    removeChildByName(POPUP);

    m_stage->setScale(1);
    m_stage->setRotation(0);
    m_stage->setPosition(Vec2(m_contentSize.width / 2, m_contentSize.height / 2));
    m_statusText->setScale(1);
    if (m_controls) {
        m_controls->showFullScreen();
        m_recordings->showFullScreen();
        m_recordings->getControls().showFullScreen(m_controls->getBars().getBottom());
    } else {
        m_hangupButton->setPosition(Vec2(m_contentSize.width / 2, CALL_MARGIN));
        m_talk->getButton().setPosition(Vec2(m_contentSize.width - CALL_MARGIN, CALL_MARGIN));
        for (Node* button : {m_hangupButton, &m_talk->getButton()})
            button->setRotation(0);
    }
}

void VideoPlayView::turnToFullScreen() {
    m_orientation = m_nextOrientation = Orientation::RIGHT_SIDE_DOWN;
    m_isWindowTurned = true;
    turnWindow(true);
    showFullScreen();
}

void VideoPlayView::turnBack() {
    m_orientation = m_nextOrientation = Orientation::UPRIGHT;
    m_isWindowTurned = false;
    turnWindow(false);
    showUpright();
}

void VideoPlayView::followFullScreenKey() {
    auto* listener = EventListenerKeyboard::create();
    listener->onKeyReleased = [this](EventKeyboard::KeyCode key, Event* event) {
        if (key != desktop_keys::FULL_SCREEN || !m_controls) // a call stays upright
            return;
        event->setStopped(true);
        if (askWhileRecording())
            return;
        if (m_isWindowTurned)
            turnBack();
        else
            turnToFullScreen();
    };
    getEventDispatcher()->addListenerWithNodePriority(listener, this);
}

void VideoPlayView::onAcceleration(const Acceleration& acceleration) {
    constexpr double CLEARLY = 0.9; // in units of gravity
    Orientation orientation{};
    if (acceleration.x > CLEARLY)
        orientation = Orientation::LEFT_SIDE_DOWN;
    else if (acceleration.x < -CLEARLY)
        orientation = Orientation::RIGHT_SIDE_DOWN;
    else if (acceleration.y > CLEARLY)
        orientation = Orientation::UPSIDE_DOWN;
    else if (acceleration.y < -CLEARLY)
        orientation = Orientation::UPRIGHT;
    else
        return;
    if (orientation != m_nextOrientation) {
        m_nextOrientation = orientation;
        m_orientationDelay = ORIENTATION_DELAY;
    }
}

void VideoPlayView::followOrientation(float seconds) {
    if (m_orientation == m_nextOrientation || (m_orientationDelay -= seconds) >= 0)
        return;
    m_orientation = m_nextOrientation;
    if (m_orientation == Orientation::UPRIGHT) {
        turnBack();
    } else if (m_orientation != Orientation::UPSIDE_DOWN) {
        setRotation(m_orientation == Orientation::LEFT_SIDE_DOWN ? UPRIGHT_ROTATION : -UPRIGHT_ROTATION);
        showFullScreen();
    }
}

// ---- Playing

void VideoPlayView::playIfOn() {
    if (m_isCameraOn) {
        startPlay();
        if (m_camera.getKind().takesCommands)
            offerFirmwareUpdate(m_camera, FirmwareUpdate::MINOR);
        return;
    }
    setStatusText(TextId::STANDBY);
    const auto turnOn = [this] {
        if (!m_isCameraOn) // nobody else has done it meanwhile
            toggleCamera();
    };
    const auto decline = [this] { setStatusText(TextId::CAMERA_CONNECTION_TIMEOUT); };
    PopListView::showConfirm(this, getLangText(TextId::OFFER_CAMERA_SWITCH_ON), turnOn, decline);
}

void VideoPlayView::startPlay() {
    if (m_recordings)
        m_recordings->onLive();
    const bool isWaiting = m_isWatchedByOthers; // which the answer may change
    stopPlay(isWaiting ? TextId::CAMERA_WATCHED : TextId::CONNECTING);
    setBusy(!isWaiting);
    m_path.start();
}

void VideoPlayView::playUrl(const std::string& url) {
    m_header = nullptr;
    play(url);
}

void VideoPlayView::play(const std::string& url) {
    m_recorder.forgetStreams();
    m_shownSecond.reset();
    m_sincePicture = 0;
    // The player may come to an end at once, and that must count.
    m_isPlaying = true;
    m_player->start();
    PlayerOptions options = UsualPlayerOptions;
    options.isLive = isLive();
    startPlayer(url, *this, options);
}

void VideoPlayView::stopPlay() {
    m_isWatchedByOthers = false;
    m_path.stop();
    stopPlayer();
    m_intake.close();
}

void VideoPlayView::stopPlayer() {
    if (m_isPlaying) {
        playerDetachView();
        m_player->stop();
        playerExit();
    }
    if (m_recorder.isRunning())
        stopRecord();
    m_isPlaying = false;
    m_hasReadEnded = false;
}

void VideoPlayView::stopPlay(TextId reason) {
    stopPlay();
    setBusy(false);
    setStatusText(reason);
}

void VideoPlayView::onPicture(double time) {
    m_sincePicture = 0;
    if (!isLive()) {
        m_playback.onPicture(time);
        return;
    }
    m_path.takePicture();
    setBusy(false);
    setStatusText(std::nullopt);
    advanceClock(time);
}

void VideoPlayView::advanceClock(double pictureTime) {
    if (!m_header) {
        m_clock->setNow();
    } else if (std::isfinite(pictureTime)) {
        const auto time = static_cast<std::uint32_t>(std::llround(pictureTime * m_header->rate));
        const std::uint32_t second = m_intake.toCameraTime(time) / m_header->rate;
        const std::uint32_t step = second - m_shownSecond.value_or(second);
        const bool goesOn = m_shownSecond && step <= LONGEST_CLOCK_STEP;
        m_shownSecond = second;
        if (goesOn) {
            m_clock->addSeconds(step, true);
            m_clock->setFromEpoch(m_clock->m_epochMillis / 1000); // summer time may have begun or ended
        }
        if (!goesOn || m_clock->m_epochMillis > nowMillis())
            m_clock->setNow();
    }
    showTime();
}

void VideoPlayView::showTime() {
    if (m_controls)
        m_controls->setTime(m_clock->formatDateTime());
}

void VideoPlayView::setStatusText(std::optional<TextId> text) {
    m_statusText->setString(text ? getLangText(*text) : "");
    if (!text)
        return;
    m_player->clear();
    m_pictureLabel->setVisible(false);
    if (isLive()) { // the time of the last picture went with it
        m_clock->setNow();
        showTime();
    }
}

void VideoPlayView::setBusy(bool busy) {
    if (busy == (m_stage->getChildByName(LoadingLayer::NAME) != nullptr))
        return;
    if (!busy) {
        m_stage->removeChildByName(LoadingLayer::NAME);
        return;
    }
    LoadingLayer* indicator = LoadingLayer::create(LoadingLayer::REPLY_SECONDS, LoadingLayer::OnTimeout::STAY);
    indicator->setContentSize(m_contentSize);
    if (!m_statusText->getString().empty())
        indicator->setPositionY(BUSY_OVER_TEXT);
    indicator->setModal(false);
    m_stage->addChild(indicator, NOTICE_Z_ORDER);
}

// ---- Recordings

void VideoPlayView::playRecordedStream(std::shared_ptr<const StreamHeader> header) {
    m_header = std::move(header);
    play(PAGE_STREAM);
    m_pictureLabel->setVisible(NetCameraEventsV3::getInstance()->getCurrentFile()->isPicture());
}

void VideoPlayView::showRecordedPictures(std::shared_ptr<const StreamHeader> header) {
    m_pictureLabel->setVisible(false);
    if (m_header && !header->hasFormatOf(*m_header)) {
        if (m_recorder.isRunning()) // a clip has one format
            stopRecord();
        m_recorder.forgetStreams();
    }
    m_header = header;
    m_speedPlay->show(std::move(header));
}

void VideoPlayView::stopRecordedStream() {
    m_speedPlay->stop();
    stopPlayer();
}

void VideoPlayView::leaveLive() {
    endTalk();
    m_talk->disable();
    stopPlay();
    setBusy(false);
    setStatusText(std::nullopt);
    m_player->setSnapshot(""); // the home page shows no old pictures
}

void VideoPlayView::goLive() {
    if (m_camera.getKind().canTalk)
        m_talk->enable();
    m_player->setSnapshot(cameraPictureName(m_camera.id, m_camera.addrId));
    if (m_isCameraOn) {
        startPlay();
    } else {
        m_recordings->onLive();
        setBusy(false);
        playIfOn();
    }
}

void VideoPlayView::showMoment(std::int64_t moment) {
    m_clock->setFromEpoch(moment);
    showTime();
}

void VideoPlayView::showPopup(Node* popup) {
    removeChildByName(POPUP);
    popup->setAnchorPoint(CENTER);
    popup->setPosition(Vec2(m_contentSize.width / 2, m_contentSize.height / 2));
    popup->setRotation(m_isFullScreen ? 0 : UPRIGHT_ROTATION);
    addChild(popup, NOTICE_Z_ORDER, POPUP);
}

bool VideoPlayView::useControls() {
    m_controls->getBars().keepShown();
    return !askWhileRecording();
}

// ---- Buttons

void VideoPlayView::onBack() {
    if (askWhileRecording())
        return;
    if (m_isWindowTurned) {
        turnBack();
        return;
    }
    endCallKitCall();
    goHome();
}

void VideoPlayView::backView() {
    if (closeOverlay() || PopListView::closeOn(*this))
        return;
    if (getChildByName(POPUP))
        removeChildByName(POPUP);
    else
        onBack();
}

void VideoPlayView::openSettings() {
    openCameraSettings(m_camera, SettingsOpener::LIVE_VIEW);
}

void VideoPlayView::openEvents() {
    openCameraEvents(m_camera);
}

void VideoPlayView::toggleSound() {
    m_isSoundOn = !m_isSoundOn;
    if (!m_controls)
        return;
    m_controls->setSoundOn(m_isSoundOn);
    m_controls->getBars().keepShown();
}

void VideoPlayView::toggleCamera() {
    if (m_controls)
        m_controls->getBars().keepShown();
    if (static_cast<std::uint32_t>(m_camera.addrId) == getClientAddrId()) {
        showMessage(TextId::CAMERA_OFFLINE);
        return;
    }
    updateCamera();
    m_isSwitchingOn = !m_isCameraOn;
    MYJson::Value camera = stringToObject(m_camera.json);
    CameraParameters parameters = m_camera.parameters;
    parameters.isLive = m_isSwitchingOn;
    camera["parameters"] = parameters.toText();
    camera["cameraId"] = m_camera.id;
    m_switchRequest = jsonToString(camera);
    m_switchNumber = LinuxNetMgr::getInstance()->getNextSequence();
    forgetLateReply(FrameCommand::CAMERA_EDIT); // or this one's would be taken for it
    queueForCamera(m_camera.addrId, FrameCommand::CAMERA_EDIT, m_switchRequest);
    showBusy()->setWayOut([this] { return m_controls ? &m_controls->getBackButton() : m_hangupButton; });
}

void VideoPlayView::updateCamera() {
    const CameraRecord listed = AccountData::getInstance()->getCameraById(m_camera.id);
    if (listed.id != m_camera.id || listed.json == m_listedCamera)
        return; // the camera itself may have told more
    m_listedCamera = listed.json;
    m_camera.json = listed.json;
    m_camera.parameters = listed.parameters;
    turnPictures();
}

void VideoPlayView::stopWaiting() {
    // What the user takes for failed mustn't happen later.
    ServerChangeMgr::getInstance()->withdraw(FrameCommand::CAMERA_EDIT, m_switchRequest);
    m_switchRequest.clear();
    BaseLayout::stopWaiting();
}

void VideoPlayView::toggleTalk() {
    if (askWhileRecording() || !isLive())
        return;
    if (m_controls)
        m_controls->getBars().keepShown();
    if (m_talk->isOn()) {
        endTalk();
    } else if (!m_isCameraOn || !m_camera.parameters.hasAudio) {
        showMessage(TextId::CAMERA_AUDIO_OFF);
    } else {
        if (m_isSoundOn) // the camera would hear itself
            toggleSound();
        m_talk->start(m_camera.addrId);
    }
}

void VideoPlayView::endTalk() {
    if (!m_talk->isOn())
        return;
    m_talk->end();
    if (!m_isSoundOn)
        toggleSound();
}

void VideoPlayView::sendPtzCommand(TouchLayout::Direction direction) {
    if (!m_isFullScreen || !isLive() || !m_camera.getKind().canTurn)
        return;
    MYJson::Value body;
    body["cameraId"] = m_camera.id;
    body["direction"] = static_cast<int>(direction);
    // At once or not at all: nobody expects it any more once the connection is back.
    LinuxNetMgr* network = LinuxNetMgr::getInstance();
    if (network->isLoggedIn())
        network->sendFrame(FrameCommand::CAMERA_MOVE, FRAME_REQUEST, jsonToString(body), FRAME_PLAIN, m_camera.addrId);
}

void VideoPlayView::showConfirm(TextId question, const std::function<void()>& onOk) {
    if (m_isFullScreen)
        PopListView::showConfirmOn(this, getLangText(question), onOk);
    else
        PopListView::showConfirm(this, getLangText(question), onOk);
}

void VideoPlayView::showMessage(TextId text) {
    if (m_isFullScreen)
        PopListView::showMessageOn(this, getLangText(text));
    else
        PopListView::showMessage(getLangText(text));
}

// ---- Recording

void VideoPlayView::toggleRecording() {
    if (m_recorder.isRunning())
        stopRecord();
    else
        showConfirm(TextId::VIDEO_SAVING_STARTED, [this] { startRecord(); });
}

void VideoPlayView::startRecord() {
    const auto clock = m_playback.isFast() ? Mp4Writer::Clock::OF_WRITING : Mp4Writer::Clock::OF_PACKETS;
    if (!m_isPlaying && !m_playback.isFast())
        return;
    if (m_recorder.start(clock, m_camera.parameters.isFlipped))
        m_controls->setRecording(true);
    else if (m_recorder.hasFilledDisk())
        showMessage(TextId::DISK_FULL);
}

void VideoPlayView::stopRecord() {
    const bool isOnItsWay = m_recorder.stop(); // to the album, which tells the rest
    m_controls->setRecording(false);
    if (!isOnItsWay)
        showMessage(m_recorder.hasFilledDisk() ? TextId::DISK_FULL : TextId::NO_RECORDING);
}

std::function<void(Ref*)> VideoPlayView::unlessRecording(void (VideoPlayView::*action)()) {
    return [this, action](Ref*) {
        if (!askWhileRecording())
            (this->*action)();
    };
}

bool VideoPlayView::askWhileRecording() {
    if (!m_recorder.isRunning())
        return false;
    showConfirm(TextId::CONFIRM_RECORDING_STOP, [this] { stopRecord(); });
    return true;
}

// ---- Replies

void VideoPlayView::onServerFrameEvent(EventCustonServerFrame* frame) {
    const bool isReply = frame->getType() == FRAME_REPLY;
    const std::string& body = frame->getBody();
    switch (frame->getCommand()) {
    case FrameCommand::CAMERA_EDIT:
        if (isReply && !m_switchRequest.empty() && !frame->isFromDeviceOtherThan(m_camera.addrId) &&
            !frame->isLateFor(m_switchNumber))
            onCameraSwitched(stringToJson(body));
        break;
    case FrameCommand::CAMERA_CHANGED:
        onCameraChanged(stringToJson(body));
        break;
    case FrameCommand::USER_RELOGIN:
        if (jsonMember(jsonMember(stringToJson(body), "modeInfo"), "cameraList").isArray())
            onSignedInAgain();
        break;
    case FrameCommand::RECORDING_LIST:
        if (isReply && m_recordings)
            m_recordings->take(RecordingListReply::parse(stringToJson(body)));
        break;
    case FrameCommand::EVENT_GET_LIST:
        if (isReply && m_recordings)
            m_recordings->take(EventListReply::parse(stringToJson(body)));
        break;
    case FrameCommand::PLAYER_SOUND:
        if (isReply && !frame->isFromDeviceOtherThan(m_camera.addrId) && !m_talk->isLate(*frame))
            onTalkReply(stringToJson(body));
        break;
    case FrameCommand::RELAY_CONTROL:
        if (!isReply)
            onRelaySignal(stringToJson(body));
        else if (!m_path.isLate(*frame))
            onRelayReply(stringToJson(body));
        break;
    case FrameCommand::RELAY_MEDIA:
        onMedia(body);
        break;
    default:
        break;
    }
}

void VideoPlayView::onCameraSwitched(const MYJson::Value& reply) {
    m_switchRequest.clear();
    endBusy();
    if (jsonInt(reply, "status") == 1) {
        setCameraOn(m_isSwitchingOn);
        return;
    }
    if (!m_isPlaying)
        setStatusText(TextId::CAMERA_CONNECTION_TIMEOUT);
    showMessage(TextId::CAMERA_OFFLINE);
}

void VideoPlayView::onCameraChanged(const MYJson::Value& camera) {
    // Settings that were saved on the phone itself come as it asked the service to store them.
    if (jsonInt(camera, jsonMember(camera, "id").isNull() ? "cameraId" : "id") != m_camera.id)
        return;
    endBusy();
    m_camera.parameters = CameraParameters(jsonText(camera, "parameters"));
    m_camera.json = jsonToString(camera);
    m_listedCamera = AccountData::getInstance()->getCameraById(m_camera.id).json;
    turnPictures();
    if (m_camera.getKind().hasSwitch)
        setCameraOn(m_camera.isOn());
}

void VideoPlayView::onSignedInAgain() {
    m_listedCamera.clear(); // the account's list has just come, and is newer than anything that the camera has told
    updateCamera();
    if (m_camera.getKind().hasSwitch)
        setCameraOn(m_camera.isOn());
}

void VideoPlayView::setCameraOn(bool on) {
    const bool wasOn = m_isCameraOn;
    m_isCameraOn = on;
    if (m_controls)
        m_controls->setCameraOn(on);
    if (!isLive())
        return;
    if (on && m_path.isIdle())
        startPlay();
    if (!on && wasOn) {
        endTalk();
        stopPlay(TextId::STANDBY);
    }
}

void VideoPlayView::onTalkReply(const MYJson::Value& reply) {
    if (jsonInt(reply, "status") != 1 && m_controls)
        m_talk->disable();
}

void VideoPlayView::onRelayReply(const MYJson::Value& reply) {
    const auto command = static_cast<RelayCommand>(jsonInt(reply, "command"));
    const bool isForStart = command != RelayCommand::KEEP && command != RelayCommand::STOP;
    if (jsonInt(reply, "status") == 1 || !isForStart || !isForThisCamera(reply) || !m_path.isRelayed())
        return;
    if (jsonInt(reply, IS_WATCHED) == 1) {
        stopPlay(TextId::CAMERA_WATCHED);
        m_isWatchedByOthers = true;
        m_path.tryAgainLater();
    } else if (jsonInt(reply, "code") == NO_RELAY) {
        stopPlay(TextId::CAMERA_CONNECTION_TIMEOUT);
    } else {
        stopPlay();
        m_path.takeRefusal();
    }
}

/// The camera's stream has ended, or wasn't there.
void VideoPlayView::onRelaySignal(const MYJson::Value& notice) {
    if (jsonInt(notice, "signal") != 0 && isForThisCamera(notice) && m_isCameraOn && isLive())
        m_path.takeRestartSignal();
}

bool VideoPlayView::isForThisCamera(const MYJson::Value& message) const {
    const MYJson::Value& cameraId = jsonMember(message, "cameraId");
    return cameraId.isNull() || jsonInt(cameraId) == m_camera.id;
}

// ---- The relayed stream

void VideoPlayView::onMedia(const std::string& body) {
    constexpr std::size_t HEAD_SIZE = 5; // kind and camera id
    constexpr std::size_t UNIT_HEAD_SIZE = 9;
    if (body.size() <= HEAD_SIZE || static_cast<int>(readFrameInt(body, 1)) != m_camera.id)
        return;
    const std::string_view bytes = body;
    const auto kind = static_cast<StreamData>(body[0]);
    if (kind == StreamData::HEADER)
        onStreamHeader(body.substr(HEAD_SIZE));
    else if (kind == StreamData::PIECE)
        m_intake.receive(bytes.substr(HEAD_SIZE), kind);
    else if (kind == StreamData::WHOLE_UNIT && body.size() > UNIT_HEAD_SIZE)
        m_intake.receive(bytes.substr(UNIT_HEAD_SIZE), kind);
}

void VideoPlayView::expectStream() {
    if (!m_isPlaying)
        m_intake.open();
}

void VideoPlayView::onStreamHeader(const std::string& bytes) {
    const std::optional<StreamHeader> header = StreamHeader::parse(bytes);
    if (m_isPlaying || !header || !m_path.takeHeader())
        return;
    if (!m_intake.isOpen())
        m_intake.open();
    m_header = std::make_shared<const StreamHeader>(*header);
    play(PAGE_STREAM);
}
