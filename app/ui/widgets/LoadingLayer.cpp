#include "app/ui/widgets/LoadingLayer.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/core/Touch.h"
#include "engine/core/actions/RepeatForever.h"
#include "engine/core/actions/RotateBy.h"
#include "engine/platform/SurfaceView.h"
#include "engine/renderer/Camera.h"
#include "engine/ui/ImageView.h"

using namespace engine;

LoadingLayer* LoadingLayer::create(int seconds, OnTimeout onTimeout) {
    auto layer = makeRef<LoadingLayer>();
    return layer->init(seconds, onTimeout) ? layer.autorelease() : nullptr;
}

bool LoadingLayer::init(int seconds, OnTimeout onTimeout) {
    if (!Layout::init())
        return false;
    m_timeout = static_cast<float>(seconds);
    m_onTimeout = onTimeout;
    setContentSize(VisibleSize);
    setName(NAME);
    return true;
}

void LoadingLayer::onEnter() {
    Layout::onEnter();
    if (m_modal)
        SurfaceView::endTextEditingIfAny();
    scheduleUpdate();
    registerEvent();
    loadLayout();
}

void LoadingLayer::onExit() {
    Layout::onExit();
    unscheduleUpdate();
    getEventDispatcher()->removeListenersForNode(this);
    removeAllChildren(); // the next time on the stage brings its own spinner
}

void LoadingLayer::registerEvent() {
    EventListenerTouchOneByOne* listener = EventListenerTouchOneByOne::create();
    listener->setConsumesTouches(true);
    listener->onTouchBegan = [this](Touch* touch, Event*) { return takesTouch(touch->getLocation()); };
    getEventDispatcher()->addListenerWithNodePriority(listener, this);
}

bool LoadingLayer::takesTouch(const Vec2& point) const {
    const ui::Widget* wayOut = m_wayOut ? m_wayOut() : nullptr;
    const bool isOnWayOut = wayOut && wayOut->isVisible() && wayOut->hitTest(point, Camera::visitingCamera, nullptr);
    return m_modal && !isOnWayOut;
}

void LoadingLayer::loadLayout() {
    ui::ImageView* spinner = ui::ImageView::create("Tools/loading.png");
    spinner->setPosition(Vec2(m_contentSize.width / 2, m_contentSize.height / 2));
    addChild(spinner);
    spinner->runAction(RepeatForever::create(RotateBy::create(1, 360)));
}

void LoadingLayer::update(float seconds) {
    m_elapsed += seconds;
    if (m_elapsed <= m_timeout || m_onTimeout == OnTimeout::STAY)
        return;
    const bool tellsUser = m_onTimeout == OnTimeout::TELL_USER;
    if (m_onEnd)
        m_onEnd();
    else
        removeFromParent();
    if (tellsUser)
        showText(TextId::PLEASE_TRY_AGAIN);
}
