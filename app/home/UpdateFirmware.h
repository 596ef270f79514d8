#pragma once

#include "app/net/AccountData.h"
#include "app/shell/PageToCome.h"

/// Waits for a camera that installs new firmware. Main thread only.
class UpdateFirmware : public PageToCome {
public:
    static UpdateFirmware* create(engine::Size size, const AccountData::CameraRecord& camera);
};
