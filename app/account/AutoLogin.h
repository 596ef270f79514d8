#pragma once

#include "app/shell/PageToCome.h"

#include <string>

namespace engine {
class Scene;
}

/// Signs in again from the stored session. Main thread only.
class AutoLogin : public PageToCome {
public:
    static engine::Scene* createScene(int mode, int userId, const std::string& token);
};
