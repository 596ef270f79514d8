#pragma once

#include "app/shell/PageToCome.h"

/// The users and contacts of the account. Main thread only.
class UserInfoList : public PageToCome {
public:
    static UserInfoList* create(engine::Size size);
};
