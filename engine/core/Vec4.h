#pragma once

namespace engine {

struct Vec4 {
    float x = 0;
    float y = 0;
    float z = 0;
    float w = 0;

    constexpr Vec4() = default;
    constexpr Vec4(float x, float y, float z, float w) : x(x), y(y), z(z), w(w) {}

    constexpr void scale(float factor) { *this = *this * factor; }

    constexpr bool operator==(const Vec4& other) const = default;

    constexpr Vec4 operator-() const { return {-x, -y, -z, -w}; }
    constexpr Vec4 operator+(const Vec4& v) const { return {x + v.x, y + v.y, z + v.z, w + v.w}; }
    constexpr Vec4 operator-(const Vec4& v) const { return {x - v.x, y - v.y, z - v.z, w - v.w}; }
    constexpr Vec4 operator*(float factor) const { return {x * factor, y * factor, z * factor, w * factor}; }
    constexpr Vec4 operator/(float divisor) const { return {x / divisor, y / divisor, z / divisor, w / divisor}; }
};

} // namespace engine
