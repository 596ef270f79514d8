#include "engine/core/Vec3.h"

#include "engine/core/Geometry.h"
#include "engine/core/MathUtil.h"

namespace engine {

void Vec3::cross(const Vec3& v1, const Vec3& v2, Vec3* dst) {
    const float a[3] = {v1.x, v1.y, v1.z};
    const float b[3] = {v2.x, v2.y, v2.z};
    float product[3];
    MathUtil::crossVec3(a, b, product);
    *dst = {product[0], product[1], product[2]};
}

void Vec3::subtract(const Vec3& v1, const Vec3& v2, Vec3* dst) {
    *dst = v1 - v2;
}

void Vec3::normalize() {
    const float squared = dot(*this);
    if (squared == 1.0f)
        return;
    const float length = std::sqrt(squared);
    if (length < FLOAT_SMALL)
        return;
    *this *= 1.0f / length;
}

} // namespace engine
