#pragma once

#include <cmath>

namespace engine {

/// Points, sizes and rectangles whose components differ by less than this are equal (2^-23).
inline constexpr float FLOAT_EPSILON = 1.1920929e-7f;

/// Lengths and determinants below this count as zero.
inline constexpr float FLOAT_SMALL = 2e-37f;

/// A point or a 2D vector.
struct Vec2 {
    float x = 0;
    float y = 0;

    constexpr Vec2() = default;
    constexpr Vec2(float x, float y) : x(x), y(y) {}

    float length() const { return std::sqrt(x * x + y * y); }
    float distance(const Vec2& other) const { return Vec2(other.x - x, other.y - y).length(); }

    /// Scales to unit length; a vector too short to have a direction stays as it is.
    void normalize();

    /// Tolerant: see FLOAT_EPSILON. The operators == and != mean the same.
    bool equals(const Vec2& other) const {
        return std::fabs(x - other.x) < FLOAT_EPSILON && std::fabs(y - other.y) < FLOAT_EPSILON;
    }
    bool operator==(const Vec2& other) const { return equals(other); }

    constexpr Vec2 operator-() const { return {-x, -y}; }
    constexpr Vec2 operator+(const Vec2& v) const { return {x + v.x, y + v.y}; }
    constexpr Vec2 operator-(const Vec2& v) const { return {x - v.x, y - v.y}; }
    constexpr Vec2 operator*(float factor) const { return {x * factor, y * factor}; }
    constexpr Vec2 operator/(float divisor) const { return {x / divisor, y / divisor}; }
    constexpr Vec2& operator+=(const Vec2& v) { return *this = *this + v; }
    constexpr Vec2& operator-=(const Vec2& v) { return *this = *this - v; }
    constexpr Vec2& operator*=(float factor) { return *this = *this * factor; }
};

struct Size {
    float width = 0;
    float height = 0;

    constexpr Size() = default;
    constexpr Size(float width, float height) : width(width), height(height) {}

    constexpr void setSize(float newWidth, float newHeight) { *this = Size(newWidth, newHeight); }

    /// Tolerant: see FLOAT_EPSILON. The operators == and != mean the same.
    bool equals(const Size& other) const {
        return std::fabs(width - other.width) < FLOAT_EPSILON && std::fabs(height - other.height) < FLOAT_EPSILON;
    }
    bool operator==(const Size& other) const { return equals(other); }

    constexpr Size operator+(const Size& s) const { return {width + s.width, height + s.height}; }
    constexpr Size operator-(const Size& s) const { return {width - s.width, height - s.height}; }
    constexpr Size operator*(float factor) const { return {width * factor, height * factor}; }
    constexpr Size operator/(float divisor) const { return {width / divisor, height / divisor}; }
};

/// An axis-aligned rectangle; the origin is its corner with the smallest x and y.
struct Rect {
    Vec2 origin;
    Size size;

    constexpr Rect() = default;
    constexpr Rect(float x, float y, float width, float height) : origin(x, y), size(width, height) {}
    constexpr Rect(const Vec2& origin, const Size& size) : origin(origin), size(size) {}

    constexpr void setRect(float x, float y, float width, float height) { *this = Rect(x, y, width, height); }

    constexpr float getMinX() const { return origin.x; }
    constexpr float getMaxX() const { return origin.x + size.width; }
    constexpr float getMinY() const { return origin.y; }
    constexpr float getMaxY() const { return origin.y + size.height; }

    /// Tolerant: see FLOAT_EPSILON. The operators == and != mean the same.
    bool equals(const Rect& other) const { return origin.equals(other.origin) && size.equals(other.size); }
    bool operator==(const Rect& other) const { return equals(other); }

    /// Points on an edge are inside.
    bool containsPoint(const Vec2& point) const;

    /// Rectangles that only touch intersect too.
    bool intersectsRect(const Rect& other) const;
};

} // namespace engine
