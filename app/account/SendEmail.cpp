#include "app/account/SendEmail.h"

#include "app/foundation/LangText.h"
#include "app/shell/GlobalConfiguration.h"
#include "engine/core/Scene.h"

using namespace engine;

Scene* SendEmail::createScene() {
    auto page = makeRef<SendEmail>();
    page->init(VisibleSize, getLangText(97));
    Scene* scene = Scene::create();
    scene->addChild(page);
    return scene;
}
