#include "app/ui/BaseLayout.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/net/ConnectionValues.h"
#include "app/net/ServerChangeMgr.h"
#include "app/ui/Alarm.h"
#include "app/ui/BaseSceneControl.h"
#include "app/ui/PartFunc.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopEditBox.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/TopBar.h"
#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerKeyboard.h"
#include "engine/core/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr int BUSY_Z_ORDER = 2000; // over the screen's own lists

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

/// Whether an answer can still come.
class ConnectionWatch {
public:
    /// To be asked each frame.
    bool isOver(float seconds) {
        const ServerAddress server = getCurrentServer();
        if (ServerChangeMgr::getInstance()->isCurrentServer(server.host, server.port)) {
            m_wasConnected = true;
            return false;
        }
        m_wait += std::min(seconds, 1.0F); // a longer frame follows a halt, such as the machine's sleep
        // Before the sign-in, connecting is part of what the user waits for.
        const bool isSignedIn = AccountData::getInstance()->getMode() != 0;
        return m_wasConnected || m_wait > (isSignedIn ? 3.0F : 20.0F);
    }

private:
    bool m_wasConnected = false;
    float m_wait = 0; // seconds for the first connection
};

/// What a screen or its rows have opened, from the top.
Node* findPopup() {
    const Scene* scene = Director::getInstance()->getRunningScene();
    for (const char* name : {PopListView::NAME, PopListView::LIST_NAME, PopEditBox::NAME})
        if (Node* popup = scene ? scene->getChildByName(name) : nullptr)
            return popup;
    return nullptr;
}

} // namespace

bool BaseLayout::closeOverlay() {
    if (AlarmShown) {
        Alarm::hide();
        return true;
    }
    Node* popup = findPopup();
    if (!popup)
        return false;
    if (popup->getName() == PopListView::NAME)
        PopListView::close();
    else
        popup->removeFromParent();
    return true;
}

void BaseLayout::onExit() {
    stopWaiting();
    Layout::onExit();
}

LoadingLayer* BaseLayout::showBusy(int seconds, LoadingLayer::OnTimeout onTimeout) {
    endBusy();
    LoadingLayer* indicator = LoadingLayer::create(seconds, onTimeout);
    indicator->setContentSize(m_contentSize);
    indicator->setWayOut([this] { return m_topBar ? m_topBar->getLeftButton() : nullptr; });
    indicator->setEndCallback([this] { stopWaiting(); });
    addChild(indicator, BUSY_Z_ORDER);
    if (onTimeout == LoadingLayer::OnTimeout::TELL_USER)
        indicator->schedule(
            [this, watch = ConnectionWatch()](float seconds) mutable {
                if (watch.isOver(seconds))
                    giveUpServer();
            },
            "connection");
    return indicator;
}

void BaseLayout::giveUpServer() {
    stopWaiting();
    showText(TextId::SERVER_UNREACHABLE);
}

void BaseLayout::backView() {
    if (closeOverlay() || PopListView::closeOn(*this))
        return;
    stopWaiting();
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
    } else if (key == EventKeyboard::KeyCode::MENU && !AlarmShown && !findPopup()) {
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
    back->setClickCallback([this](Ref*) { backView(); });
    m_topBar->setLeftButton(back);
    addChild(m_topBar);
}

void BaseLayout::addMenuButton() {
    auto* menu = ui::Button::create("toolBar_menu.png");
    menu->setClickCallback([](Ref*) { toggleMenu(); });
    m_topBar->setLeftButton(menu);
}
