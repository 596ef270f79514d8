#include "app/account/UpdateAccountInfo.h"

#include "app/foundation/LangText.h"

UpdateAccountInfo* UpdateAccountInfo::create(engine::Size size) {
    auto page = engine::makeRef<UpdateAccountInfo>();
    return page->init(size, getLangText(518)) ? page.autorelease() : nullptr;
}
