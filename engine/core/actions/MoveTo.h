#pragma once

#include "engine/core/actions/MoveBy.h"

namespace engine {

/// Moves a node to a position in its parent.
class MoveTo : public MoveBy {
public:
    static MoveTo* create(float duration, const Vec2& position);
    static MoveTo* create(float duration, const Vec3& position);

    MoveTo* clone() const override;
    /// None: where the node comes from is known only once it moves.
    MoveTo* reverse() const override { return nullptr; }

    void startWithTarget(Node* target) override;

private:
    MoveTo(float duration, const Vec3& position) : MoveBy(duration, Vec3()), m_endPosition(position) {}

    Vec3 m_endPosition;
};

} // namespace engine
