#include "engine/ui/ReadingOrder.h"

#include "engine/ui/Widget.h"
#include "engine/ui/WidgetFinder.h"

#include <algorithm>
#include <cmath>

namespace engine::ui {

namespace {

bool isReadBefore(const Widget& first, const Widget& second) {
    const Vec2 way = getMiddle(second) - getMiddle(first);
    const float lineHeight = std::min(first.getContentSize().height, second.getContentSize().height);
    return std::abs(way.y) < lineHeight / 2 ? way.x > 0 : way.y < 0;
}

} // namespace

Widget* findNextToRead(const Widget* from, ReadingDirection direction, const std::vector<Widget*>& widgets) {
    const auto comesFirst = [direction](const Widget& a, const Widget& b) {
        return direction == ReadingDirection::FORWARD ? isReadBefore(a, b) : isReadBefore(b, a);
    };
    Widget* next = nullptr;
    for (Widget* widget : widgets)
        if (widget != from && (!from || comesFirst(*from, *widget)) && (!next || comesFirst(*widget, *next)))
            next = widget;
    return next;
}

} // namespace engine::ui
