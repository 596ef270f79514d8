#pragma once

#include <cmath>

namespace engine {

struct Vec3 {
    float x = 0;
    float y = 0;
    float z = 0;

    constexpr Vec3() = default;
    constexpr Vec3(float x, float y, float z) : x(x), y(y), z(z) {}

    float length() const { return std::sqrt(dot(*this)); }

    constexpr float dot(const Vec3& v) const { return x * v.x + y * v.y + z * v.z; }
    static constexpr float dot(const Vec3& v1, const Vec3& v2) { return v1.dot(v2); }

    /// dst = v1 x v2
    static void cross(const Vec3& v1, const Vec3& v2, Vec3* dst);
    /// dst = v1 - v2
    static void subtract(const Vec3& v1, const Vec3& v2, Vec3* dst);

    /// Scales to unit length; a vector too short to have a direction stays as it is.
    void normalize();

    /// Exact, unlike that of points in the plane.
    constexpr bool operator==(const Vec3& other) const = default;

    constexpr Vec3 operator-() const { return {-x, -y, -z}; }
    constexpr Vec3 operator+(const Vec3& v) const { return {x + v.x, y + v.y, z + v.z}; }
    constexpr Vec3 operator-(const Vec3& v) const { return {x - v.x, y - v.y, z - v.z}; }
    constexpr Vec3 operator*(float factor) const { return {x * factor, y * factor, z * factor}; }
    constexpr Vec3 operator/(float divisor) const { return {x / divisor, y / divisor, z / divisor}; }
    constexpr Vec3& operator+=(const Vec3& v) { return *this = *this + v; }
    constexpr Vec3& operator-=(const Vec3& v) { return *this = *this - v; }
    constexpr Vec3& operator*=(float factor) { return *this = *this * factor; }
};

} // namespace engine
