#pragma once

#include "engine/core/Geometry.h"

namespace engine {

struct Mat4;

/// Maps (x, y) to (a x + c y + tx, b x + d y + ty); made without arguments, to itself.
struct AffineTransform {
    float a = 1;
    float b = 0;
    float c = 0;
    float d = 1;
    float tx = 0;
    float ty = 0;
};

Vec2 pointApplyAffineTransform(const Vec2& point, const AffineTransform& transform);

/// The smallest axis-aligned rectangle around the transformed one.
Rect rectApplyAffineTransform(const Rect& rect, const AffineTransform& transform);
Rect rectApplyTransform(const Rect& rect, const Mat4& transform);

/// Moves within the transform's own space.
AffineTransform affineTransformTranslate(const AffineTransform& transform, float dx, float dy);
/// The angle is in radians.
AffineTransform affineTransformRotate(const AffineTransform& transform, float angle);
/// Applies `first`, then `second`.
AffineTransform affineTransformConcat(const AffineTransform& first, const AffineTransform& second);
/// The transform must have an inverse.
AffineTransform affineTransformInvert(const AffineTransform& transform);

/// Takes the 2D part of a column-major 4 x 4 matrix.
void affineTransformFromMat4(const float* matrix, AffineTransform* dst);

} // namespace engine
