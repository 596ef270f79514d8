#include "engine/core/actions/Blink.h"

#include "engine/core/Node.h"
#include "engine/core/RefPtr.h"

#include <algorithm>
#include <cmath>

namespace engine {

Blink::Blink(float duration, int blinks) : ActionInterval(duration), m_times(std::max(blinks, 0)) {}

Blink* Blink::create(float duration, int blinks) {
    return RefPtr<Blink>::adopt(new Blink(duration, blinks)).autorelease();
}

void Blink::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    if (target)
        m_originalVisibility = target->isVisible();
}

void Blink::stop() {
    if (m_target)
        m_target->setVisible(m_originalVisibility);
    ActionInterval::stop();
}

void Blink::update(float progress) {
    if (!m_target || isDone())
        return;
    if (m_times == 0) {
        m_target->setVisible(false);
        return;
    }
    const float slice = 1.0f / static_cast<float>(m_times);
    m_target->setVisible(std::fmod(progress, slice) > slice / 2);
}

} // namespace engine
