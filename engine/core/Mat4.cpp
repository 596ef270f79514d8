#include "engine/core/Mat4.h"

#include "engine/core/Geometry.h"
#include "engine/core/Quaternion.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr float RADIANS_PER_DEGREE = 0.017453292f;
constexpr float HALF_PI = 1.5707964f;
constexpr float TOLERANCE = 1e-6f;

/// The 2 x 2 minors of the first two and of the last two columns.
struct Minors {
    float a0, a1, a2, a3, a4, a5;
    float b0, b1, b2, b3, b4, b5;

    explicit Minors(const float* m)
        : a0(m[0] * m[5] - m[1] * m[4]),
          a1(m[0] * m[6] - m[2] * m[4]),
          a2(m[0] * m[7] - m[3] * m[4]),
          a3(m[1] * m[6] - m[2] * m[5]),
          a4(m[1] * m[7] - m[3] * m[5]),
          a5(m[2] * m[7] - m[3] * m[6]),
          b0(m[8] * m[13] - m[9] * m[12]),
          b1(m[8] * m[14] - m[10] * m[12]),
          b2(m[8] * m[15] - m[11] * m[12]),
          b3(m[9] * m[14] - m[10] * m[13]),
          b4(m[9] * m[15] - m[11] * m[13]),
          b5(m[10] * m[15] - m[11] * m[14]) {}

    float determinant() const { return a0 * b5 - a1 * b4 + a2 * b3 + a3 * b2 - a4 * b1 + a5 * b0; }
};

/// The axes are the columns of a pure rotation.
Quaternion rotationFromAxes(const Vec3& x, const Vec3& y, const Vec3& z) {
    const float trace = x.x + y.y + z.z + 1.0f;
    if (trace > TOLERANCE) {
        const float s = 0.5f / std::sqrt(trace);
        return {(y.z - z.y) * s, (z.x - x.z) * s, (x.y - y.x) * s, 0.25f / s};
    }
    // Near half a turn the trace vanishes; the largest diagonal element keeps the division stable.
    if (x.x > y.y && x.x > z.z) {
        const float s = 0.5f / std::sqrt(1.0f + x.x - y.y - z.z);
        return {0.25f / s, (y.x + x.y) * s, (z.x + x.z) * s, (y.z - z.y) * s};
    }
    if (y.y > z.z) {
        const float s = 0.5f / std::sqrt(1.0f + y.y - x.x - z.z);
        return {(y.x + x.y) * s, 0.25f / s, (z.y + y.z) * s, (z.x - x.z) * s};
    }
    const float s = 0.5f / std::sqrt(1.0f + z.z - x.x - y.y);
    return {(z.x + x.z) * s, (z.y + y.z) * s, 0.25f / s, (x.y - y.x) * s};
}

} // namespace

void Mat4::createTranslation(float x, float y, float z, Mat4* dst) {
    *dst = IDENTITY;
    dst->m[12] = x;
    dst->m[13] = y;
    dst->m[14] = z;
}

void Mat4::createRotation(const Quaternion& rotation, Mat4* dst) {
    const auto& [x, y, z, w] = rotation;
    const float values[16] = {
        1 - 2 * y * y - 2 * z * z,
        2 * x * y + 2 * w * z,
        2 * x * z - 2 * w * y,
        0,
        2 * x * y - 2 * w * z,
        1 - 2 * x * x - 2 * z * z,
        2 * y * z + 2 * w * x,
        0,
        2 * x * z + 2 * w * y,
        2 * y * z - 2 * w * x,
        1 - 2 * x * x - 2 * y * y,
        0,
        0,
        0,
        0,
        1,
    };
    *dst = Mat4(values);
}

void Mat4::createOrthographic(float left, float right, float bottom, float top, float zNear, float zFar, Mat4* dst) {
    *dst = IDENTITY;
    dst->m[0] = 2 / (right - left);
    dst->m[5] = 2 / (top - bottom);
    dst->m[10] = 2 / (zNear - zFar);
    dst->m[12] = (left + right) / (left - right);
    dst->m[13] = (top + bottom) / (bottom - top);
    dst->m[14] = (zNear + zFar) / (zNear - zFar);
}

