#pragma once

#include "app/net/AccountData.h"
#include "app/shell/PageToCome.h"

/// The hub editor. Main thread only.
class EditHubView : public PageToCome {
public:
    static EditHubView* create(engine::Size size, const AccountData::HubRecord& hub);
};
