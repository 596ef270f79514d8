#pragma once

#include "app/shell/PageToCome.h"

#include <string>

namespace engine {
class Scene;
}

/// Asks for the code with which a user opens the account's key on a new phone. Main thread only.
class AuthScene : public PageToCome {
public:
    static engine::Scene* create(int userId, const std::string& role, const std::string& userAuthKey,
                                 const std::string& signInReply);
};
