#pragma once

#include "app/ui/PageToCome.h"

/// This phone as a hub of the cameras around it. Main thread only.
class HubLayout : public PageToCome {
public:
    static HubLayout* create(engine::Size size);
};
