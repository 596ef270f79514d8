#include "app/shell/PageToCome.h"

#include "app/account/ChangeMode.h"
#include "app/net/AccountData.h"
#include "app/net/DeviceMode.h"
#include "app/shell/GlobalConfiguration.h"
#include "app/shell/GlobalMethod.h"
#include "app/shell/widgets/LayoutHelpers.h"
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
    const AccountData* account = AccountData::getInstance();
    if (account->getToken().empty())
        Director::getInstance()->replaceScene(ChangeMode::createScene());
    else if (account->getMode() == VIEWER_MODE)
        GlobalMethod::goHome();
    else // this phone is a camera or a hub: there is no home page to go to
        Director::getInstance()->replaceScene(createSceneWith(ChangeMode::create(VisibleSize)));
}
