#pragma once

#include <string>

namespace engine {
struct Size;
}

namespace engine::ui {
class Layout;
}

/// A paragraph that wraps in a layout of the given size, from its upper left corner. Main thread only.
engine::ui::Layout* createTextLayout(const engine::Size& size, const std::string& text);
