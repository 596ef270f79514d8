#include "app/shell/PageToCome.h"

#include "app/account/ChangeMode.h"
#include "app/net/AccountData.h"
#include "app/shell/GlobalConfiguration.h"
#include "app/shell/GlobalMethod.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/ui/ImageView.h"

using namespace engine;

bool PageToCome::init(const Size& size, const std::string& title) {
    if (!BaseLayout::init())
        return false;
    setContentSize(size);
    auto* background = ui::ImageView::create(BackgroundImage);
    background->setPosition(Vec2(size.width / 2, size.height / 2));
    addChild(background, -1);
    addTopBar(title);
    return true;
}

void PageToCome::onBack(Ref* sender) {
    if (AccountData::getInstance()->getToken().empty())
        Director::getInstance()->replaceScene(ChangeMode::createScene());
    else
        GlobalMethod::goHome();
}
