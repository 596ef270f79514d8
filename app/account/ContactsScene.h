#pragma once

#include "app/shell/PageToCome.h"

/// The preferences of the account. Main thread only.
class ContactsScene : public PageToCome {
public:
    static ContactsScene* create(engine::Size size);
};
