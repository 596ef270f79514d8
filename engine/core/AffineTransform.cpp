#include "engine/core/AffineTransform.h"

#include "engine/core/Mat4.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

template <typename Transform>
Rect boundsOfCorners(const Rect& rect, Transform&& transform) {
    const Vec2 corners[4] = {
        transform(Vec2(rect.getMinX(), rect.getMinY())),
        transform(Vec2(rect.getMaxX(), rect.getMinY())),
        transform(Vec2(rect.getMinX(), rect.getMaxY())),
        transform(Vec2(rect.getMaxX(), rect.getMaxY())),
    };
    Vec2 low = corners[0];
    Vec2 high = corners[0];
    for (const Vec2& corner : corners) {
        low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
        high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

} // namespace

Vec2 pointApplyAffineTransform(const Vec2& point, const AffineTransform& t) {
    const double x = point.x;
    const double y = point.y;
    return {static_cast<float>(t.a * x + t.c * y + t.tx), static_cast<float>(t.b * x + t.d * y + t.ty)};
}

Rect rectApplyAffineTransform(const Rect& rect, const AffineTransform& transform) {
    return boundsOfCorners(rect, [&](const Vec2& corner) { return pointApplyAffineTransform(corner, transform); });
}

Rect rectApplyTransform(const Rect& rect, const Mat4& transform) {
    return boundsOfCorners(rect, [&](const Vec2& corner) {
        Vec3 moved;
        transform.transformVector(corner.x, corner.y, 0, 1, &moved);
        return Vec2(moved.x, moved.y);
    });
}

AffineTransform affineTransformTranslate(const AffineTransform& t, float dx, float dy) {
    return {t.a, t.b, t.c, t.d, t.tx + t.a * dx + t.c * dy, t.ty + t.b * dx + t.d * dy};
}

AffineTransform affineTransformRotate(const AffineTransform& t, float angle) {
    const float s = std::sin(angle);
    const float k = std::cos(angle);
    return {t.a * k + t.c * s, t.b * k + t.d * s, t.c * k - t.a * s, t.d * k - t.b * s, t.tx, t.ty};
}

AffineTransform affineTransformConcat(const AffineTransform& t1, const AffineTransform& t2) {
    return {t1.a * t2.a + t1.b * t2.c, t1.a * t2.b + t1.b * t2.d,           t1.c * t2.a + t1.d * t2.c,
            t1.c * t2.b + t1.d * t2.d, t1.tx * t2.a + t1.ty * t2.c + t2.tx, t1.tx * t2.b + t1.ty * t2.d + t2.ty};
}

AffineTransform affineTransformInvert(const AffineTransform& t) {
    const float k = 1 / (t.a * t.d - t.b * t.c);
    return {t.d * k, -t.b * k, -t.c * k, t.a * k, k * (t.c * t.ty - t.d * t.tx), k * (t.b * t.tx - t.a * t.ty)};
}

void affineTransformFromMat4(const float* m, AffineTransform* dst) {
    *dst = {m[0], m[1], m[4], m[5], m[12], m[13]};
}

} // namespace engine
