#include "app/zwave/ZWaveControllerList.h"

#include "app/foundation/LangText.h"

ZWaveControllerList* ZWaveControllerList::create(engine::Size size) {
    auto page = engine::makeRef<ZWaveControllerList>();
    return page->init(size, getLangText(37)) ? page.autorelease() : nullptr;
}
