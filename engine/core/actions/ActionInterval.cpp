#include "engine/core/actions/ActionInterval.h"

#include "engine/core/Geometry.h"

#include <algorithm>

namespace engine {

ActionInterval::ActionInterval(float duration) : FiniteTimeAction(duration == 0 ? FLOAT_EPSILON : duration) {}

void ActionInterval::startWithTarget(Node* target) {
    FiniteTimeAction::startWithTarget(target);
    m_elapsed = 0;
    m_firstTick = true;
}

void ActionInterval::step(float deltaTime) {
    if (m_firstTick) {
        m_firstTick = false;
        m_elapsed = 0;
    } else {
        m_elapsed += deltaTime;
    }
    const float progress = m_elapsed / std::max(m_duration, FLOAT_EPSILON);
    if (progress < 1)
        update(std::max(progress, 0.0f));
    else
        update(1); // not-a-number ends the action too
}

} // namespace engine
