#include "app/phonecam/HubLayout.h"

#include "app/foundation/LangText.h"

HubLayout* HubLayout::create(engine::Size size) {
    auto page = engine::makeRef<HubLayout>();
    return page->init(size, getLangText(TextId::HUB_MODE)) ? page.autorelease() : nullptr;
}
