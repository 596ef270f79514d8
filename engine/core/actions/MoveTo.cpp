#include "engine/core/actions/MoveTo.h"

#include "engine/core/RefPtr.h"

namespace engine {

MoveTo* MoveTo::create(float duration, const Vec2& position) {
    return create(duration, Vec3(position.x, position.y, 0));
}

MoveTo* MoveTo::create(float duration, const Vec3& position) {
    return RefPtr<MoveTo>::adopt(new MoveTo(duration, position)).autorelease();
}

MoveTo* MoveTo::clone() const {
    return create(m_duration, m_endPosition);
}

void MoveTo::startWithTarget(Node* target) {
    MoveBy::startWithTarget(target);
    m_positionDelta = m_endPosition - m_startPosition;
}

} // namespace engine
