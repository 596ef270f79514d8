#include "app/net/EventCustonListenerManager.h"

#include "engine/core/Director.h"
#include "engine/core/Scheduler.h"
#include "engine/platform/Host.h"

#include <algorithm>

namespace ovq {

EventCustonListenerManager* EventCustonListenerManager::getInstance() {
    static auto* const instance = new EventCustonListenerManager;
    return instance;
}

EventCustonListenerManager::EventCustonListenerManager() {
    engine::Director::getInstance()->getScheduler()->schedule([this](float dt) { updateData(dt); }, this, 0.1F, false,
                                                              "EventCustonListenerManager::updateData");
}

bool EventCustonListenerManager::isRegistered(const EventCustomDelegate* delegate) const {
    return std::find(m_listeners.begin(), m_listeners.end(), delegate) != m_listeners.end();
}

void EventCustonListenerManager::addListener(EventCustomDelegate* delegate) {
    if (!isRegistered(delegate))
        m_listeners.push_back(delegate);
}

void EventCustonListenerManager::removeListener(EventCustomDelegate* delegate) {
    std::erase(m_listeners, delegate);
}

void EventCustonListenerManager::postServerFrame(FrameEncryption encType, int sequence, int srcAddrId, int dstAddrId,
                                                 FrameCommand command, FrameType type, std::string body) {
    EventCustonServerFrame frame(encType, sequence, srcAddrId, dstAddrId, command, type, std::move(body));
    {
        const std::lock_guard lock(m_queueMutex);
        m_queue.push_back(std::move(frame));
    }
    engine::Host::wake();
}

void EventCustonListenerManager::updateData(float /*dt*/) {
    std::vector<EventCustonServerFrame> frames;
    {
        const std::lock_guard lock(m_queueMutex);
        frames.swap(m_queue);
    }
    for (EventCustonServerFrame& frame : frames)
        dispatchFrame(frame);
}

void EventCustonListenerManager::dispatchFrame(EventCustonServerFrame& frame) {
    const std::vector<EventCustomDelegate*> listeners = m_listeners;
    for (EventCustomDelegate* listener : listeners) {
        // An earlier one may have removed it.
        if (isRegistered(listener))
            listener->onServerFrameEvent(&frame);
    }
}

} // namespace ovq
