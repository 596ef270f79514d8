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

} // namespace engine
