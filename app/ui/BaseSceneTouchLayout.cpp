#include "app/ui/BaseSceneTouchLayout.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/BaseSceneControl.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerTouchOneByOne.h"

using namespace engine;

BaseSceneTouchLayout* BaseSceneTouchLayout::create(BaseSceneControl* control) {
    auto layout = makeRef<BaseSceneTouchLayout>();
    if (!layout->init())
        return nullptr;
    layout->m_control = control;
    layout->setContentSize(VisibleSize);
    return layout.autorelease();
}

void BaseSceneTouchLayout::onEnter() {
    Layout::onEnter();
    registerEvent();
}

void BaseSceneTouchLayout::onExit() {
    Layout::onExit();
    getEventDispatcher()->removeListenersForNode(this);
}

void BaseSceneTouchLayout::registerEvent() {
    auto* listener = EventListenerTouchOneByOne::create();
    listener->setConsumesTouches(true);
    listener->onTouchBegan = [this](Touch* touch, Event* event) { return m_control->onTouchBegan(touch, event); };
    listener->onTouchMoved = [this](Touch* touch, Event* event) { m_control->onTouchMoved(touch, event); };
    listener->onTouchEnded = [this](Touch* touch, Event* event) { m_control->onTouchEnded(touch, event); };
    listener->onTouchCancelled = listener->onTouchEnded;
    getEventDispatcher()->addListenerWithNodePriority(listener, this);
}
