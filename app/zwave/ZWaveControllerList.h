#pragma once

#include "app/ui/PageToCome.h"

/// The account's Z-Wave controllers. Main thread only.
class ZWaveControllerList : public PageToCome {
public:
    static ZWaveControllerList* create(engine::Size size);
};
