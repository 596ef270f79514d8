#include "engine/renderer/PixelGrid.h"

#include "engine/core/Director.h"
#include "engine/renderer/Camera.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

/// Where an upright node lies along one side of the screen.
struct ScreenAxis {
    float start; // pixels
    float scale; // pixels in a point of the node
};

/// False for a node that isn't upright.
bool findAxes(const Mat4& modelView, ScreenAxis (&axes)[2]) {
    const Viewport& viewport = Camera::defaultViewport;
    const Mat4 toClip = Director::getInstance()->getMatrix(MatrixStackType::PROJECTION) * modelView;
    const float* clip = toClip.m;
    const float depth = clip[15];
    const bool upright = clip[1] == 0 && clip[4] == 0 && clip[3] == 0 && clip[7] == 0 && depth > 0;
    if (!upright || modelView.m[0] == 0 || modelView.m[5] == 0)
        return false;
    const auto getAxis = [&](int axis, float viewportStart, float viewportLength) {
        return ScreenAxis{viewportStart + (clip[12 + axis] / depth + 1) * viewportLength / 2,
                          clip[axis * 5] / depth * viewportLength / 2};
    };
    axes[0] = getAxis(0, viewport.left, viewport.width);
    axes[1] = getAxis(1, viewport.bottom, viewport.height);
    return true;
}

/// Gives the node another start and scale on the screen.
void moveAxis(Mat4& modelView, int axis, const ScreenAxis& from, const ScreenAxis& to) {
    const float pixelsPerUnit = from.scale / modelView.m[axis * 5];
    modelView.m[axis * 5] *= to.scale / from.scale;
    modelView.m[12 + axis] += (to.start - from.start) / pixelsPerUnit;
}

} // namespace

bool isNearlySameScale(float scale, float other) {
    return std::abs(scale / other - 1) < 0.005f;
}

Mat4 alignToPixels(const Mat4& modelView, const Size& size, float pictureScale) {
    ScreenAxis axes[2];
    if (!findAxes(modelView, axes) || !isNearlySameScale(axes[0].scale, pictureScale) ||
        !isNearlySameScale(axes[1].scale, pictureScale))
        return modelView;
    Mat4 aligned = modelView;
    const float lengths[] = {size.width, size.height};
    for (int axis = 0; axis < 2; ++axis) {
        // The perspective makes everything a little larger than the pictures are. Taking that back about the middle
        // keeps the place.
        const auto [start, scale] = axes[axis];
        const float target = std::round(start + lengths[axis] / 2 * (scale - pictureScale));
        moveAxis(aligned, axis, axes[axis], {target, pictureScale});
    }
    return aligned;
}

Mat4 alignLine(const Mat4& modelView, const Size& size) {
    const float lengths[] = {size.width, size.height};
    const int axis = size.width < size.height ? 0 : 1;
    ScreenAxis axes[2];
    if (lengths[axis] <= 0 || !findAxes(modelView, axes))
        return modelView;
    const auto [start, scale] = axes[axis];
    const float thickness = lengths[axis] * scale;
    if (thickness <= 0)
        return modelView;
    const float wholeThickness = std::max(std::round(thickness), 1.0f);
    Mat4 aligned = modelView;
    moveAxis(aligned, axis, axes[axis],
             {std::round(start + (thickness - wholeThickness) / 2), wholeThickness / lengths[axis]});
    return aligned;
}

} // namespace engine
