#pragma once

#include "app/shell/PageToCome.h"

#include <string>

namespace engine {
class Scene;
}

/// Signs in through an outside identity provider, whose page lies under `path` at the service. Main thread only.
class OauthLogin : public PageToCome {
public:
    static engine::Scene* createScene(const std::string& path);
};
