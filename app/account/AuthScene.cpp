#include "app/account/AuthScene.h"

#include "app/foundation/LangText.h"
#include "app/shell/GlobalConfiguration.h"
#include "engine/core/Scene.h"

using namespace engine;

Scene* AuthScene::create(int userId, const std::string& role, const std::string& userAuthKey,
                         const std::string& signInReply) {
    auto page = makeRef<AuthScene>();
    page->init(VisibleSize, getLangText(94));
    Scene* scene = Scene::create();
    scene->addChild(page);
    return scene;
}
