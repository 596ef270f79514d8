#include "engine/renderer/PixelGrid.h"

#include "engine/core/Director.h"
#include "engine/renderer/Camera.h"

#include <cmath>

namespace engine {

bool isNearlySameScale(float scale, float other) {
    return std::abs(scale / other - 1) < 0.005f;
}

Mat4 alignToPixels(const Mat4& modelView, const Size& size, float pictureScale) {
    const Viewport& viewport = Camera::defaultViewport;
    const Mat4 toClip = Director::getInstance()->getMatrix(MatrixStackType::PROJECTION) * modelView;
    const float* clip = toClip.m;
    const float depth = clip[15];
    const bool upright = clip[1] == 0 && clip[4] == 0 && clip[3] == 0 && clip[7] == 0 && depth > 0;
    if (!upright || modelView.m[0] == 0 || modelView.m[5] == 0)
        return modelView;

    Mat4 aligned = modelView;
    const auto align = [&](int axis, float viewportStart, float viewportLength, float length) {
        const float scale = clip[axis * 5] / depth * viewportLength / 2; // pixels in a point
        if (!isNearlySameScale(scale, pictureScale))
            return false;
        // The perspective makes everything a little larger than the pictures are. Taking that back about the middle
        // keeps the place.
        const float start = viewportStart + (clip[12 + axis] / depth + 1) * viewportLength / 2;
        const float target = std::round(start + length / 2 * (scale - pictureScale));
        const float pixelsPerUnit = scale / modelView.m[axis * 5];
        aligned.m[axis * 5] *= pictureScale / scale;
        aligned.m[12 + axis] += (target - start) / pixelsPerUnit;
        return true;
    };
    const bool natural =
        align(0, viewport.left, viewport.width, size.width) && align(1, viewport.bottom, viewport.height, size.height);
    return natural ? aligned : modelView;
}

} // namespace engine
