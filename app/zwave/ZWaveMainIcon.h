#pragma once

#include "app/ui/widgets/MainIcon.h"

#include <vector>

/// The tile of a Z-Wave device on the home page. Main thread only.
class ZWaveMainIcon : public MainIcon {
public:
    /// One for each device that the account's controllers know.
    static std::vector<engine::ui::Widget*> createIconList();
};
