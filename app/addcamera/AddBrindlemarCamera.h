#pragma once

#include "app/ui/PageToCome.h"

/// The wizard that sets up a new camera. Main thread only.
class AddBrindlemarCamera : public PageToCome {
public:
    static AddBrindlemarCamera* create(engine::Size size);
};
