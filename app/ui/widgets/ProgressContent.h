#pragma once

#include <functional>
#include <string>

namespace engine {
struct Size;
}

namespace engine::ui {
class Layout;
}

/// What a page of that size shows while the user has to wait: a turning ring, and below it what is going on. Main
/// thread only.
engine::ui::Layout* createProgressContent(const engine::Size& page, const std::string& text);
/// The same with the seconds that are left, in the ring. `onEnd` runs with the last one.
engine::ui::Layout* createCountdownContent(const engine::Size& page, const std::string& text, int seconds,
                                           const std::function<void()>& onEnd);
/// Nothing turns any more: the waiting was in vain.
engine::ui::Layout* createFailureContent(const engine::Size& page, const std::string& text);
