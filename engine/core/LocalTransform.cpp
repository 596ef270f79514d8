#include "engine/core/LocalTransform.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr float RADIANS_PER_DEGREE = 0.017453292f;
constexpr float DEGREES_PER_RADIAN = 57.29578f;

/// The x axis after a counterclockwise turn.
Vec2 directionOf(float degrees) {
    float sine = 0;
    float cosine = 1;
    if (degrees != 0)
        sincosf(degrees * RADIANS_PER_DEGREE, &sine, &cosine);
    return {cosine, sine};
}

} // namespace

bool LocalTransform::setRotation3D(const Vec3& degrees) {
    if (getRotation3D() == degrees)
        return false;
    m_rotationX = degrees.x;
    m_rotationY = degrees.y;
    m_rotationSkewX = m_rotationSkewY = degrees.z;
    markRotationDirty();
    return markDirty();
}

void LocalTransform::setRotationQuat(const Quaternion& rotation) {
    m_quaternion = rotation;
    m_quaternionDirty = false;
    const auto [x, y, z, w] = rotation;
    m_rotationX = std::atan2(2 * (w * x + y * z), 1 - 2 * (x * x + y * y)) * DEGREES_PER_RADIAN;
    m_rotationY = std::asin(std::clamp(2 * (w * y - z * x), -1.0f, 1.0f)) * DEGREES_PER_RADIAN;
    m_rotationSkewX = m_rotationSkewY = -std::atan2(2 * (w * z + x * y), 1 - 2 * (y * y + z * z)) * DEGREES_PER_RADIAN;
    markDirty();
}

const Quaternion& LocalTransform::getRotationQuat() const {
    if (m_quaternionDirty)
        computeQuaternion();
    return m_quaternion;
}

void LocalTransform::computeQuaternion() const {
    m_quaternionDirty = false;
    // Different z angles are applied to the matrix, which a quaternion can't express.
    const float z = m_rotationSkewX == m_rotationSkewY ? -m_rotationSkewX : 0;
    const float halfX = m_rotationX * 0.5f * RADIANS_PER_DEGREE;
    const float halfY = m_rotationY * 0.5f * RADIANS_PER_DEGREE;
    const float halfZ = z * 0.5f * RADIANS_PER_DEGREE;
    const float cx = std::cos(halfX);
    const float sx = std::sin(halfX);
    const float cy = std::cos(halfY);
    const float sy = std::sin(halfY);
    const float cz = std::cos(halfZ);
    const float sz = std::sin(halfZ);
    m_quaternion = Quaternion(sx * cy * cz - cx * sy * sz, cx * sy * cz + sx * cy * sz, cx * cy * sz - sx * sy * cz,
                              cx * cy * cz + sx * sy * sz);
}

void LocalTransform::setMatrix(const Mat4& matrix) {
    m_matrix = matrix;
    m_matrixDirty = false;
    m_inverseDirty = true;
}

const Mat4& LocalTransform::getInverse() const {
    if (m_inverseDirty) {
        m_inverse = getMatrix().getInverse();
        m_inverseDirty = false;
    }
    return m_inverse;
}

void LocalTransform::computeMatrix() const {
    m_matrixDirty = false;
    const Vec2 anchor = m_anchor;
    const Vec2 scaledAnchor(anchor.x * m_scale.x, anchor.y * m_scale.y);
    const bool skewed = m_skewX != 0 || m_skewY != 0;

    Vec2 pivot = m_position;
    if (m_placedByCorner)
        pivot += anchor;
    if (skewed)
        pivot += scaledAnchor; // the skew moves the anchor back below

    // translation x rotation x move to the anchor x scale, without the multiplications by 0 and 1
    if (m_rotationX == 0 && m_rotationY == 0) {
        const Vec2 x = directionOf(-m_rotationSkewY);
        const Vec2 y = m_rotationSkewX == m_rotationSkewY ? x : directionOf(-m_rotationSkewX);
        float* m = m_matrix.m;
        MathUtil::setColumn(m, 0, x.x * m_scale.x, x.y * m_scale.x, 0, 0);
        MathUtil::setColumn(m, 1, -y.y * m_scale.y, y.x * m_scale.y, 0, 0);
        MathUtil::setColumn(m, 2, 0, 0, m_scale.z, 0);
        MathUtil::setColumn(m, 3, pivot.x - x.x * scaledAnchor.x + y.y * scaledAnchor.y,
                            pivot.y - x.y * scaledAnchor.x - y.x * scaledAnchor.y, m_positionZ, 1);
    } else {
        computeMatrix3D(pivot, scaledAnchor);
    }

    if (skewed) {
        Mat4 skew;
        skew.m[1] = std::tan(m_skewY * RADIANS_PER_DEGREE);
        skew.m[4] = std::tan(m_skewX * RADIANS_PER_DEGREE);
        m_matrix.multiply(skew);
        float* m = m_matrix.m;
        m[12] -= m[0] * anchor.x + m[4] * anchor.y;
        m[13] -= m[1] * anchor.x + m[5] * anchor.y;
    }
}

void LocalTransform::computeMatrix3D(const Vec2& pivot, const Vec2& scaledAnchor) const {
    Mat4::createRotation(getRotationQuat(), &m_matrix);
    float* m = m_matrix.m;
    if (m_rotationSkewX != m_rotationSkewY) {
        const Vec2 x = directionOf(-m_rotationSkewY);
        const Vec2 y = directionOf(-m_rotationSkewX);
        for (float* column = m; column != m + 12; column += 4) {
            const Vec2 axis(column[0], column[1]);
            column[0] = x.x * axis.x - y.y * axis.y;
            column[1] = x.y * axis.x + y.x * axis.y;
        }
    }
    m[12] = pivot.x - m[0] * scaledAnchor.x - m[4] * scaledAnchor.y;
    m[13] = pivot.y - m[1] * scaledAnchor.x - m[5] * scaledAnchor.y;
    m[14] = m_positionZ - m[2] * scaledAnchor.x - m[6] * scaledAnchor.y;
    for (int row = 0; row < 3; ++row) {
        m[row] *= m_scale.x;
        m[4 + row] *= m_scale.y;
        m[8 + row] *= m_scale.z;
    }
}

} // namespace engine
