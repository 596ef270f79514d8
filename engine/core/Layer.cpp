#include "engine/core/Layer.h"

#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerAcceleration.h"
#include "engine/core/EventListenerKeyboard.h"
#include "engine/core/EventListenerTouchAllAtOnce.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/platform/Device.h"

namespace engine {

Layer::Layer() {
    Node::setIgnoreAnchorPointForPosition(true);
    Node::setAnchorPoint(Vec2(0.5f, 0.5f));
}

Layer::~Layer() = default;

bool Layer::init() {
    setContentSize(m_director->getWinSize());
    return true;
}

std::string Layer::getDescription() const {
    return "<Layer | Tag = " + std::to_string(m_tag) + ">";
}

void Layer::setTouchEnabled(bool enabled) {
    if (enabled == m_touchEnabled)
        return;
    m_touchEnabled = enabled;
    m_eventDispatcher->removeEventListener(m_touchListener);
    m_touchListener = enabled ? makeTouchListener() : nullptr;
    if (enabled)
        m_eventDispatcher->addListenerWithNodePriority(m_touchListener, this);
}

RefPtr<EventListener> Layer::makeTouchListener() {
    if (m_touchMode == Touch::DispatchMode::ONE_BY_ONE) {
        auto* listener = EventListenerTouchOneByOne::create();
        listener->setConsumesTouches(m_consumesTouches);
        listener->onTouchBegan = [this](Touch* touch, Event* event) { return onTouchBegan(touch, event); };
        listener->onTouchMoved = [this](Touch* touch, Event* event) { onTouchMoved(touch, event); };
        listener->onTouchEnded = [this](Touch* touch, Event* event) { onTouchEnded(touch, event); };
        listener->onTouchCancelled = [this](Touch* touch, Event* event) { onTouchCancelled(touch, event); };
        return listener;
    }
    using Touches = std::vector<Touch*>;
    auto* listener = EventListenerTouchAllAtOnce::create();
    listener->onTouchesBegan = [this](const Touches& touches, Event* event) { onTouchesBegan(touches, event); };
    listener->onTouchesMoved = [this](const Touches& touches, Event* event) { onTouchesMoved(touches, event); };
    listener->onTouchesEnded = [this](const Touches& touches, Event* event) { onTouchesEnded(touches, event); };
    listener->onTouchesCancelled = [this](const Touches& touches, Event* event) { onTouchesCancelled(touches, event); };
    return listener;
}

void Layer::restartTouches() {
    if (m_touchEnabled) {
        setTouchEnabled(false);
        setTouchEnabled(true);
    }
}

void Layer::setTouchMode(Touch::DispatchMode mode) {
    if (mode != m_touchMode) {
        m_touchMode = mode;
        restartTouches();
    }
}

void Layer::setConsumesTouches(bool consumesTouches) {
    if (consumesTouches != m_consumesTouches) {
        m_consumesTouches = consumesTouches;
        restartTouches();
    }
}

void Layer::setAccelerometerEnabled(bool enabled) {
    if (enabled == m_accelerometerEnabled)
        return;
    m_accelerometerEnabled = enabled;
    Device::setAccelerometerEnabled(enabled);
    m_eventDispatcher->removeEventListener(m_accelerationListener);
    m_accelerationListener = nullptr;
    if (enabled) {
        m_accelerationListener = EventListenerAcceleration::create(
            [this](Acceleration* acceleration, Event* event) { onAcceleration(acceleration, event); });
        m_eventDispatcher->addListenerWithNodePriority(m_accelerationListener, this);
    }
}

void Layer::setAccelerometerInterval(double interval) {
    if (m_accelerometerEnabled && m_running)
        Device::setAccelerometerInterval(static_cast<float>(interval));
}

void Layer::setKeyboardEnabled(bool enabled) {
    if (enabled == m_keyboardEnabled)
        return;
    m_keyboardEnabled = enabled;
    m_eventDispatcher->removeEventListener(m_keyboardListener);
    m_keyboardListener = nullptr;
    if (enabled) {
        m_keyboardListener = EventListenerKeyboard::create();
        m_keyboardListener->onKeyPressed = [this](EventKeyboard::KeyCode keyCode, Event* event) {
            onKeyPressed(keyCode, event);
        };
        m_keyboardListener->onKeyReleased = [this](EventKeyboard::KeyCode keyCode, Event* event) {
            onKeyReleased(keyCode, event);
        };
        m_eventDispatcher->addListenerWithNodePriority(m_keyboardListener, this);
    }
}

} // namespace engine
