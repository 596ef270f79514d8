#pragma once

#include "engine/ui/LayoutParameter.h"

namespace engine::ui {

/// For widgets that a vertical or horizontal layout puts one after the other.
class LinearLayoutParameter : public LayoutParameter {
public:
    /// Where the widget stands across the direction of the layout. What doesn't apply there means the left or the top.
    enum class Gravity {
        NONE = 0,
        LEFT = 1,
        TOP = 2,
        RIGHT = 3,
        BOTTOM = 4,
        CENTER_VERTICAL = 5,
        CENTER_HORIZONTAL = 6,
    };

    static LinearLayoutParameter* create();

    LinearLayoutParameter() : LayoutParameter(Kind::LINEAR) {}

    void setGravity(Gravity gravity) { m_gravity = gravity; }
    Gravity getGravity() const { return m_gravity; }

protected:
    LayoutParameter* createEmptyClone() const override { return create(); }
    void copyFrom(const LayoutParameter* model) override;

private:
    Gravity m_gravity = Gravity::NONE;
};

} // namespace engine::ui
