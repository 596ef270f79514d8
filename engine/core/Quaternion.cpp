#include "engine/core/Quaternion.h"

#include "engine/core/Mat4.h"

#include <cmath>

namespace engine {

void Quaternion::createFromAxisAngle(const Vec3& axis, float angle, Quaternion* dst) {
    Vec3 direction = axis;
    direction.normalize();
    direction *= std::sin(angle * 0.5f);
    *dst = {direction.x, direction.y, direction.z, std::cos(angle * 0.5f)};
}

void Quaternion::createFromRotationMatrix(const Mat4& matrix, Quaternion* dst) {
    matrix.getRotation(dst);
}

void Quaternion::normalize() {
    const float squared = x * x + y * y + z * z + w * w;
    if (squared == 1.0f)
        return;
    const float length = std::sqrt(squared);
    if (length < 1e-6f)
        return;
    const float factor = 1.0f / length;
    *this = {x * factor, y * factor, z * factor, w * factor};
}

} // namespace engine
