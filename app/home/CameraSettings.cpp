#include "app/home/CameraSettings.h"

#include "app/home/CameraSettingView.h"
#include "app/home/UpdateCameraInfo.h"
#include "app/net/AccountData.h"
#include "app/player/VideoPlayView.h"
#include "app/shell/GlobalConfiguration.h"
#include "app/shell/GlobalMethod.h"
#include "app/zwave/EditHubView.h"

using namespace engine;

void openCameraSettings(const CameraRecord& camera, int fromHubEditor) {
    constexpr int OWN_LINE = 1;
    constexpr char TITLE[] = "Camera Setting";
    if (camera.type == OWN_LINE) {
        GlobalMethod::loadMainPart(CameraSettingView::create(VisibleSize, camera, 0, fromHubEditor),
                                   "CameraSettingView", TITLE, true);
    } else {
        GlobalMethod::loadMainPart(UpdateCameraInfo::create(VisibleSize, camera.id, fromHubEditor), "UpdateCameraInfo",
                                   TITLE, true);
    }
}

void leaveCameraSettings(const CameraRecord& camera, int fromHubEditor) {
    const HubRecord hub = AccountData::getInstance()->getHubById(camera.hubId);
    if (fromHubEditor == 1 && hub.id > 0)
        GlobalMethod::loadMainPart(EditHubView::create(VisibleSize, hub), "EditHubView", "EditHub", true);
    else if (fromHubEditor == 0 && camera.id > 0)
        GlobalMethod::loadMainPart(VideoPlayView::create(VisibleSize, camera, 0, 0, 0), "VideoPlayView", "Video", true);
    else
        GlobalMethod::goHome();
}
