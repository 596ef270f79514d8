#include "tests/gallery/scene/Pictures.h"

#include "tests/support/DrawnPicture.h"

#include <algorithm>
#include <cmath>
#include <functional>

using namespace engine;

namespace {

/// How far a point is outside a figure; negative inside. Points count from the picture's upper left corner.
using Shape = std::function<float(const Vec2&)>;

struct Layer {
    Shape shape;
    Color4F top; // the colours run from the top of the picture to its bottom
    Color4F bottom;
};

Shape disc(const Vec2& center, float radius) {
    return [=](const Vec2& point) { return std::hypot(point.x - center.x, point.y - center.y) - radius; };
}

Shape box(const Rect& rect, float radius = 0) {
    return [=](const Vec2& point) {
        const float x = std::abs(point.x - rect.getMinX() - rect.size.width / 2) - rect.size.width / 2 + radius;
        const float y = std::abs(point.y - rect.getMinY() - rect.size.height / 2) - rect.size.height / 2 + radius;
        return std::hypot(std::max(x, 0.0f), std::max(y, 0.0f)) + std::min(std::max(x, y), 0.0f) - radius;
    };
}

/// A roof with its ridge at `top`, as steep as 45 degrees.
Shape roof(const Vec2& top, float height) {
    return [=](const Vec2& point) {
        const float slope = (std::abs(point.x - top.x) - (point.y - top.y)) / std::sqrt(2.0f);
        return std::max(slope, point.y - top.y - height);
    };
}

Shape both(const Shape& a, const Shape& b) {
    return [=](const Vec2& point) { return std::max(a(point), b(point)); };
}

Color4F mix(const Color4F& a, const Color4F& b, float share) {
    const auto channel = [=](float from, float to) { return from + (to - from) * share; };
    return {channel(a.r, b.r), channel(a.g, b.g), channel(a.b, b.b), channel(a.a, b.a)};
}

Color4F over(const Color4F& upper, const Color4F& lower) {
    const float alpha = upper.a + lower.a * (1 - upper.a);
    if (alpha <= 0)
        return {};
    Color4F result = mix(lower, upper, upper.a / alpha);
    result.a = alpha;
    return result;
}

void paint(const char* name, int width, int height, const std::vector<Layer>& layers) {
    addPicture(name, width, height, [&](int x, int y) {
        const Vec2 point(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f);
        Color4F color;
        for (const Layer& layer : layers) {
            Color4F upper = mix(layer.top, layer.bottom, point.y / static_cast<float>(height));
            upper.a *= std::clamp(0.5f - layer.shape(point), 0.0f, 1.0f);
            color = over(upper, color);
        }
        return Color4B(color);
    });
}

Color4F rgb(int hex, float alpha = 1) {
    const auto channel = [=](int shift) { return static_cast<float>(hex >> shift & 0xFF) / 255; };
    return {channel(16), channel(8), channel(0), alpha};
}

/// A key with a rounded face on a darker edge, 40 x 36.
void paintKey(const char* name, const Color4F& edge, const Color4F& top, const Color4F& bottom, float depth) {
    paint(name, 40, 36, {{box({1, 3, 38, 32}, 9), edge, edge}, {box({1, 1 + 3 - depth, 38, 31}, 9), top, bottom}});
}

void paintThumb(const char* name, const Color4F& ring, const Color4F& face) {
    paint(name, 28, 28,
          {{disc({14, 15}, 13), rgb(0, 0.35f), rgb(0, 0.35f)},
           {disc({14, 13.5f}, 12.5f), ring, ring},
           {disc({14, 13.5f}, 8.5f), face, face}});
}

void paintHouse() {
    const Shape frame = box({0, 0, 120, 80}, 8);
    const Color4F wall = rgb(0xE8DCC8);
    const Color4F light = rgb(0xFFD25E);
    paint(gallery::pictures::HOUSE, 120, 80,
          {{frame, rgb(0x27406B), rgb(0xF0A27A)},
           {disc({94, 20}, 9), rgb(0xFFF3CF), rgb(0xFFF3CF)},
           {both(frame, disc({18, 130}, 74)), rgb(0x2F6B5A), rgb(0x2F6B5A)},
           {both(frame, disc({92, 142}, 82)), rgb(0x3E8A66), rgb(0x3E8A66)},
           {box({40, 40, 36, 26}), wall, wall},
           {roof({58, 18}, 24), rgb(0xB5483A), rgb(0xB5483A)},
           {box({46, 46, 9, 9}, 1), light, light},
           {box({62, 48, 9, 18}, 1), rgb(0x6B4A36), rgb(0x6B4A36)}});
}

void paintBell() {
    const Color4F white = rgb(0xFFFFFF);
    const Shape dome = both(disc({24, 22}, 9), box({0, 0, 48, 23}));
    paint(gallery::pictures::BELL, 48, 48,
          {{disc({24, 24}, 23.5f), rgb(0x3FC1A5), rgb(0x1F8A8C)},
           {disc({24, 12.5f}, 2.5f), white, white},
           {dome, white, white},
           {box({15, 22, 18, 9}), white, white},
           {box({11.5f, 29, 25, 4}, 2), white, white},
           {both(disc({24, 34}, 4), box({0, 34.5f, 48, 14})), white, white}});
}

} // namespace

void gallery::pictures::draw() {
    paint(CARD, 32, 32,
          {{box({0, 0, 32, 32}, 9), rgb(0x3A4660), rgb(0x3A4660)},
           {box({1, 1, 30, 30}, 8), rgb(0x2A3347), rgb(0x2A3347)}});
    paint(FRAME, 36, 36,
          {{box({0, 0, 36, 36}, 10), rgb(0xF2C14E), rgb(0xF2C14E)},
           {box({4, 4, 28, 28}, 6), rgb(0x35507A), rgb(0x35507A)},
           {disc({9, 9}, 2.5f), rgb(0xFFFFFF), rgb(0xFFFFFF)}});
    paintHouse();
    paintBell();
    paintKey(BUTTON, rgb(0x1B5E9E), rgb(0x4BA3F0), rgb(0x2F7FD0), 3);
    paintKey(BUTTON_PRESSED, rgb(0x1B5E9E), rgb(0x2465A8), rgb(0x2F7FD0), 0);
    paintKey(BUTTON_DISABLED, rgb(0x3B4353), rgb(0x5B6579), rgb(0x525B6D), 3);
    paint(TRACK, 160, 8, {{box({0, 0, 160, 8}, 4), rgb(0x151B28), rgb(0x4A566F)}});
    paint(PROGRESS, 160, 8, {{box({0, 0, 160, 8}, 4), rgb(0x5FE0B7), rgb(0x25A987)}});
    paintThumb(THUMB, rgb(0xFFFFFF), rgb(0x25A987));
    paintThumb(THUMB_HELD, rgb(0x9FF5DA), rgb(0xFFFFFF));
    paintThumb(THUMB_DISABLED, rgb(0x8C95A6), rgb(0x5B6579));
}
