#pragma once

#include "engine/core/Ref.h"

namespace engine::ui {

/// Space to keep around a widget, in points.
struct Margin {
    Margin() = default;
    Margin(float leftMargin, float topMargin, float rightMargin, float bottomMargin)
        : left(leftMargin),
          top(topMargin),
          right(rightMargin),
          bottom(bottomMargin) {}

    float left = 0;
    float top = 0;
    float right = 0;
    float bottom = 0;
};

/// What a widget wants of the layout that places it. See `Widget::setLayoutParameter`.
class LayoutParameter : public Ref {
public:
    enum class Kind { NONE = 0, LINEAR = 1, RELATIVE = 2 };

    Kind getKind() const { return m_kind; }

    /// Takes effect when the layout next arranges its children, as all settings here: see `Layout::layoutNow`.
    void setMargin(const Margin& margin) { m_margin = margin; }
    const Margin& getMargin() const { return m_margin; }

    LayoutParameter* duplicate() const;

protected:
    explicit LayoutParameter(Kind kind) : m_kind(kind) {}

    virtual LayoutParameter* createEmptyClone() const = 0;
    /// From a parameter of another kind, only the margin.
    virtual void copyFrom(const LayoutParameter* model);

private:
    Margin m_margin;
    Kind m_kind;
};

} // namespace engine::ui
