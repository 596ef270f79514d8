#pragma once

#include "engine/ui/Layout.h"

/// The side menu: one row for each screen that it leads to. Main thread only.
class MenuLayer : public engine::ui::Layout {
public:
    static constexpr char NAME[] = "MenuLayer"; // of its pane

    /// `size` is that of the list.
    static MenuLayer* create(const engine::Size& size);

    /// What a screen's menu button does: opens the menu beside the screen, or closes it.
    static void toggle();
    /// True when it was open.
    static bool closeOpen();

private:
    void loadLayout(const engine::Size& size);
};
