#pragma once

#include <vector>

namespace engine::ui {

class Widget;

enum class ReadingDirection { FORWARD, BACKWARD };

/// The widget that comes next where people read line by line. Null after the last one. Without `from`, the first.
Widget* findNextToRead(const Widget* from, ReadingDirection direction, const std::vector<Widget*>& widgets);

} // namespace engine::ui
