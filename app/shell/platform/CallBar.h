#pragma once

#include "engine/ui/Layout.h"

#include <functional>
#include <string>

enum class TextId;

/// Tells over a screen that somebody calls, with buttons to answer and decline. Main thread only.
class CallBar : public engine::ui::Layout {
public:
    using Callback = std::function<void()>;

    static constexpr char NAME[] = "CallBar";

    /// At the top of a scene, whichever way that is read, as wide as the upright screen. The callbacks may remove the
    /// bar.
    static CallBar* create(const std::string& caller, const std::string& place, const Callback& onAnswer,
                           const Callback& onDecline);

    /// Comes down from above the screen.
    void slideIn();

private:
    void loadLayout(const std::string& caller, const std::string& place);
    void moveToTop();
    void addButton(const std::string& image, TextId text, const engine::Rect& place, const Callback& onClick);
};
