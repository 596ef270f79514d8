#pragma once

#include "app/shell/PageToCome.h"

/// The account's cloud storages. Main thread only.
class CloudStorage : public PageToCome {
public:
    static CloudStorage* create(const engine::Size& size);
};
