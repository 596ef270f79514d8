#include "engine/core/EventListenerKeyboard.h"

#include "engine/core/RefPtr.h"

namespace engine {

const std::string EventListenerKeyboard::LISTENER_ID = "__engine_keyboard";

EventListenerKeyboard* EventListenerKeyboard::create() {
    auto listener = makeRef<EventListenerKeyboard>();
    listener->init();
    return listener.autorelease();
}

bool EventListenerKeyboard::init() {
    return EventListener::init(Type::KEYBOARD, LISTENER_ID, [this](Event* event) {
        const auto* keyboardEvent = static_cast<EventKeyboard*>(event);
        const auto& callback = keyboardEvent->isPressed() ? onKeyPressed : onKeyReleased;
        if (callback)
            callback(keyboardEvent->getKeyCode(), event);
    });
}

bool EventListenerKeyboard::checkAvailable() const {
    return onKeyPressed || onKeyReleased;
}

EventListenerKeyboard* EventListenerKeyboard::clone() const {
    EventListenerKeyboard* copy = create();
    copy->onKeyPressed = onKeyPressed;
    copy->onKeyReleased = onKeyReleased;
    return copy;
}

} // namespace engine
