#pragma once

#include "engine/core/Geometry.h"
#include "engine/core/Vec3.h"
#include "engine/core/actions/ActionInterval.h"

namespace engine {

/// Moves a node by an offset. Moves that others make meanwhile are kept and add up.
class MoveBy : public ActionInterval {
public:
    static MoveBy* create(float duration, const Vec2& offset);
    static MoveBy* create(float duration, const Vec3& offset);

    MoveBy* clone() const override;
    MoveBy* reverse() const override;

    void startWithTarget(Node* target) override;
    void update(float progress) override;

protected:
    MoveBy(float duration, const Vec3& offset) : ActionInterval(duration), m_positionDelta(offset) {}

    Vec3 m_positionDelta;
    Vec3 m_startPosition;
    Vec3 m_previousPosition; // where the last update left the node
};

} // namespace engine
