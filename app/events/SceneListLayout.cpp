#include "app/events/SceneListLayout.h"

#include "app/foundation/LangText.h"

SceneListLayout* SceneListLayout::create(const engine::Size& size, Mode mode) {
    auto page = engine::makeRef<SceneListLayout>();
    return page->init(size, getLangText(TextId::SCENE)) ? page.autorelease() : nullptr;
}
