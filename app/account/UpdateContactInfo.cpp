#include "app/account/UpdateContactInfo.h"

#include "app/foundation/LangText.h"

UpdateContactInfo* UpdateContactInfo::create(engine::Size size, int userId) {
    auto page = engine::makeRef<UpdateContactInfo>();
    return page->init(size, getLangText(41)) ? page.autorelease() : nullptr;
}
