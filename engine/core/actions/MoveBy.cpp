#include "engine/core/actions/MoveBy.h"

#include "engine/core/Node.h"
#include "engine/core/RefPtr.h"

namespace engine {

MoveBy* MoveBy::create(float duration, const Vec2& offset) {
    return create(duration, Vec3(offset.x, offset.y, 0));
}

MoveBy* MoveBy::create(float duration, const Vec3& offset) {
    return RefPtr<MoveBy>::adopt(new MoveBy(duration, offset)).autorelease();
}

MoveBy* MoveBy::clone() const {
    return create(m_duration, m_positionDelta);
}

MoveBy* MoveBy::reverse() const {
    return create(m_duration, -m_positionDelta);
}

void MoveBy::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    if (target)
        m_startPosition = m_previousPosition = target->getPosition3D();
}

void MoveBy::update(float progress) {
    if (!m_target)
        return;
    m_startPosition += m_target->getPosition3D() - m_previousPosition;
    m_previousPosition = m_startPosition + m_positionDelta * progress;
    m_target->setPosition3D(m_previousPosition);
}

} // namespace engine
