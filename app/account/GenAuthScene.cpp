#include "app/account/GenAuthScene.h"

#include "app/foundation/LangText.h"
#include "app/shell/GlobalConfiguration.h"
#include "engine/core/Scene.h"

using namespace engine;

Scene* GenAuthScene::createScene(int userId, const std::string& signInReply) {
    auto page = makeRef<GenAuthScene>();
    page->init(VisibleSize, getLangText(94));
    Scene* scene = Scene::create();
    scene->addChild(page);
    return scene;
}
