#pragma once

#include "app/net/AccountData.h"
#include "app/shell/PageToCome.h"

/// The settings of a camera of the program's own line, or of the phone's. Main thread only.
class CameraSettingView : public PageToCome {
public:
    static CameraSettingView* create(engine::Size size, const AccountData::CameraRecord& camera, int phoneCamera,
                                     int fromHubEditor);
};
