#pragma once

#include "engine/core/Ref.h"

namespace engine {

class Camera;

/// Prepares a camera's viewport before the scene is drawn through it. This one leaves it as it is.
class CameraBackgroundBrush : public Ref {
public:
    /// See `CameraBackgroundDepthBrush`.
    static CameraBackgroundBrush* createDepthBrush(float depth);

    virtual void drawBackground(Camera* camera) {}
};

} // namespace engine
