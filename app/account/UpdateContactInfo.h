#pragma once

#include "app/shell/PageToCome.h"

/// One user or contact of the account. Main thread only.
class UpdateContactInfo : public PageToCome {
public:
    static UpdateContactInfo* create(engine::Size size, int userId);
};
