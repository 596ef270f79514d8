#pragma once

#include "engine/ui/Button.h"

/// A tile of the home page, 180 points square. Main thread only.
class MainIcon : public engine::ui::Button {
public:
    using Button::init;
    bool init() override;
};
