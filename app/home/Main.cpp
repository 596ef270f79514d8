#include "app/home/Main.h"

#include "app/foundation/LangText.h"

Main* Main::create(engine::Size size) {
    auto page = engine::makeRef<Main>();
    return page->init(size, getLangText(127)) ? page.autorelease() : nullptr;
}
