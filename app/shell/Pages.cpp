#include "app/ui/Pages.h"

#include "app/account/AutoLogin.h"
#include "app/account/ChangeMode.h"
#include "app/account/LoginScene.h"
#include "app/addcamera/AddBrindlemarCamera.h"
#include "app/addcamera/AddCameraView.h"
#include "app/addcamera/TestCameraView.h"
#include "app/events/SchedulesList.h"
#include "app/events/SecurityLayer.h"
#include "app/events/VideoEventListScene.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/home/CameraSettingView.h"
#include "app/home/Main.h"
#include "app/home/UpdateCameraInfo.h"
#include "app/home/UpdateFirmware.h"
#include "app/net/AccountData.h"
#include "app/net/DeviceMode.h"
#include "app/net/account/StoredSession.h"
#include "app/phonecam/CameraMain.h"
#include "app/phonecam/HubLayout.h"
#include "app/player/VideoPlayView.h"
#include "app/recordings/CloudStorage.h"
#include "app/shell/MenuLayer.h"
#include "app/ui/BaseSceneControl.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/zwave/EditHubView.h"
#include "app/zwave/ZWaveMainIcon.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"

using namespace engine;

namespace {

void replaceScene(Scene* scene) {
    Director::getInstance()->replaceScene(scene);
}

/// `name` is what GlobalMethod::refreshPart looks for, `title` what the connection's pages are known by.
void show(BaseLayout* page, const char* name, const char* title) {
    GlobalMethod::loadMainPart(page, name, title);
}

constexpr char CAMERA_SETTINGS[] = "Camera Setting"; // a title

/// A page that settings lead to.
template <class Page>
void showFrom(BaseLayout& page, Page* next, const char* name, const char* title) {
    next->setBackLayout(&page);
    if (AccountData::getInstance()->getMode() == VIEWER_MODE)
        show(next, name, title);
    else
        replaceScene(createSceneWith(next));
}

void enterMainScene() {
    BaseSceneControl* control = BaseSceneControl::create();
    GlobalMethod::getInstance()->setSceneControl(control);
    replaceScene(createSceneWith(control));
    goHome();
}

void showVideo(VideoPlayView* page) {
    show(page, "VideoPlayView", "Video");
}

} // namespace

// ---- Whole screens

void goToLogin() {
    replaceScene(LoginScene::createScene());
}

void autoLoginOrLogin() {
    if (const auto session = loadStoredSession())
        replaceScene(AutoLogin::createScene(session->mode, session->userId, session->token));
    else
        goToLogin();
}

void goToModeChoice() {
    replaceScene(ChangeMode::createScene());
}

void goToModeChange() {
    replaceScene(createSceneWith(ChangeMode::create(VisibleSize)));
}

bool openMainScreen(int mode) {
    switch (mode) {
    case VIEWER_MODE:
        enterMainScene();
        return true;
    case CAMERA_MODE:
        replaceScene(CameraMain::createScene());
        return true;
    case HUB_MODE:
        replaceScene(createSceneWith(HubLayout::create(VisibleSize)));
        return true;
    default:
        return false;
    }
}

bool openMainScreenOf(const Json::Value& signInReply) {
    const int mode = jsonInt(signInReply, "mode");
    if (mode == CAMERA_MODE)
        AccountData::getInstance()->setOwnCameraInfo(jsonToString(jsonMember(signInReply, "modeInfo")));
    return openMainScreen(mode);
}

// ---- Pages of the main screen

void goHome() {
    show(Main::create(VisibleSize), "Main", "Home");
}

void toggleMenu() {
    if (closeMenu())
        return;
    GlobalMethod::loadLeftPart(MenuLayer::create({LeftPartWidth, VisibleSize.height}), BaseSceneControl::MENU_PART);
    GlobalMethod::showLeftPart();
}

bool closeMenu() {
    const BaseSceneControl* control = GlobalMethod::getInstance()->getSceneControl();
    if (!control || !control->isLeftShown())
        return false;
    GlobalMethod::hideLeftPart();
    GlobalMethod::resetMainPart();
    return true;
}

void openLiveView(const CameraRecord& camera) {
    showVideo(VideoPlayView::create(VisibleSize, camera, VideoPlayView::Occasion::VISIT));
}

void openRecording(const CameraRecord& camera, std::int64_t moment) {
    showVideo(VideoPlayView::createForRecording(VisibleSize, camera, moment));
}

