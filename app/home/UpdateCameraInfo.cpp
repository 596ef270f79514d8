#include "app/home/UpdateCameraInfo.h"

#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"

UpdateCameraInfo* UpdateCameraInfo::create(engine::Size size, int cameraId, int fromHubEditor) {
    auto page = engine::makeRef<UpdateCameraInfo>();
    return page->init(size, AccountData::getInstance()->getCameraById(cameraId).name) ? page.autorelease() : nullptr;
}
