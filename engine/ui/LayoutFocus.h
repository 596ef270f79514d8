#pragma once

#include "engine/ui/Widget.h"

#include <cstddef>

namespace engine::ui {

class Layout;

/// Finds the way of the focus through a layout and its neighbours. Vertical and horizontal layouts hand it along their
/// children; other types keep it where it is.
class LayoutFocus {
public:
    using Direction = Widget::FocusDirection;

    explicit LayoutFocus(Layout& layout) : m_layout(layout) {}

    Widget* findNext(Direction direction, Widget* current);
    /// Gives the focus to a widget, or to one inside if that is a layout.
    static Widget* moveTo(Direction direction, Widget* current, Widget* next);

    /// Whether the focus goes on from the last child to the first one, and back.
    bool loops = false;

private:
    /// Which child takes the focus when it comes from outside.
    enum class Choice { NEAREST, FARTHEST };

    Widget* enter(Direction direction, Widget* current);
    Widget* leave(Direction direction, Widget* current);
    Widget* findAlong(Direction direction, Widget* current, std::ptrdiff_t step);

    /// Layouts only lead to their widgets: one that has none to offer is passed over.
    static bool isFocusable(const Widget* widget);
    Widget* findFirstFocusable() const;
    const Widget* findFirstLeaf() const;

    Choice choose(Direction direction, const Widget* from) const;
    Widget* findChild(Choice choice, const Widget* from) const;
    /// To the nearest or farthest widget below this layout, in whole points.
    float distanceTo(Choice choice, const Widget* from) const;
    static Vec2 worldCenterOf(const Widget* widget);
    /// The size that the children would take up one after the other.
    Size stackedContentSize() const;

    Layout& m_layout;
    bool m_passing = false; // the search under way enters or leaves this layout
};

} // namespace engine::ui
