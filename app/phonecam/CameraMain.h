#pragma once

#include "app/shell/PageToCome.h"

namespace engine {
class Scene;
}

/// This phone as a camera. Main thread only.
class CameraMain : public PageToCome {
public:
    static engine::Scene* createScene();

    // What follows a change of the camera's settings. Nothing is captured yet.

    void restartCamera() {}
    void stopCamera() {}
    void setLiveSwitch(bool live) {}
    void applyCameraSettings() {}
};