void openLastCamera() {
    if (LastCameraId < 1)
        return;
    const CameraRecord camera = AccountData::getInstance()->getCameraById(LastCameraId);
    if (camera.id < 1)
        return;
    BaseSceneControl* control = GlobalMethod::getInstance()->getSceneControl();
    if (control && control->isLeftShown()) {
        control->hideLeftPart(true);
        control->moveMainPartHome(true);
    }
    showVideo(VideoPlayView::create(VisibleSize, camera, VideoPlayView::Occasion::DOORBELL_CALL));
}

void openCameraEvents(const CameraRecord& camera) {
    show(VideoEventListScene::create(VisibleSize, camera), "VideoEventListScene", "Video Events");
}

void openFirmwareUpdate(const CameraRecord& camera) {
    show(UpdateFirmware::create(VisibleSize, camera), "VideoPlayView", "Video");
}

void openCameraSettings(const CameraRecord& camera, SettingsOpener opener) {
    if (camera.type == OWN_CAMERA)
        show(CameraSettingView::create(VisibleSize, camera, opener), "CameraSettings", CAMERA_SETTINGS);
    else
        show(UpdateCameraInfo::create(VisibleSize, camera.id, opener), "CameraSettings", CAMERA_SETTINGS);
}

void leaveCameraSettings(const CameraRecord& camera, SettingsOpener opener) {
    const HubRecord hub = AccountData::getInstance()->getHubById(camera.hubId);
    if (opener == SettingsOpener::HUB_EDITOR && hub.id > 0)
        openHubEditor(hub);
    else if (opener == SettingsOpener::LIVE_VIEW && camera.id > 0)
        openLiveView(camera);
    else
        goHome();
}

void openHubEditor(const HubRecord& hub) {
    show(EditHubView::create(VisibleSize, hub), "EditHubView", "EditHub");
}

void openSecurity() {
    show(SecurityLayer::create(VisibleSize), "SecurityLayer", "Security");
}

void openAddCamera() {
    show(AddBrindlemarCamera::create(VisibleSize), "AddBrindlemarCamera", "Add Camera");
}

void openAddIpCamera() {
    show(AddCameraView::create(VisibleSize), "AddCameraView", "Add Camera");
}

void openCameraTest(const AddedCamera& camera) {
    show(TestCameraView::create(VisibleSize, camera), "AddCameraView", "Add Camera");
}

std::vector<ui::Widget*> createZWaveTiles(std::set<unsigned>& asked) {
    return ZWaveMainIcon::createIconList(asked);
}

// ---- Pages that settings lead to

void openOwnCameraSettings(BaseLayout& page) {
    CameraSettingView* settings =
        CameraSettingView::createForPhone(VisibleSize, AccountData::getInstance()->getOwnCamera());
    settings->setBackLayer(&page);
    replaceScene(createSceneWith(settings));
}

void openHubCameraSettings(BaseLayout& page, int cameraId) {
    const CameraRecord camera = AccountData::getInstance()->getCameraById(cameraId);
    if (camera.id == AccountData::getInstance()->getOwnCamera().id) {
        openOwnCameraSettings(page);
    } else if (camera.type == OWN_CAMERA) {
        auto* settings = CameraSettingView::create(VisibleSize, camera, SettingsOpener::LIVE_VIEW);
        settings->setBackLayer(&page);
        replaceScene(createSceneWith(settings));
    } else {
        auto* settings = UpdateCameraInfo::create(VisibleSize, cameraId, SettingsOpener::LIVE_VIEW);
        settings->setBackLayer(&page);
        replaceScene(createSceneWith(settings));
    }
}

void returnToSettings(Node& page) {
    if (AccountData::getInstance()->getMode() == VIEWER_MODE)
        show(dynamic_cast<BaseLayout*>(&page), "CameraSettings", CAMERA_SETTINGS);
    else
        replaceScene(createSceneWith(&page));
}

void openSchedules(BaseLayout& page, int cameraId) {
    SchedulesList* list = SchedulesList::create(VisibleSize, static_cast<unsigned>(cameraId));
    showFrom(page, list, "SchedulesList", "SchedulesList");
}

void openCloudStorage(BaseLayout& page) {
    showFrom(page, CloudStorage::create(VisibleSize), "CloudStorage", "Cloud Storage");
}
