#include "engine/renderer/CameraBackgroundBrush.h"

#include "engine/renderer/CameraBackgroundDepthBrush.h"

namespace engine {

CameraBackgroundBrush* CameraBackgroundBrush::createDepthBrush(float depth) {
    return CameraBackgroundDepthBrush::create(depth);
}

} // namespace engine
