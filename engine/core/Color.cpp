#include "engine/core/Color.h"

#include <cmath>

namespace engine {

namespace {

std::uint8_t toByte(float channel) {
    const float value = channel * 255.0f;
    if (value >= 255.0f)
        return 255;
    return value > 0 ? static_cast<std::uint8_t>(value) : 0; // not-a-number is 0 too
}

bool equalsByte(std::uint8_t byte, float channel) {
    return std::trunc(channel * 255.0f) == static_cast<float>(byte);
}

} // namespace

Color4B::Color4B(const Color4F& color)
    : r(toByte(color.r)),
      g(toByte(color.g)),
      b(toByte(color.b)),
      a(toByte(color.a)) {}

bool Color4B::operator==(const Color4F& color) const {
    return equalsByte(r, color.r) && equalsByte(g, color.g) && equalsByte(b, color.b) && equalsByte(a, color.a);
}

bool Color4F::operator==(const Color4B& color) const {
    return r == color.r / 255.0f && g == color.g / 255.0f && b == color.b / 255.0f && a == color.a / 255.0f;
}

} // namespace engine
