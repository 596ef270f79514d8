#include "engine/core/actions/FadeTo.h"

#include "engine/core/Node.h"
#include "engine/core/RefPtr.h"

namespace engine {

FadeTo* FadeTo::create(float duration, std::uint8_t opacity) {
    return RefPtr<FadeTo>::adopt(new FadeTo(duration, opacity)).autorelease();
}

FadeTo* FadeTo::clone() const {
    return create(m_duration, m_toOpacity);
}

void FadeTo::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    if (target)
        m_fromOpacity = target->getOpacity();
}

void FadeTo::update(float progress) {
    if (m_target)
        m_target->setOpacity(static_cast<std::uint8_t>(m_fromOpacity + (m_toOpacity - m_fromOpacity) * progress));
}

} // namespace engine
