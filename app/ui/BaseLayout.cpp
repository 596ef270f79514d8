#include "app/ui/BaseLayout.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/Alarm.h"
#include "app/ui/BaseSceneControl.h"
#include "app/ui/PartFunc.h"
#include "app/ui/widgets/LoadingLayer.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/TopBar.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerKeyboard.h"
#include "engine/core/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"

using namespace engine;

namespace {

/// That of the main pane, or the scene's own when it has no panes.
BaseLayout* getFrontScreen() {
    const Scene* scene = Director::getInstance()->getRunningScene();
    if (!scene)
        return nullptr;
    for (Node* child : scene->getChildren()) {
        if (const auto* control = dynamic_cast<BaseSceneControl*>(child))
            return control->getMainPart()->getScreen();
        if (auto* screen = dynamic_cast<BaseLayout*>(child))
            return screen;
    }
    return nullptr;
}

bool isScreenCovered() {
    const Scene* scene = Director::getInstance()->getRunningScene();
    return AlarmShown ||
           (scene && (scene->getChildByName(LoadingLayer::NAME) || scene->getChildByName(PopListView::NAME) ||
                      scene->getChildByName(UIEditCellButton::OPTION_LIST_NAME)));
}

} // namespace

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
    if (Node* options = scene->getChildByName(UIEditCellButton::OPTION_LIST_NAME)) {
        options->removeFromParentAndCleanup(true);
        return true;
    }
    return false;
}

void BaseLayout::backView() {
    if (!closeOverlay() && !PopListView::closeOn(*this))
        onBack();
}

void BaseLayout::onKeyReleased(EventKeyboard::KeyCode key) {
    if (key == EventKeyboard::KeyCode::BACK) {
        backView();
    } else if (key == EventKeyboard::KeyCode::ENTER) {
        if (AlarmShown) // it hides whatever else there is to answer
            Alarm::hide();
        else if (!PopListView::accept())
            PopListView::acceptOn(*this);
    } else if (key == EventKeyboard::KeyCode::MENU && !isScreenCovered()) {
        onMenuKey();
    }
}

void BaseLayout::listenToKeys() {
    auto* listener = EventListenerKeyboard::create();
    listener->onKeyReleased = [](EventKeyboard::KeyCode key, Event*) {
        if (const RefPtr<BaseLayout> screen = getFrontScreen())
            screen->onKeyReleased(key);
    };
    Director::getInstance()->getEventDispatcher()->addListenerWithFixedPriority(listener, 1);
}

void BaseLayout::addBackground() {
    auto* background = ui::ImageView::create(BACKGROUND_IMAGE);
    background->setPosition(Vec2(m_contentSize.width / 2, m_contentSize.height / 2));
    addChild(background, -1);
}

void BaseLayout::addTopBar(const std::string& title) {
    m_topBar = TopBar::create(title);
    m_topBar->setPosition(Vec2(0, m_contentSize.height - TOP_BAR_HEIGHT - StatusBarHeight));
    auto* back = ui::Button::create("pub_back.png");
    back->setClickCallback([this](Ref*) { onBack(); });
    m_topBar->setLeftButton(back);
    addChild(m_topBar);
}

void BaseLayout::addMenuButton() {
    auto* menu = ui::Button::create("toolBar_menu.png");
    menu->setClickCallback([](Ref*) { toggleMenu(); });
    m_topBar->setLeftButton(menu);
}
