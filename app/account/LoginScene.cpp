#include "app/account/LoginScene.h"

#include "app/foundation/LangText.h"
#include "app/shell/GlobalConfiguration.h"
#include "engine/core/Scene.h"

using namespace engine;

Scene* LoginScene::createScene() {
    auto page = makeRef<LoginScene>();
    page->init(VisibleSize, getLangText(94));
    Scene* scene = Scene::create();
    scene->addChild(page);
    return scene;
}
