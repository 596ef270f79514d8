#include "app/shell/BaseLayout.h"

#include "app/events/Alarm.h"
#include "app/shell/GlobalConfiguration.h"
#include "app/shell/MenuLayer.h"
#include "app/shell/widgets/LoadingLayer.h"
#include "app/shell/widgets/PopListView.h"
#include "app/shell/widgets/TopBar.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"

using namespace engine;

bool BaseLayout::closeOverlay() {
    Scene* scene = Director::getInstance()->getRunningScene();
    if (!scene)
        return false;
    if (AlarmShown) {
        Alarm::hide();
        return true;
    }
    if (scene->getChildByName(LoadingLayer::NAME))
        return true; // a reply is awaited: nothing may close
    if (scene->getChildByName(PopListView::NAME)) {
        PopListView::close();
        return true;
    }
    if (Node* options = scene->getChildByName("UIEditCellButton::showCallback")) {
        options->removeFromParentAndCleanup(true);
        return true;
    }
    return false;
}

void BaseLayout::backView() {
    if (!closeOverlay())
        onBack(nullptr);
}

void BaseLayout::onKeyReleased(int keyCode) {
    if (keyCode == KEY_BACK)
        backView();
    else if (keyCode == KEY_MENU)
        onMenuKey();
}

void BaseLayout::addBackground() {
    auto* background = ui::ImageView::create(BackgroundImage);
    background->setPosition(Vec2(m_contentSize.width / 2, m_contentSize.height / 2));
    addChild(background, -1);
}

void BaseLayout::addTopBar(const std::string& title) {
    m_topBar = TopBar::create(title);
    m_topBar->setPosition(Vec2(0, m_contentSize.height - TopBarHeight - StatusBarHeight));
    auto* back = ui::Button::create("pub_back.png");
    back->setClickCallback([this](Ref* sender) { onBack(sender); });
    m_topBar->setLeftButton(back, Vec2());
    addChild(m_topBar);
}

void BaseLayout::addMenuButton() {
    auto* menu = ui::Button::create("toolBar_menu.png");
    menu->setClickCallback([](Ref*) { MenuLayer::toggle(); });
    m_topBar->setLeftButton(menu, Vec2());
}
