#include "app/shell/ClientScreens.h"

#include "app/foundation/LangText.h"
#include "app/media/hub/RecordCameraFtpFile.h"
#include "app/media/upload/GoogleDriveStorage.h"
#include "app/phonecam/HubContral.h"
#include "app/ui/Alarm.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/PopListView.h"
#include "engine/core/Director.h"
#include "engine/core/Scheduler.h"

using namespace engine;

void ClientScreens::onDevicesChanged() {
    GlobalMethod::refreshPart("Main");
}

void ClientScreens::onSchedulesChanged() {
    GlobalMethod::refreshPart("SchedulesList");
}

void ClientScreens::onSecurityChanged() {
    GlobalMethod::refreshPart("Main");
    GlobalMethod::refreshPart("SecurityLayer");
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

void ClientScreens::onAwake() {
    const std::string title = GlobalMethod::getMainTitle();
    if (title == "Video" || title == "Home" || title == "Settings")
        autoLoginOrLogin();
}

void ClientScreens::offerUpgrade(const std::function<void(bool)>& onAnswer) {
    PopListView::showConfirm(
        getLangText(TextId::OFFER_APP_UPDATE), [onAnswer] { onAnswer(true); }, [onAnswer] { onAnswer(false); });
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

void ClientScreens::recordClip(const std::string& path, int cameraId, std::int64_t endTime) {
    RecordCameraFtpFile::record(path, cameraId, endTime);
}
