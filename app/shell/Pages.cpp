#include "app/ui/Pages.h"

#include "app/account/AutoLogin.h"
#include "app/account/BindingTVBox.h"
#include "app/account/ChangeMode.h"
#include "app/account/ContactsScene.h"
#include "app/account/LoginScene.h"
#include "app/addcamera/AddBrindlemarCamera.h"
#include "app/addcamera/AddCameraView.h"
#include "app/addcamera/TestCameraView.h"
#include "app/events/EventListScene.h"
#include "app/events/Notifications.h"
#include "app/events/SceneListLayout.h"
#include "app/events/SchedulesList.h"
#include "app/events/SecurityLayer.h"
#include "app/events/TriggerListLayout.h"
#include "app/events/VideoEventListScene.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/NativeProxy.h"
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
#include "app/shell/About.h"
#include "app/shell/MenuLayer.h"
#include "app/ui/Alarm.h"
#include "app/ui/BaseSceneControl.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/zwave/EditHubView.h"
#include "app/zwave/ZWaveMainIcon.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"

#include <algorithm>

using namespace engine;

namespace {

void replaceScene(Scene* scene) {
    Director::getInstance()->replaceScene(scene);
}

void show(BaseLayout* page, PageId id) {
    GlobalMethod::loadMainPart(page, id);
}

/// A page that settings lead to.
template <class Page>
void showFrom(BaseLayout& page, Page* next, PageId id) {
    next->setBackLayout(&page);
    if (AccountData::getInstance()->getMode() == VIEWER_MODE)
        show(next, id);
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
    show(page, PageId::LIVE_VIEW);
}

/// A viewer has left the main scene to choose another mode. Once the choice is on its way, there is no return.
bool isChoosingMode() {
    const Scene* scene = Director::getInstance()->getRunningScene();
    return AccountData::getInstance()->getMode() == VIEWER_MODE && scene &&
           std::ranges::any_of(scene->getChildren(), [](const Node* page) {
               return dynamic_cast<const ChangeMode*>(page) && !page->getChildByName(LoadingLayer::NAME);
           });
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
    show(Main::create(VisibleSize), PageId::HOME);
}

void toggleMenu() {
    if (closeMenu())
        return;
    GlobalMethod::loadLeftPart(MenuLayer::create({LeftPartWidth, VisibleSize.height}), PageId::MENU);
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
    if (isChoosingMode()) {
        if (AlarmShown) // it would go with that page
            return endCallKitCall();
        enterMainScene();
    }
    BaseSceneControl* control = GlobalMethod::getInstance()->getSceneControl();
    if (control) { // the menu may still be on its way
        control->hideLeftPart(true);
        control->moveMainPartHome(true);
    }
    showVideo(VideoPlayView::create(VisibleSize, camera, VideoPlayView::Occasion::DOORBELL_CALL));
}

void openCameraEvents(const CameraRecord& camera) {
    show(VideoEventListScene::create(VisibleSize, camera), PageId::CAMERA_EVENTS);
}

void openFirmwareUpdate(const CameraRecord& camera) {
    show(UpdateFirmware::create(VisibleSize, camera), PageId::FIRMWARE_UPDATE);
}

void openCameraSettings(const CameraRecord& camera, SettingsOpener opener, BaseLayout* hubEditor) {
    const auto open = [hubEditor](auto* settings) {
        settings->setBackLayer(hubEditor);
        show(settings, PageId::CAMERA_SETTINGS);
    };
    if (camera.getKind().takesSettings)
        open(CameraSettingView::create(VisibleSize, camera, opener));
    else
        open(UpdateCameraInfo::create(VisibleSize, camera.id, opener));
}

void leaveCameraSettings(const CameraRecord& camera, SettingsOpener opener, const Node* hubEditor) {
    const auto* editor = dynamic_cast<const EditHubView*>(hubEditor);
    const HubRecord hub = editor ? editor->getEditedHub() : AccountData::getInstance()->getHubById(camera.hubId);
    if (opener == SettingsOpener::HUB_EDITOR && hub.id > 0)
        openHubEditor(hub);
    else if (opener == SettingsOpener::LIVE_VIEW && camera.id > 0)
        openLiveView(camera);
    else
        goHome();
}

void openHubEditor(const HubRecord& hub) {
    show(EditHubView::create(VisibleSize, hub), PageId::HUB_EDITOR);
}

void openSecurity() {
    show(SecurityLayer::create(VisibleSize), PageId::SECURITY);
}

void openAddCamera() {
    show(AddBrindlemarCamera::create(VisibleSize), PageId::ADD_CAMERA);
}

void openAddIpCamera() {
    show(AddCameraView::create(VisibleSize), PageId::ADD_IP_CAMERA);
}

void openCameraTest(const AddedCamera& camera) {
    show(TestCameraView::create(VisibleSize, camera), PageId::CAMERA_TEST);
}

void openTvBox() {
    show(BindingTVBox::create(VisibleSize), PageId::TV_BOX);
}

void openEvents() {
    show(EventListScene::create(VisibleSize), PageId::EVENTS);
}

void openNotifications() {
    show(Notifications::create(VisibleSize), PageId::NOTIFICATIONS);
}

void openScenes() {
    show(SceneListLayout::create(VisibleSize, SceneListLayout::Mode::MENU), PageId::SCENES);
}

void openTriggers() {
    show(TriggerListLayout::create(VisibleSize), PageId::TRIGGERS);
}

void openCloudStorage() {
    show(CloudStorage::create(VisibleSize), PageId::CLOUD_STORAGE);
}

void openPreferences() {
    show(ContactsScene::create(VisibleSize), PageId::PREFERENCES);
}

void openAbout() {
    show(About::create(VisibleSize), PageId::ABOUT);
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
    } else if (camera.getKind().takesSettings) {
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
        show(dynamic_cast<BaseLayout*>(&page), PageId::CAMERA_SETTINGS);
    else
        replaceScene(createSceneWith(&page));
}

void openSchedules(BaseLayout& page, int cameraId) {
    SchedulesList* list = SchedulesList::create(VisibleSize, static_cast<unsigned>(cameraId));
    showFrom(page, list, PageId::SCHEDULES);
}

void openCloudStorage(BaseLayout& page) {
    showFrom(page, CloudStorage::create(VisibleSize), PageId::CLOUD_STORAGE);
}
