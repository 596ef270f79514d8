#include "app/zwave/ZWaveControllerList.h"

#include "app/foundation/LangText.h"

ZWaveControllerList* ZWaveControllerList::create(engine::Size size) {
    auto page = engine::makeRef<ZWaveControllerList>();
    return page->init(size, getLangText(TextId::ZWAVE_DEVICE)) ? page.autorelease() : nullptr;
}
