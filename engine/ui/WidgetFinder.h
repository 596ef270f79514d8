#pragma once

#include "engine/core/Geometry.h"

#include <vector>

namespace engine::ui {

class Widget;

/// The widgets of the running scene that people can use now, as fingers would find them. Main thread only.

/// Where a finger would take the widget, in the scene: a slider by its thumb, others in the middle.
Vec2 getMiddle(const Widget& widget);
/// Whether a press on the widget does something: a click, or a choice in its list.
bool isPressable(const Widget& widget);
/// Whether nothing keeps a finger from the widget but, at most, the scrolling of its list.
bool isWithinReach(const Widget& widget);
/// Those to press, the sliders and the edit boxes, all within reach.
std::vector<Widget*> findUsableWidgets();
/// Lets the lists around the widget scroll until it can be seen.
void scrollIntoView(Widget& widget);

} // namespace engine::ui
