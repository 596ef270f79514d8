#pragma once

#include "engine/core/LayerColor.h"

namespace engine {

/// A rectangle whose colour runs from a start colour, which is the node's own, to an end colour.
class LayerGradient : public LayerColor {
public:
    /// As large as the window, and black.
    static LayerGradient* create();

    LayerGradient();
    ~LayerGradient() override;

    bool init() override;
    /// The vector points from the start to the end; its length doesn't matter, but with (0, 0) all has the start
    /// colour.
    bool initWithColor(const Color4B& start, const Color4B& end, const Vec2& vector);
    std::string getDescription() const override;

    void setStartColor(const Color3B& color) { setColor(color); }
    void setEndColor(const Color3B& color);
    void setVector(const Vec2& vector);

protected:
    void updateColor() override;

private:
    Color3B m_endColor = Color3B::BLACK;
    std::uint8_t m_startOpacity = 255;
    std::uint8_t m_endOpacity = 255;
    Vec2 m_alongVector{0, -1};
};

} // namespace engine
