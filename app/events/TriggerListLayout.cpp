#include "app/events/TriggerListLayout.h"

#include "app/foundation/LangText.h"

TriggerListLayout* TriggerListLayout::create(const engine::Size& size) {
    auto page = engine::makeRef<TriggerListLayout>();
    return page->init(size, getLangText(TextId::TRIGGER)) ? page.autorelease() : nullptr;
}
