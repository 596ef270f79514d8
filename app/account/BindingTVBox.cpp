#include "app/account/BindingTVBox.h"

#include "app/foundation/LangText.h"

BindingTVBox* BindingTVBox::create(engine::Size size) {
    auto page = engine::makeRef<BindingTVBox>();
    return page->init(size, getLangText(35)) ? page.autorelease() : nullptr;
}
