#pragma once

#include "app/shell/PageToCome.h"

namespace engine {
class Scene;
}

/// This phone as a camera. Main thread only.
class CameraMain : public PageToCome {
public:
    static engine::Scene* createScene();
};
