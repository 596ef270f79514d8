#include "app/shell/PageToCome.h"

#include "app/account/ChangeMode.h"
#include "app/net/AccountData.h"
#include "app/shell/GlobalConfiguration.h"
#include "app/shell/GlobalMethod.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"

using namespace engine;

bool PageToCome::init(const Size& size, const std::string& title) {
    if (!BaseLayout::init())
        return false;
    setContentSize(size);
    addBackground();
    addTopBar(title);
    return true;
}

void PageToCome::onBack(Ref* sender) {
    if (AccountData::getInstance()->getToken().empty())
        Director::getInstance()->replaceScene(ChangeMode::createScene());
    else
        GlobalMethod::goHome();
}
