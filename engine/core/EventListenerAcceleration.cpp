#include "engine/core/EventListenerAcceleration.h"

#include "engine/core/EventAcceleration.h"
#include "engine/core/RefPtr.h"

namespace engine {

const std::string EventListenerAcceleration::LISTENER_ID = "__engine_acceleration";

EventListenerAcceleration* EventListenerAcceleration::create(const Callback& callback) {
    auto listener = makeRef<EventListenerAcceleration>();
    listener->init(callback);
    return listener.autorelease();
}

bool EventListenerAcceleration::init(const Callback& callback) {
    onAccelerationEvent = callback;
    return EventListener::init(Type::ACCELERATION, LISTENER_ID, [this](Event* event) {
        if (onAccelerationEvent)
            onAccelerationEvent(&static_cast<EventAcceleration*>(event)->getAcceleration(), event);
    });
}

bool EventListenerAcceleration::checkAvailable() const {
    return true;
}

EventListenerAcceleration* EventListenerAcceleration::clone() const {
    return create(onAccelerationEvent);
}

} // namespace engine
