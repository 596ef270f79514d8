#pragma once

#include "engine/core/Vec3.h"

namespace engine {

struct Mat4;

/// A rotation in space; made without arguments, none.
struct Quaternion {
    float x = 0;
    float y = 0;
    float z = 0;
    float w = 1;

    constexpr Quaternion() = default;
    constexpr Quaternion(float x, float y, float z, float w) : x(x), y(y), z(z), w(w) {}
    /// The angle is in radians; the axis needs no unit length.
    Quaternion(const Vec3& axis, float angle) { createFromAxisAngle(axis, angle, this); }

    static void createFromAxisAngle(const Vec3& axis, float angle, Quaternion* dst);
    /// A matrix that flattens an axis has no rotation: `dst` is then left as it was.
    static void createFromRotationMatrix(const Mat4& matrix, Quaternion* dst);

    /// Scales to unit length; one too close to zero stays as it is.
    void normalize();

    constexpr bool operator==(const Quaternion& other) const = default;
};

} // namespace engine
