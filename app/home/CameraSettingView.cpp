#include "app/home/CameraSettingView.h"

#include "app/foundation/LangText.h"

CameraSettingView* CameraSettingView::create(engine::Size size, const AccountData::CameraRecord& camera,
                                             int phoneCamera, int fromHubEditor) {
    auto page = engine::makeRef<CameraSettingView>();
    return page->init(size, camera.name) ? page.autorelease() : nullptr;
}
