#include "app/shell/ClientScreens.h"

#include "app/account/ConnectingPage.h"
#include "app/account/LoginScene.h"
#include "app/foundation/LangText.h"
#include "app/media/hub/RecordCameraFtpFile.h"
#include "app/media/upload/GoogleDriveStorage.h"
#include "app/phonecam/HubContral.h"
#include "app/ui/Alarm.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/LoadingLayer.h"
#include "app/ui/widgets/PopListView.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/core/Scheduler.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr char OFFER[] = "offerUpgrade"; // scheduled steps
constexpr char REASON[] = "reason";

/// Whether a question can wait there for its answer: nothing else is asked, and no other page is about to come.
bool isPageToStay() {
    const Scene* scene = Director::getInstance()->getRunningScene();
    if (!scene || scene->getChildByName(PopListView::NAME))
        return false;
    const auto& pages = scene->getChildren();
    return std::none_of(pages.begin(), pages.end(), [](const Node* page) {
        return dynamic_cast<const ConnectingPage*>(page) || page->getChildByName(LoadingLayer::NAME);
    });
}

} // namespace

void ClientScreens::onDevicesChanged() {
    GlobalMethod::refreshPart(PageId::HOME);
}

void ClientScreens::onSchedulesChanged() {
    GlobalMethod::refreshPart(PageId::SCHEDULES);
}

void ClientScreens::onSecurityChanged() {
    GlobalMethod::refreshPart(PageId::HOME);
    GlobalMethod::refreshPart(PageId::SECURITY);
}

void ClientScreens::showAlarm() {
    Alarm::show();
}

void ClientScreens::hideAlarm() {
    Alarm::hide();
}

void ClientScreens::onSessionEnded() {
    goToLogin();
}

void ClientScreens::onSignedOut(const std::string& reason) {
    // The box comes on the next scene: on this one, a page that waits would replace it with its own.
    Scene* scene = LoginScene::createScene();
    scene->scheduleOnce([reason](float) { PopListView::showMessage(reason); }, 0, REASON);
    Director::getInstance()->replaceScene(scene);
}

void ClientScreens::onAwake() {
    switch (GlobalMethod::getMainPage()) {
    case PageId::HOME:
    case PageId::LIVE_VIEW:
    case PageId::FIRMWARE_UPDATE:
    case PageId::PREFERENCES:
        autoLoginOrLogin();
        break;
    case PageId::EVENTS:
    case PageId::CAMERA_EVENTS:
        GlobalMethod::refreshPart(GlobalMethod::getMainPage()); // for what came meanwhile
        break;
    default:
        break;
    }
}

void ClientScreens::offerUpgrade(const std::function<void(bool)>& onAnswer) {
    Scheduler* scheduler = Director::getInstance()->getScheduler();
    const auto offer = [this, scheduler, onAnswer](float) {
        if (!isPageToStay())
            return;
        PopListView::showConfirm(
            PopListView::NOBODY, getLangText(TextId::OFFER_APP_UPDATE), [onAnswer] { onAnswer(true); },
            [onAnswer] { onAnswer(false); });
        scheduler->unschedule(OFFER, this);
    };
    scheduler->schedule(offer, this, 0.5F, false, OFFER);
}

void ClientScreens::onDriveAccess(const std::string& accessToken, const std::string& refreshToken,
                                  const std::string& folderId) {
    GoogleDriveStorage* drive = GoogleDriveStorage::getInstance();
    drive->setAccessToken(accessToken);
    drive->setRefreshToken(refreshToken);
    drive->setFolderId(folderId);
}

void ClientScreens::startP2PPlay() {
    Director::getInstance()->getScheduler()->performOnMainThread([] {
        if (HubContral* contral = HubContral::getInstance())
            contral->startP2PPlay();
    });
}

void ClientScreens::stopP2PPlay() {
    Director::getInstance()->getScheduler()->performOnMainThread([] {
        if (HubContral* contral = HubContral::getInstance())
            contral->stopP2PPlay();
    });
}

void ClientScreens::onCameraMotion(int cameraId) {
    Director::getInstance()->getScheduler()->performOnMainThread([cameraId] {
        if (HubContral* contral = HubContral::getInstance())
            contral->setMotionDetected(cameraId);
    });
}

void ClientScreens::recordClip(const std::string& path, int cameraId, std::int64_t endTime, int session) {
    RecordCameraFtpFile::record(path, cameraId, endTime, session);
}
