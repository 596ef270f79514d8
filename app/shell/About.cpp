#include "app/shell/About.h"

#include "app/foundation/LangText.h"

About* About::create(const engine::Size& size) {
    auto page = engine::makeRef<About>();
    return page->init(size, getLangText(84)) ? page.autorelease() : nullptr;
}
