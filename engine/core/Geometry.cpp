#include "engine/core/Geometry.h"

namespace engine {

void Vec2::normalize() {
    const float squared = x * x + y * y;
    if (squared == 1.0f)
        return;
    const float length = std::sqrt(squared);
    if (length < FLOAT_SMALL)
        return;
    *this *= 1.0f / length;
}

bool Rect::containsPoint(const Vec2& point) const {
    return point.x >= getMinX() && point.x <= getMaxX() && point.y >= getMinY() && point.y <= getMaxY();
}

bool Rect::intersectsRect(const Rect& other) const {
    return !(getMaxX() < other.getMinX() || other.getMaxX() < getMinX() || getMaxY() < other.getMinY() ||
             other.getMaxY() < getMinY());
}

} // namespace engine
