#include "app/account/UserInfoList.h"

#include "app/foundation/LangText.h"

UserInfoList* UserInfoList::create(engine::Size size) {
    auto page = engine::makeRef<UserInfoList>();
    return page->init(size, getLangText(40)) ? page.autorelease() : nullptr;
}
