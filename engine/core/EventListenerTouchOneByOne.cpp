#include "engine/core/EventListenerTouchOneByOne.h"

#include "engine/core/RefPtr.h"
#include "engine/core/Touch.h"

#include <algorithm>

namespace engine {

const std::string EventListenerTouchOneByOne::LISTENER_ID = "__engine_touch_one_by_one";

EventListenerTouchOneByOne* EventListenerTouchOneByOne::create() {
    auto listener = makeRef<EventListenerTouchOneByOne>();
    listener->init();
    return listener.autorelease();
}

bool EventListenerTouchOneByOne::init() {
    return EventListener::init(Type::TOUCH_ONE_BY_ONE, LISTENER_ID, nullptr);
}

bool EventListenerTouchOneByOne::checkAvailable() const {
    return onTouchBegan != nullptr;
}

EventListenerTouchOneByOne* EventListenerTouchOneByOne::clone() const {
    EventListenerTouchOneByOne* copy = create();
    copy->onTouchBegan = onTouchBegan;
    copy->onTouchMoved = onTouchMoved;
    copy->onTouchEnded = onTouchEnded;
    copy->onTouchCancelled = onTouchCancelled;
    copy->m_claimedTouches = m_claimedTouches;
    copy->m_consumesTouches = m_consumesTouches;
    return copy;
}

bool EventListenerTouchOneByOne::hasClaimed(const Touch* touch) const {
    return std::find(m_claimedTouches.begin(), m_claimedTouches.end(), touch->getId()) != m_claimedTouches.end();
}

void EventListenerTouchOneByOne::claim(const Touch* touch) {
    // Several cameras may offer the same touch.
    if (!hasClaimed(touch))
        m_claimedTouches.push_back(touch->getId());
}

void EventListenerTouchOneByOne::forget(const Touch* touch) {
    std::erase(m_claimedTouches, touch->getId());
}

} // namespace engine
