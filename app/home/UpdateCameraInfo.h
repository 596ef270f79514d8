#pragma once

#include "app/shell/PageToCome.h"

/// What the service knows of an IP camera. Main thread only.
class UpdateCameraInfo : public PageToCome {
public:
    static UpdateCameraInfo* create(engine::Size size, int cameraId, int fromHubEditor);
};
