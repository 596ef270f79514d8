#include "engine/core/actions/RepeatForever.h"

#include <cmath>

namespace engine {

RepeatForever* RepeatForever::create(ActionInterval* action) {
    return action ? RefPtr<RepeatForever>::adopt(new RepeatForever(action)).autorelease() : nullptr;
}

void RepeatForever::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    m_inner->startWithTarget(target);
}

void RepeatForever::step(float deltaTime) {
    m_inner->step(deltaTime);
    if (!m_inner->isDone())
        return;
    const float duration = m_inner->getDuration();
    float excess = m_inner->getElapsed() - duration;
    if (excess > duration)
        excess = std::fmod(excess, duration);
    m_inner->startWithTarget(m_target);
    m_inner->step(0); // its first step only arms it
    m_inner->step(excess);
}

} // namespace engine
