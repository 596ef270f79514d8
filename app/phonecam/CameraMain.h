#pragma once

#include "app/ui/OwnCameraPage.h"
#include "app/ui/PageToCome.h"

namespace engine {
class Scene;
}

/// This phone as a camera. Main thread only.
class CameraMain : public PageToCome, public OwnCameraPage {
public:
    static engine::Scene* createScene();

    // Nothing is captured yet.

    void restartCamera() override {}
    void stopCamera() override {}
    void setLiveSwitch(bool live) override {}
    void applyCameraSettings() override {}
    void clearStreamBuffer() override {}
};
