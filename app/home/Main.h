#pragma once

#include "app/shell/PageToCome.h"

/// The home page: the account's devices, and the security state of the home. Main thread only.
class Main : public PageToCome {
public:
    static Main* create(engine::Size size);
};
