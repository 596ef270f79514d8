#pragma once

#include "engine/core/Vec3.h"
#include "engine/core/actions/ActionInterval.h"

namespace engine {

/// Turns a node by an angle in degrees. The node's rotation grows on beyond 360.
class RotateBy : public ActionInterval {
public:
    static RotateBy* create(float duration, float angle);
    static RotateBy* create(float duration, float angleX, float angleY);
    /// Turns about the three axes of space.
    static RotateBy* create(float duration, const Vec3& angles);

    RotateBy* clone() const override;
    RotateBy* reverse() const override;

    void startWithTarget(Node* target) override;
    void update(float progress) override;

private:
    enum class Mode { PLANE, SPACE };

    RotateBy(float duration, Mode mode, const Vec3& angles)
        : ActionInterval(duration),
          m_mode(mode),
          m_deltaAngle(angles) {}
    static RotateBy* create(float duration, Mode mode, const Vec3& angles);

    Mode m_mode;
    Vec3 m_deltaAngle;
    Vec3 m_startAngle;
};

} // namespace engine
