#include "engine/core/actions/RotateBy.h"

#include "engine/core/Node.h"
#include "engine/core/RefPtr.h"

namespace engine {

RotateBy* RotateBy::create(float duration, float angle) {
    return create(duration, angle, angle);
}

RotateBy* RotateBy::create(float duration, float angleX, float angleY) {
    return create(duration, Mode::PLANE, {angleX, angleY, 0});
}

RotateBy* RotateBy::create(float duration, const Vec3& angles) {
    return create(duration, Mode::SPACE, angles);
}

RotateBy* RotateBy::create(float duration, Mode mode, const Vec3& angles) {
    return RefPtr<RotateBy>::adopt(new RotateBy(duration, mode, angles)).autorelease();
}

RotateBy* RotateBy::clone() const {
    return create(m_duration, m_mode, m_deltaAngle);
}

RotateBy* RotateBy::reverse() const {
    return create(m_duration, m_mode, -m_deltaAngle);
}

void RotateBy::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    if (!target)
        return;
    if (m_mode == Mode::SPACE)
        m_startAngle = target->getRotation3D();
    else
        m_startAngle = {target->getRotationSkewX(), target->getRotationSkewY(), 0};
}

void RotateBy::update(float progress) {
    if (!m_target)
        return;
    const Vec3 angle = m_startAngle + m_deltaAngle * progress;
    if (m_mode == Mode::SPACE) {
        m_target->setRotation3D(angle);
    } else if (m_startAngle.x == m_startAngle.y && m_deltaAngle.x == m_deltaAngle.y) {
        m_target->setRotation(angle.x);
    } else {
        m_target->setRotationSkewX(angle.x);
        m_target->setRotationSkewY(angle.y);
    }
}

} // namespace engine
