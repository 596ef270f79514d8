#pragma once

#include "app/shell/PageToCome.h"

namespace engine {
class Scene;
}

/// Asks whether the program is a viewer, a camera or a hub. Main thread only.
class ChangeMode : public PageToCome {
public:
    static engine::Scene* createScene();
};
