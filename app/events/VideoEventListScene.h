#pragma once

#include "app/ui/PageToCome.h"

/// What one camera has noticed. Main thread only.
class VideoEventListScene : public PageToCome {
public:
    static VideoEventListScene* create(const engine::Size& size);
};
