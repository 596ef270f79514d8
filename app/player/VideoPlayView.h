#pragma once

#include "app/net/AccountData.h"
#include "app/ui/PageToCome.h"

/// Plays the live picture of a camera, or what was recorded from `startTime` on. Main thread only.
class VideoPlayView : public PageToCome {
public:
    static VideoPlayView* create(engine::Size size, const AccountData::CameraRecord& camera, int playback,
                                 long long startTime, int fromDoorbell);
};
