#include "app/home/CameraSettings.h"

#include "app/home/CameraSettingView.h"
#include "app/home/UpdateCameraInfo.h"
#include "app/shell/GlobalConfiguration.h"
#include "app/shell/GlobalMethod.h"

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
