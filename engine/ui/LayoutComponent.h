#pragma once

#include "engine/core/Component.h"
#include "engine/core/Geometry.h"

namespace engine::ui {

/// Keeps the size of its node at fractions of the size of the node's parent. Main thread only.
class LayoutComponent : public Component {
public:
    static constexpr const char* NAME = "__ui_layout";

    static LayoutComponent* create();

    LayoutComponent();

    /// Whether the size follows the parent's in later refreshes.
    void setUsingPercentSize(bool enabled);
    /// Fractions; they apply at once where there is a parent.
    void setPercentSize(const Vec2& fractions);
    void setPercentWidth(float fraction);
    void setPercentHeight(float fraction);

    /// Applies the fractions anew, then those of the nodes below.
    void reapply();

private:
    bool m_usesPercentWidth = false;
    bool m_usesPercentHeight = false;
    float m_percentWidth = 0;
    float m_percentHeight = 0;
};

} // namespace engine::ui
