#pragma once

#include "app/shell/PageToCome.h"

/// The recording schedules of a camera. Main thread only.
class SchedulesList : public PageToCome {
public:
    static SchedulesList* create(const engine::Size& size, unsigned cameraId);
};
