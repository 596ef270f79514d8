#include "app/account/RegisterScene.h"

#include "app/foundation/LangText.h"
#include "app/shell/GlobalConfiguration.h"
#include "engine/core/Scene.h"

using namespace engine;

Scene* RegisterScene::createScene() {
    auto page = makeRef<RegisterScene>();
    page->init(VisibleSize, getLangText(96));
    Scene* scene = Scene::create();
    scene->addChild(page);
    return scene;
}
