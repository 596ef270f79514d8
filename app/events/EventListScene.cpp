#include "app/events/EventListScene.h"

#include "app/foundation/LangText.h"
#include "app/ui/Pages.h"

EventListScene* EventListScene::create(const engine::Size& size) {
    auto page = engine::makeRef<EventListScene>();
    return page->init(size, getLangText(TextId::EVENTS), AccountData::getInstance()->getCameraList())
               ? page.autorelease()
               : nullptr;
}

void EventListScene::onBack() {
    goHome();
}
