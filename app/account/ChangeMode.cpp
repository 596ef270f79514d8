#include "app/account/ChangeMode.h"

#include "app/foundation/LangText.h"
#include "app/shell/GlobalConfiguration.h"
#include "engine/core/Scene.h"

using namespace engine;

Scene* ChangeMode::createScene() {
    auto page = makeRef<ChangeMode>();
    page->init(VisibleSize, getLangText(87));
    Scene* scene = Scene::create();
    scene->addChild(page);
    return scene;
}
