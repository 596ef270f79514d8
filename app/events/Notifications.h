#pragma once

#include "app/ui/PageToCome.h"

/// Which events the user is told of. Main thread only.
class Notifications : public PageToCome {
public:
    static Notifications* create(const engine::Size& size);
};
