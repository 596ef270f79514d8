#pragma once

#include "engine/core/BlendProtocol.h"
#include "engine/core/Color.h"
#include "engine/core/Layer.h"
#include "engine/core/Types.h"
#include "engine/core/Vec3.h"
#include "engine/renderer/CustomCommand.h"
#include "engine/renderer/VertexBuffer.h"

#include <array>

namespace engine {

/// A rectangle of one colour.
class LayerColor : public Layer, public BlendProtocol {
public:
    /// As large as the window, and transparent.
    static LayerColor* create();
    /// As large as the window.
    static LayerColor* create(const Color4B& color);

    LayerColor();
    ~LayerColor() override;

    bool init() override;
    bool initWithColor(const Color4B& color);
    bool initWithColor(const Color4B& color, float width, float height);
    std::string getDescription() const override;

    void setContentSize(const Size& contentSize) override;

    using Layer::draw;
    void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) override;

    void setBlendFunc(const BlendFunc& blendFunc) override { m_blendFunc = blendFunc; }
    const BlendFunc& getBlendFunc() const override { return m_blendFunc; }

protected:
    enum Corner { BOTTOM_LEFT, BOTTOM_RIGHT, TOP_LEFT, TOP_RIGHT, CORNER_COUNT };

    void updateColor() override;

    std::array<Color4F, CORNER_COUNT> m_squareColors;

private:
    struct Vertex {
        Vec3 position; // in eye space
        Color4F color;
    };

    void onDraw();

    BlendFunc m_blendFunc = BlendFunc::ALPHA_PREMULTIPLIED;
    std::array<Vec2, CORNER_COUNT> m_squareVertices;
    std::array<Vertex, CORNER_COUNT> m_drawnVertices;
    Mat4 m_drawTransform; // that they were queued with
    VertexBuffer m_vertexBuffer;
    CustomCommand m_customCommand;
};

} // namespace engine
