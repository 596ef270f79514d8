#include "app/addcamera/AddBrindlemarCamera.h"

#include "app/foundation/LangText.h"

AddBrindlemarCamera* AddBrindlemarCamera::create(engine::Size size) {
    auto page = engine::makeRef<AddBrindlemarCamera>();
    return page->init(size, getLangText(TextId::ADD_CAMERA)) ? page.autorelease() : nullptr;
}
