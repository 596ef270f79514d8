#pragma once

#include "engine/core/MathUtil.h"
#include "engine/core/Vec3.h"
#include "engine/core/Vec4.h"

namespace engine {

struct Quaternion;

/// A 4 x 4 matrix for column vectors: (a * b) applied to v is a applied to (b applied to v).
struct Mat4 {
    /// Column-major: row r of column c is m[c * 4 + r]; the translation is m[12], m[13], m[14].
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    static const Mat4 IDENTITY;

    constexpr Mat4() = default;
    /// Copies 16 floats in column-major order.
    explicit Mat4(const float* values) { std::memcpy(m, values, sizeof m); }

    /// Each writes the whole of `dst`.
    static void createTranslation(float x, float y, float z, Mat4* dst);
    /// The quaternion must have unit length.
    static void createRotation(const Quaternion& rotation, Mat4* dst);
    static void createOrthographic(float left, float right, float bottom, float top, float zNear, float zFar,
                                   Mat4* dst);
    static void createLookAt(const Vec3& eye, const Vec3& target, const Vec3& up, Mat4* dst);
    static void createLookAt(float eyeX, float eyeY, float eyeZ, float targetX, float targetY, float targetZ, float upX,
                             float upY, float upZ, Mat4* dst);
    /// The field of view is in degrees. One of 0 or 180 shows nothing: `dst` is then left as it was.
    static void createPerspective(float fieldOfView, float aspectRatio, float zNear, float zFar, Mat4* dst);

    /// this = this x matrix
    void multiply(const Mat4& matrix) { multiply(*this, matrix, this); }
    /// dst = m1 x m2; `dst` may be one of them.
    static void multiply(const Mat4& m1, const Mat4& m2, Mat4* dst) { MathUtil::multiplyMatrix(m1.m, m2.m, dst->m); }
    Mat4 operator*(const Mat4& matrix) const {
        Mat4 product;
        multiply(*this, matrix, &product);
        return product;
    }

    /// this = this x translation
    void translate(float x, float y, float z) {
        const float offset[4] = {x, y, z, 1};
        MathUtil::transformVec4(m, offset, m + 12);
    }
    void transpose() { MathUtil::transposeMatrix(m, m); }

    float determinant() const;
    /// False, with the matrix unchanged, when it has no inverse.
    bool inverse();
    /// The inverse, or an unchanged copy when there is none.
    Mat4 getInverse() const;

    /// Takes the matrix apart; any output may be null. False, with the rotation unwritten, when a
    /// rotation is wanted of a matrix that flattens an axis.
    bool decompose(Vec3* scale, Quaternion* rotation, Vec3* translation) const;
    bool getRotation(Quaternion* rotation) const { return decompose(nullptr, rotation, nullptr); }

    /// A point has w = 1, a direction w = 0. The result is not divided by its fourth component.
    void transformVector(float x, float y, float z, float w, Vec3* dst) const {
        float product[3];
        MathUtil::transformVec4(m, x, y, z, w, product);
        *dst = {product[0], product[1], product[2]};
    }
    /// Transforms a direction.
    void transformVector(const Vec3& v, Vec3* dst) const { transformVector(v.x, v.y, v.z, 0, dst); }
    void transformVector(const Vec4& v, Vec4* dst) const {
        const float vector[4] = {v.x, v.y, v.z, v.w};
        float product[4];
        MathUtil::transformVec4(m, vector, product);
        *dst = {product[0], product[1], product[2], product[3]};
    }
    void transformVector(Vec4* v) const { transformVector(*v, v); }

    bool operator==(const Mat4& other) const = default;
};

inline constexpr Mat4 Mat4::IDENTITY{};

} // namespace engine
