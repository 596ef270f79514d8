#pragma once

#include "app/shell/PageToCome.h"

namespace engine {
class Scene;
}

/// Signs in with an e-mail address and a password. Main thread only.
class LoginScene : public PageToCome {
public:
    static engine::Scene* createScene();
};
