#pragma once

#include "engine/core/Geometry.h"
#include "engine/core/Mat4.h"

namespace engine {

/// Whether one scale can stand for another without being seen.
bool isNearlySameScale(float scale, float other);

/// Moves a node's model-view transform by less than a pixel, so that an upright picture falls exactly on the pixels.
/// `pictureScale` is how many pixels of the picture make a point. Pictures that the screen shows in another size stay
/// where they are.
Mat4 alignToPixels(const Mat4& modelView, const Size& size, float pictureScale);

/// Whether a picture is no more than a line, in points.
inline bool isLine(const Size& size) {
    constexpr float THICKEST = 2;
    return size.width <= THICKEST || size.height <= THICKEST;
}

/// Makes an upright line whole pixels thick, and at least one: else lines would differ, and some would fall between the
/// pixels.
Mat4 alignLine(const Mat4& modelView, const Size& size);

} // namespace engine
