#pragma once

#include "engine/ui/Widget.h"

namespace engine::ui {

class Layout;

/// Finds the way of the focus through a layout and its neighbours. Vertical and horizontal layouts hand it along their
/// children; other types keep it where it is.
class LayoutFocus {
public:
    using Direction = Widget::FocusDirection;

    explicit LayoutFocus(Layout& layout) : m_layout(layout) {}

    Widget* findNext(Direction direction, Widget* current);

    /// Whether the focus goes on from the last child to the first one, and back.
    bool loops = false;

private:
    /// Which child takes the focus that comes from outside: of two or more, the nearest or the farthest.
    enum class Choice { NEAREST, FARTHEST };

    Widget* handToChild(Direction direction);
    Widget* moveTo(Direction direction, Widget* current, Widget* next);
    /// `step` is 1 towards the last child, -1 towards the first.
    Widget* findAlong(Direction direction, Widget* current, int step);
    Widget* leave(Direction direction, Widget* current);

    static bool isAtContainerEdge(Widget* widget, Direction direction);
    static bool ancestorLoops(Widget* widget, Direction direction);

    Choice choose(Direction direction, Widget* from) const;
    Widget* findChild(Choice choice, Widget* from) const;
    float distanceTo(Choice choice, Widget* from) const;
    static Vec2 worldCenterOf(Widget* widget);
    Size stackedContentSize() const;
    Widget* firstLeafWidget() const;

    Layout& m_layout;
    bool m_passing = false; // this layout is being entered or left by the search under way
};

} // namespace engine::ui
