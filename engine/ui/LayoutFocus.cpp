#include "engine/ui/LayoutFocus.h"

#include "engine/ui/Layout.h"
#include "engine/ui/LayoutParameter.h"

#include <cmath>

namespace engine::ui {

namespace {

using Direction = LayoutFocus::Direction;

/// The step along the children, 0 when the direction runs across them.
std::ptrdiff_t stepOf(Layout::LayoutType type, Direction direction) {
    const bool vertical = type == Layout::LayoutType::VERTICAL;
    if (direction == (vertical ? Direction::DOWN : Direction::RIGHT))
        return 1;
    return direction == (vertical ? Direction::UP : Direction::LEFT) ? -1 : 0;
}

bool isLinear(const Layout* layout) {
    return layout->getLayoutType() == Layout::LayoutType::VERTICAL ||
           layout->getLayoutType() == Layout::LayoutType::HORIZONTAL;
}

const Layout* parentLayout(const Node* node) {
    return dynamic_cast<const Layout*>(node->getParent());
}

/// Whether the focus can't go further that way within the linear layouts around.
bool isAtContainerEdge(const Node* node, Direction direction) {
    for (const Layout* parent = parentLayout(node); parent; node = parent, parent = parentLayout(node)) {
        if (!isLinear(parent))
            return false;
        const std::ptrdiff_t step = stepOf(parent->getLayoutType(), direction);
        const Vector<Node*>& children = parent->getChildren(); // not those of a scroll view, but of its content
        if (step != 0 && children.contains(node) && node != (step > 0 ? children.back() : children.front()))
            return false;
    }
    return true;
}

} // namespace

Widget* LayoutFocus::findNext(Direction direction, Widget* current) {
    if (m_passing || m_layout.hasFocus()) {
        m_passing = false;
        Widget* next = enter(direction, current);
        auto* parent = dynamic_cast<Layout*>(m_layout.getParent());
        if (parent && dynamic_cast<Layout*>(next)) {
            parent->m_focus.m_passing = true;
            return parent->findNextFocus(direction, &m_layout);
        }
        return next;
    }
    if (!isLinear(&m_layout) || (!current->hasFocus() && !dynamic_cast<Layout*>(current)))
        return current;
    const std::ptrdiff_t step = stepOf(m_layout.getLayoutType(), direction);
    return step != 0 ? findAlong(direction, current, step) : leave(direction, current);
}

Widget* LayoutFocus::moveTo(Direction direction, Widget* current, Widget* next) {
    if (auto* layout = dynamic_cast<Layout*>(next)) {
        layout->m_focus.m_passing = true;
        return layout->findNextFocus(direction, layout);
    }
    Widget::announceFocusChange(current, next);
    return next;
}

Widget* LayoutFocus::enter(Direction direction, Widget* current) {
    Widget* next = findFirstFocusable();
    if (!next)
        return &m_layout;
    const Widget* from = Widget::focusedWidget();
    if (from && from != &m_layout)
        next = findChild(choose(direction, from), from);
    return moveTo(direction, current, next);
}

Widget* LayoutFocus::findAlong(Direction direction, Widget* current, std::ptrdiff_t step) {
    const Vector<Node*>& children = m_layout.getChildren();
    const auto count = static_cast<std::ptrdiff_t>(children.size());
    const auto findFrom = [&](std::ptrdiff_t index) -> Widget* {
        for (; index >= 0 && index < count; index += step) {
            auto* widget = dynamic_cast<Widget*>(children[index]);
            if (isFocusable(widget))
                return widget;
        }
        return nullptr;
    };
    Widget* next = findFrom(children.getIndex(current) + step);
    if (!next && loops)
        next = findFrom(step > 0 ? 0 : count - 1);
    return next ? moveTo(direction, current, next) : leave(direction, current);
}

Widget* LayoutFocus::leave(Direction direction, Widget* current) {
    const auto loopsAlong = [direction](const Layout* layout) {
        return layout->m_focus.loops && isLinear(layout) && stepOf(layout->getLayoutType(), direction) != 0;
    };
    bool canLeave = !isAtContainerEdge(&m_layout, direction);
    for (const Layout* layout = parentLayout(&m_layout); layout && !canLeave; layout = parentLayout(layout))
        canLeave = loopsAlong(layout);
    return canLeave ? m_layout.Widget::findNextFocus(direction, &m_layout) : current;
}

bool LayoutFocus::isFocusable(const Widget* widget) {
    if (!widget || !widget->acceptsFocus())
        return false;
    const auto* layout = dynamic_cast<const Layout*>(widget);
    return !layout || layout->m_focus.findFirstFocusable();
}

Widget* LayoutFocus::findFirstFocusable() const {
    for (Node* child : m_layout.getChildren()) {
        auto* widget = dynamic_cast<Widget*>(child);
        if (isFocusable(widget))
            return widget;
    }
    return nullptr;
}

const Widget* LayoutFocus::findFirstLeaf() const {
    for (const Node* child : m_layout.getChildren()) {
        const auto* layout = dynamic_cast<const Layout*>(child);
        const auto* leaf = layout ? layout->m_focus.findFirstLeaf() : dynamic_cast<const Widget*>(child);
        if (leaf)
            return leaf;
    }
    return nullptr;
}

LayoutFocus::Choice LayoutFocus::choose(Direction direction, const Widget* from) const {
    const Widget* leaf = findFirstLeaf();
    if (!leaf)
        return Choice::NEAREST;
    const Vec2 source = worldCenterOf(from);
    const Vec2 target = worldCenterOf(leaf);
    bool nearest = true;
    switch (direction) {
    case Direction::LEFT:
        nearest = source.x > target.x;
        break;
    case Direction::RIGHT:
        nearest = source.x <= target.x;
        break;
    case Direction::UP:
        nearest = source.y < target.y;
        break;
    case Direction::DOWN:
        nearest = source.y > target.y;
        break;
    }
    return nearest ? Choice::NEAREST : Choice::FARTHEST;
}

Widget* LayoutFocus::findChild(Choice choice, const Widget* from) const {
    const Vec2 center = worldCenterOf(from);
    Widget* best = nullptr;
    float bestDistance = 0;
    for (Node* child : m_layout.getChildren()) {
        auto* widget = dynamic_cast<Widget*>(child);
        if (!isFocusable(widget))
            continue;
        const auto* layout = dynamic_cast<const Layout*>(widget);
        const float distance =
            layout ? layout->m_focus.distanceTo(choice, from) : (worldCenterOf(widget) - center).length();
        if (!best || (choice == Choice::NEAREST ? distance < bestDistance : distance > bestDistance)) {
            best = widget;
            bestDistance = distance;
        }
    }
    return best;
}

float LayoutFocus::distanceTo(Choice choice, const Widget* from) const {
    const Widget* child = findChild(choice, from);
    const auto* layout = dynamic_cast<const Layout*>(child);
    return layout ? layout->m_focus.distanceTo(choice, from)
                  : std::trunc((worldCenterOf(child) - worldCenterOf(from)).length());
}

Vec2 LayoutFocus::worldCenterOf(const Widget* widget) {
    const auto* layout = dynamic_cast<const Layout*>(widget);
    const Size size = layout ? layout->m_focus.stackedContentSize() : widget->getContentSize();
    return widget->convertToWorldSpace({size.width / 2, size.height / 2});
}

Size LayoutFocus::stackedContentSize() const {
    Size size;
    int widgets = 0;
    for (const Node* child : m_layout.getChildren()) {
        if (const auto* layout = dynamic_cast<const Layout*>(child)) {
            const Size stacked = layout->m_focus.stackedContentSize();
            size = Size(size.width + stacked.width, size.height + stacked.height);
        } else if (const auto* widget = dynamic_cast<const Widget*>(child)) {
            const LayoutParameter* parameter = widget->getLayoutParameter();
            const Margin margin = parameter ? parameter->getMargin() : Margin();
            const Size& own = widget->getContentSize();
            size.width += own.width + (margin.left + margin.right) / 2;
            size.height += own.height + (margin.top + margin.bottom) / 2;
            ++widgets;
        }
    }
    // Along the layout the sizes add up; across it their average counts.
    if (widgets > 0 && m_layout.getLayoutType() == Layout::LayoutType::VERTICAL)
        size.width /= widgets;
    else if (widgets > 0 && m_layout.getLayoutType() == Layout::LayoutType::HORIZONTAL)
        size.height /= widgets;
    return size;
}

} // namespace engine::ui
