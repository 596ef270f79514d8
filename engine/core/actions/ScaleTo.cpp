#include "engine/core/actions/ScaleTo.h"

#include "engine/core/Node.h"
#include "engine/core/RefPtr.h"

namespace engine {

ScaleTo* ScaleTo::create(float duration, float scale) {
    return create(duration, Vec3(scale, scale, scale));
}

ScaleTo* ScaleTo::create(float duration, float scaleX, float scaleY) {
    return create(duration, Vec3(scaleX, scaleY, 1));
}

ScaleTo* ScaleTo::create(float duration, const Vec3& endScale) {
    return RefPtr<ScaleTo>::adopt(new ScaleTo(duration, endScale)).autorelease();
}

ScaleTo* ScaleTo::clone() const {
    return create(m_duration, m_endScale);
}

void ScaleTo::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    m_startScale = {target->getScaleX(), target->getScaleY(), target->getScaleZ()};
    m_delta = m_endScale - m_startScale;
}

void ScaleTo::update(float progress) {
    if (!m_target)
        return;
    const Vec3 scale = m_startScale + m_delta * progress;
    m_target->setScaleX(scale.x);
    m_target->setScaleY(scale.y);
    m_target->setScaleZ(scale.z);
}

} // namespace engine
