#pragma once

#include "engine/ui/Layout.h"

/// The side menu: one row for each screen that it leads to. Main thread only.
class MenuLayer : public engine::ui::Layout {
public:
    /// `size` is that of the list.
    static MenuLayer* create(const engine::Size& size);

private:
    void loadLayout(const engine::Size& size);
};
