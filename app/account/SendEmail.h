#pragma once

#include "app/shell/PageToCome.h"

namespace engine {
class Scene;
}

/// Mails a forgotten password. Main thread only.
class SendEmail : public PageToCome {
public:
    static engine::Scene* createScene();
};
