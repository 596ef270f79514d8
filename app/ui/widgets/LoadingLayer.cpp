#include "app/ui/widgets/LoadingLayer.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/core/Scene.h"
#include "engine/core/actions/RepeatForever.h"
#include "engine/core/actions/RotateBy.h"
#include "engine/ui/ImageView.h"

using namespace engine;

namespace {
constexpr int Z_ORDER = 50; // under the message boxes
} // namespace

LoadingLayer* LoadingLayer::show(int seconds, OnTimeout onTimeout) {
    Scene* scene = Director::getInstance()->getRunningScene();
    LoadingLayer* layer = scene ? create() : nullptr;
    if (!layer)
        return nullptr;
    layer->m_onTimeout = onTimeout;
    layer->m_timeout = static_cast<float>(seconds);
    scene->addChild(layer, Z_ORDER);
    return layer;
}

void LoadingLayer::remove() {
    if (Scene* scene = Director::getInstance()->getRunningScene())
        scene->removeChildByName(NAME);
}

LoadingLayer* LoadingLayer::create() {
    auto layer = makeRef<LoadingLayer>();
    return layer->init() ? layer.autorelease() : nullptr;
}

bool LoadingLayer::init() {
    if (!Layout::init())
        return false;
    setContentSize(VisibleSize);
    setName(NAME);
    return true;
}

void LoadingLayer::onEnter() {
    Layout::onEnter();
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
    listener->onTouchBegan = [this](Touch*, Event*) { return m_modal; };
    getEventDispatcher()->addListenerWithNodePriority(listener, this);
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
    removeFromParent(); // may end this object
    if (tellsUser)
        showText(TextId::PLEASE_TRY_AGAIN);
}
