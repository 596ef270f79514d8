#include "app/events/Notifications.h"

#include "app/foundation/LangText.h"

Notifications* Notifications::create(const engine::Size& size) {
    auto page = engine::makeRef<Notifications>();
    return page->init(size, getLangText(TextId::NOTIFICATIONS)) ? page.autorelease() : nullptr;
}
