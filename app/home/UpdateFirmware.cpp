#include "app/home/UpdateFirmware.h"

#include "app/foundation/LangText.h"

UpdateFirmware* UpdateFirmware::create(engine::Size size, const AccountData::CameraRecord& camera) {
    auto page = engine::makeRef<UpdateFirmware>();
    return page->init(size, camera.name) ? page.autorelease() : nullptr;
}
