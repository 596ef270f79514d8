#include "app/account/ContactsScene.h"

#include "app/foundation/LangText.h"

ContactsScene* ContactsScene::create(engine::Size size) {
    auto page = engine::makeRef<ContactsScene>();
    return page->init(size, getLangText(43)) ? page.autorelease() : nullptr;
}
