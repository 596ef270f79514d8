#pragma once

#include "engine/core/Vec3.h"
#include "engine/core/actions/ActionInterval.h"

namespace engine {

class ScaleTo : public ActionInterval {
public:
    static ScaleTo* create(float duration, float scale);
    /// The scale along z becomes 1.
    static ScaleTo* create(float duration, float scaleX, float scaleY);

    ScaleTo* clone() const override;
    /// None: the scale to go back to is known only once the action runs.
    ScaleTo* reverse() const override { return nullptr; }

    void startWithTarget(Node* target) override;
    void update(float progress) override;

private:
    ScaleTo(float duration, const Vec3& endScale) : ActionInterval(duration), m_endScale(endScale) {}
    static ScaleTo* create(float duration, const Vec3& endScale);

    Vec3 m_startScale;
    Vec3 m_endScale;
    Vec3 m_delta;
};

} // namespace engine
