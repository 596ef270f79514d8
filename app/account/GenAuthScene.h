#pragma once

#include "app/shell/PageToCome.h"

#include <string>

namespace engine {
class Scene;
}

/// Makes the key of an account for this phone. Main thread only.
class GenAuthScene : public PageToCome {
public:
    static engine::Scene* createScene(int userId, const std::string& signInReply);
};
