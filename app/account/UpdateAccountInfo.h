#pragma once

#include "app/shell/PageToCome.h"

/// The signed-in user's own account. Main thread only.
class UpdateAccountInfo : public PageToCome {
public:
    static UpdateAccountInfo* create(engine::Size size);
};
