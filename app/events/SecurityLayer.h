#pragma once

#include "app/shell/PageToCome.h"

/// The security state of the home, and the buttons that change it. Main thread only.
class SecurityLayer : public PageToCome {
public:
    static SecurityLayer* create(const engine::Size& size);
};
