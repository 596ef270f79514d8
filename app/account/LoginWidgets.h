#pragma once

#include <string>

namespace engine {
struct Size;
}

namespace engine::ui {
class EditBox;
class Layout;
} // namespace engine::ui

// What the sign-in screens and the pages in their style are made of. Main thread only.

engine::ui::EditBox* createLoginInputBox(const std::string& placeholder, bool password);

/// An explanation in the small font size, wrapped from the top of the panel.
engine::ui::Layout* createTextPanel(const std::string& text, const engine::Size& size);
