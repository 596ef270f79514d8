#pragma once

#include "app/shell/PageToCome.h"

namespace engine {
class Scene;
}

/// Makes a new account. Main thread only.
class RegisterScene : public PageToCome {
public:
    static engine::Scene* createScene();
};
