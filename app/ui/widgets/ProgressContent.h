#pragma once

#include <string>

namespace engine {
struct Size;
}

namespace engine::ui {
class Layout;
}

// What a page of that size shows while the user has to wait, and below it what is going on. Main thread only.

/// A turning ring.
engine::ui::Layout* createProgressContent(const engine::Size& page, const std::string& text);
/// With the seconds that are left; what happens then is the page's business.
engine::ui::Layout* createCountdownContent(const engine::Size& page, const std::string& text, int seconds);
/// Nothing moves any more: the waiting was in vain.
engine::ui::Layout* createFailureContent(const engine::Size& page, const std::string& text);
