#pragma once

#include <string>

namespace engine::ui {
class Layout;
}

struct CameraHubEntry;

/// What the user enters in the camera's own web page, so that it sends its alarm clips, and a way to open that page.
/// They go to the hub, or to the service when there is none. Main thread only.
engine::ui::Layout* createAlarmTriggerSetup(float width, int cameraId, const CameraHubEntry& hub,
                                            const std::string& cameraAddress);
