#include "app/events/EventListScene.h"

#include "app/foundation/LangText.h"

EventListScene* EventListScene::create(const engine::Size& size) {
    auto page = engine::makeRef<EventListScene>();
    return page->init(size, getLangText(TextId::EVENTS)) ? page.autorelease() : nullptr;
}
