#pragma once

#include "app/shell/PageToCome.h"

/// The program's version and where it comes from. Main thread only.
class About : public PageToCome {
public:
    static About* create(const engine::Size& size);
};
