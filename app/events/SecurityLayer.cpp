#include "app/events/SecurityLayer.h"

#include "app/foundation/LangText.h"

SecurityLayer* SecurityLayer::create(const engine::Size& size) {
    auto page = engine::makeRef<SecurityLayer>();
    return page->init(size, getLangText(31)) ? page.autorelease() : nullptr;
}
