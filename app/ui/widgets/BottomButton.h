#pragma once

#include "engine/ui/Layout.h"

#include <functional>
#include <string>

namespace engine::ui {
class Button;
}

/// A bar with two text buttons at its right end, such as Cancel and Confirm. Main thread only.
class BottomButton : public engine::ui::Layout {
public:
    using ClickCallback = std::function<void(engine::Ref*)>;

    /// One button.
    static BottomButton* create(const engine::Size& size, const std::string& text, const ClickCallback& onClick);
    /// The callbacks get the bar as the sender. Without a right text the left button stands at the end.
    static BottomButton* create(const engine::Size& size, const std::string& leftText, const std::string& rightText,
                                const ClickCallback& onLeft, const ClickCallback& onRight);

private:
    void loadLayout(const engine::Size& size, const std::string& leftText, const std::string& rightText);
    void addClick(engine::ui::Button* button, ClickCallback BottomButton::*callback);

    ClickCallback m_leftCallback;
    ClickCallback m_rightCallback;
};
