#pragma once

#include "app/ui/PageToCome.h"

/// What the cameras and devices have noticed. Main thread only.
class EventListScene : public PageToCome {
public:
    static EventListScene* create(const engine::Size& size);
};
