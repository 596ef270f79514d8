#include "app/addcamera/NewCameraLevel.h"

#include "app/foundation/JsonHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/account/ServerRequests.h"
#include "engine/core/Director.h"
#include "engine/core/Scheduler.h"

namespace {

constexpr char TIMER[] = "setVideoLevelOnceListed";
int g_timerOwner;

/// False while the camera can't be told.
bool sendLevel(const std::string& serialNumber, int level) {
    const CameraRecord record = AccountData::getInstance()->findCameraBySerial(serialNumber);
    CameraParameters parameters = record.parameters;
    if (!parameters.savesEncrypted.isKnown() || parameters.bandwidthMode.isKnown())
        return false;

    parameters.videoLevel = level;
    MYJson::Value camera = stringToObject(record.json);
    camera["cameraId"] = record.id;
    camera["parameters"] = parameters.toText();
    queueForCamera(record.addrId, FrameCommand::CAMERA_EDIT, jsonToString(camera));
    return true;
}

} // namespace

void setVideoLevelOnceListed(const std::string& serialNumber, int level) {
    engine::Scheduler* scheduler = engine::Director::getInstance()->getScheduler();
    const int user = AccountData::getInstance()->getUserId();
    const auto tryToSend = [scheduler, user, serialNumber, level](float /*dt*/) {
        const bool hasLeft = AccountData::getInstance()->getUserId() != user;
        if (hasLeft || sendLevel(serialNumber, level))
            scheduler->unschedule(TIMER, &g_timerOwner);
    };
    scheduler->unschedule(TIMER, &g_timerOwner);
    scheduler->schedule(tryToSend, &g_timerOwner, 1, false, TIMER);
}
