#include "app/account/OauthLogin.h"

#include "app/foundation/LangText.h"
#include "app/shell/GlobalConfiguration.h"
#include "engine/core/Scene.h"

using namespace engine;

Scene* OauthLogin::createScene(const std::string& path) {
    auto page = makeRef<OauthLogin>();
    page->init(VisibleSize, getLangText(94));
    Scene* scene = Scene::create();
    scene->addChild(page);
    return scene;
}
