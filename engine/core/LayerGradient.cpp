#include "engine/core/LayerGradient.h"

#include <cmath>
#include <numbers>

namespace engine {

LayerGradient* LayerGradient::create() {
    auto layer = makeRef<LayerGradient>();
    return layer->init() ? layer.autorelease() : nullptr;
}

LayerGradient::LayerGradient() = default;
LayerGradient::~LayerGradient() = default;

bool LayerGradient::init() {
    return initWithColor(Color4B::BLACK, Color4B::BLACK, Vec2(0, -1));
}

bool LayerGradient::initWithColor(const Color4B& start, const Color4B& end, const Vec2& vector) {
    // First, for the base class computes the corners' colours.
    m_endColor = Color3B(end.r, end.g, end.b);
    m_startOpacity = start.a;
    m_endOpacity = end.a;
    m_alongVector = vector;
    return LayerColor::initWithColor(Color4B(start.r, start.g, start.b, 255));
}

std::string LayerGradient::getDescription() const {
    return "<LayerGradient | Tag = " + std::to_string(m_tag) + ">";
}

void LayerGradient::setEndColor(const Color3B& color) {
    m_endColor = color;
    updateColor();
}

void LayerGradient::setVector(const Vec2& vector) {
    m_alongVector = vector;
    updateColor();
}

void LayerGradient::updateColor() {
    LayerColor::updateColor();
    const float length = m_alongVector.length();
    if (length == 0)
        return;
    // Stretched so that, whatever the direction, the outermost corners get the full start and end colours.
    constexpr float C = std::numbers::sqrt2_v<float>;
    const Vec2 direction = m_alongVector / length;
    const Vec2 u = direction * (C / (std::fabs(direction.x) + std::fabs(direction.y)));

    const float opacity = m_displayedOpacity / 255.0f;
    const Color4F start(m_displayedColor.r / 255.0f, m_displayedColor.g / 255.0f, m_displayedColor.b / 255.0f,
                        opacity * m_startOpacity / 255);
    const Color4F end(m_endColor.r / 255.0f, m_endColor.g / 255.0f, m_endColor.b / 255.0f,
                      opacity * m_endOpacity / 255);
    const auto mix = [&](float startShare) {
        return Color4F(end.r + (start.r - end.r) * startShare, end.g + (start.g - end.g) * startShare,
                       end.b + (start.b - end.b) * startShare, end.a + (start.a - end.a) * startShare);
    };
    m_squareColors[BOTTOM_LEFT] = mix((C + u.x + u.y) / (2 * C));
    m_squareColors[BOTTOM_RIGHT] = mix((C - u.x + u.y) / (2 * C));
    m_squareColors[TOP_LEFT] = mix((C + u.x - u.y) / (2 * C));
    m_squareColors[TOP_RIGHT] = mix((C - u.x - u.y) / (2 * C));
}

} // namespace engine
