#include "engine/core/EventListener.h"

namespace engine {

EventListener::EventListener() = default;

EventListener::~EventListener() = default;

bool EventListener::init(Type type, const std::string& listenerId, const std::function<void(Event*)>& onEvent) {
    m_onEvent = onEvent;
    m_type = type;
    m_listenerId = listenerId;
    m_registered = false;
    m_paused = true;
    m_enabled = true;
    return true;
}

bool EventListener::checkAvailable() const {
    return m_onEvent != nullptr;
}

} // namespace engine
