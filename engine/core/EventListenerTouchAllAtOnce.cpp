#include "engine/core/EventListenerTouchAllAtOnce.h"

#include "engine/core/RefPtr.h"

namespace engine {

const std::string EventListenerTouchAllAtOnce::LISTENER_ID = "__engine_touch_all_at_once";

EventListenerTouchAllAtOnce* EventListenerTouchAllAtOnce::create() {
    auto listener = makeRef<EventListenerTouchAllAtOnce>();
    listener->init();
    return listener.autorelease();
}

bool EventListenerTouchAllAtOnce::init() {
    return EventListener::init(Type::TOUCH_ALL_AT_ONCE, LISTENER_ID, nullptr);
}

bool EventListenerTouchAllAtOnce::checkAvailable() const {
    return onTouchesBegan || onTouchesMoved || onTouchesEnded || onTouchesCancelled;
}

const EventListenerTouchAllAtOnce::TouchesCallback&
EventListenerTouchAllAtOnce::callbackFor(EventTouch::Phase phase) const {
    switch (phase) {
    case EventTouch::Phase::BEGAN:
        return onTouchesBegan;
    case EventTouch::Phase::MOVED:
        return onTouchesMoved;
    case EventTouch::Phase::ENDED:
        return onTouchesEnded;
    case EventTouch::Phase::CANCELLED:
        break;
    }
    return onTouchesCancelled;
}

EventListenerTouchAllAtOnce* EventListenerTouchAllAtOnce::clone() const {
    EventListenerTouchAllAtOnce* copy = create();
    copy->onTouchesBegan = onTouchesBegan;
    copy->onTouchesMoved = onTouchesMoved;
    copy->onTouchesEnded = onTouchesEnded;
    copy->onTouchesCancelled = onTouchesCancelled;
    return copy;
}

} // namespace engine
