#include "app/account/AutoLogin.h"

#include "app/foundation/LangText.h"
#include "app/shell/GlobalConfiguration.h"
#include "engine/core/Scene.h"

using namespace engine;

Scene* AutoLogin::createScene(int mode, int userId, const std::string& token) {
    auto page = makeRef<AutoLogin>();
    page->init(VisibleSize, getLangText(566));
    Scene* scene = Scene::create();
    scene->addChild(page);
    return scene;
}
