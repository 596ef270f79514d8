#include "engine/core/EventListenerCustom.h"

#include "engine/core/EventCustom.h"
#include "engine/core/RefPtr.h"

namespace engine {

EventListenerCustom* EventListenerCustom::create(const std::string& eventName, const Callback& callback) {
    auto listener = makeRef<EventListenerCustom>();
    listener->init(eventName, callback);
    return listener.autorelease();
}

bool EventListenerCustom::init(const std::string& eventName, const Callback& callback) {
    m_onCustomEvent = callback;
    return EventListener::init(Type::CUSTOM, eventName,
                               [this](Event* event) { m_onCustomEvent(static_cast<EventCustom*>(event)); });
}

bool EventListenerCustom::checkAvailable() const {
    return EventListener::checkAvailable() && m_onCustomEvent;
}

EventListenerCustom* EventListenerCustom::clone() const {
    return create(getListenerId(), m_onCustomEvent);
}

} // namespace engine
