#pragma once

#include "engine/ui/Layout.h"

/// Covers the screen while the home's alarm rings. Main thread only.
class Alarm : public engine::ui::Layout {
public:
    /// On the running scene, in place of one that is there.
    static void show();
    static void hide();
};