void Mat4::createLookAt(const Vec3& eye, const Vec3& target, const Vec3& up, Mat4* dst) {
    Vec3 upwards = up;
    upwards.normalize();
    Vec3 z = eye - target;
    z.normalize();
    Vec3 x;
    Vec3::cross(upwards, z, &x);
    x.normalize();
    Vec3 y;
    Vec3::cross(z, x, &y);
    y.normalize();

    const float values[16] = {
        x.x,         y.x,         z.x,         0, //
        x.y,         y.y,         z.y,         0, //
        x.z,         y.z,         z.z,         0, //
        -x.dot(eye), -y.dot(eye), -z.dot(eye), 1,
    };
    *dst = Mat4(values);
}

void Mat4::createLookAt(float eyeX, float eyeY, float eyeZ, float targetX, float targetY, float targetZ, float upX,
                        float upY, float upZ, Mat4* dst) {
    createLookAt({eyeX, eyeY, eyeZ}, {targetX, targetY, targetZ}, {upX, upY, upZ}, dst);
}

void Mat4::createPerspective(float fieldOfView, float aspectRatio, float zNear, float zFar, Mat4* dst) {
    const float halfAngle = fieldOfView * RADIANS_PER_DEGREE * 0.5f;
    if (std::fabs(std::fmod(halfAngle, HALF_PI)) < TOLERANCE)
        return;
    const float factor = 1 / std::tan(halfAngle);
    const float depth = 1 / (zFar - zNear);
    std::fill_n(dst->m, 16, 0.0f);
    dst->m[0] = (1 / aspectRatio) * factor;
    dst->m[5] = factor;
    dst->m[10] = -(zNear + zFar) * depth;
    dst->m[11] = -1;
    dst->m[14] = -2 * zFar * zNear * depth;
}

float Mat4::determinant() const {
    return Minors(m).determinant();
}

bool Mat4::inverse() {
    const Minors n(m);
    const float determinant = n.determinant();
    if (std::fabs(determinant) <= FLOAT_SMALL)
        return false;
    const float adjugate[16] = {
        m[5] * n.b5 - m[6] * n.b4 + m[7] * n.b3,     -m[1] * n.b5 + m[2] * n.b4 - m[3] * n.b3,
        m[13] * n.a5 - m[14] * n.a4 + m[15] * n.a3,  -m[9] * n.a5 + m[10] * n.a4 - m[11] * n.a3,
        -m[4] * n.b5 + m[6] * n.b2 - m[7] * n.b1,    m[0] * n.b5 - m[2] * n.b2 + m[3] * n.b1,
        -m[12] * n.a5 + m[14] * n.a2 - m[15] * n.a1, m[8] * n.a5 - m[10] * n.a2 + m[11] * n.a1,
        m[4] * n.b4 - m[5] * n.b2 + m[7] * n.b0,     -m[0] * n.b4 + m[1] * n.b2 - m[3] * n.b0,
        m[12] * n.a4 - m[13] * n.a2 + m[15] * n.a0,  -m[8] * n.a4 + m[9] * n.a2 - m[11] * n.a0,
        -m[4] * n.b3 + m[5] * n.b1 - m[6] * n.b0,    m[0] * n.b3 - m[1] * n.b1 + m[2] * n.b0,
        -m[12] * n.a3 + m[13] * n.a1 - m[14] * n.a0, m[8] * n.a3 - m[9] * n.a1 + m[10] * n.a0,
    };
    MathUtil::multiplyMatrix(adjugate, 1 / determinant, m);
    return true;
}

Mat4 Mat4::getInverse() const {
    Mat4 inverted = *this;
    inverted.inverse();
    return inverted;
}

bool Mat4::decompose(Vec3* scale, Quaternion* rotation, Vec3* translation) const {
    if (translation)
        *translation = {m[12], m[13], m[14]};
    if (!scale && !rotation)
        return true;

    const Vec3 x(m[0], m[1], m[2]);
    const Vec3 y(m[4], m[5], m[6]);
    const Vec3 z(m[8], m[9], m[10]);
    // A mirrored matrix is told apart by its determinant; the mirroring goes to the z axis.
    const Vec3 lengths(x.length(), y.length(), determinant() < 0 ? -z.length() : z.length());
    if (scale)
        *scale = lengths;
    if (!rotation)
        return true;
    if (lengths.x < FLOAT_SMALL || lengths.y < FLOAT_SMALL || std::fabs(lengths.z) < FLOAT_SMALL)
        return false;
    *rotation = rotationFromAxes(x / lengths.x, y / lengths.y, z / lengths.z);
    return true;
}

} // namespace engine
