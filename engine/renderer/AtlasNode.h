#pragma once

#include "engine/core/Node.h"
#include "engine/core/TextureProtocol.h"
#include "engine/core/Types.h"
#include "engine/renderer/QuadCommand.h"

#include <cstddef>
#include <cstdint>

namespace engine {

class TextureAtlas;

/// Draws quads that show cells of a texture, which is a grid of them. Subclasses fill the quads.
class AtlasNode : public Node, public TextureProtocol {
public:
    AtlasNode();
    ~AtlasNode() override;

    /// Cells are in points. False when they have no size, or there is no memory for the items.
    bool initWithTexture(Texture2D* texture, int tileWidth, int tileHeight, int itemsToRender);

    /// Fills the quads anew.
    virtual void updateAtlasValues() {}

    Texture2D* getTexture() const override;
    void setTexture(Texture2D* texture) override;
    const BlendFunc& getBlendFunc() const override { return m_blendFunc; }
    void setBlendFunc(const BlendFunc& blendFunc) override { m_blendFunc = blendFunc; }

    void setOpacity(std::uint8_t opacity) override;
    /// The colour as it was set, before opacity is multiplied in.
    const Color3B& getColor() const override;
    void setColor(const Color3B& color) override;
    void setOpacityModifyRGB(bool modify) override;
    bool isOpacityModifyRGB() const override { return m_opacityModifyRGB; }

    /// Measures the texture in pixels.
    void setIgnoreContentScaleFactor(bool ignore) { m_ignoreContentScaleFactor = ignore; }

    using Node::draw;
    void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) override;

protected:
    void updateBlendFunc();
    void calculateMaxItems();

    int m_itemsPerRow = 0;
    int m_itemsPerColumn = 0;
    int m_itemWidth = 0;  // points
    int m_itemHeight = 0; // points
    RefPtr<TextureAtlas> m_textureAtlas;
    std::ptrdiff_t m_quadsToDraw = 0;
    bool m_opacityModifyRGB = false;
    bool m_ignoreContentScaleFactor = false;

private:
    Color3B m_colorUnmodified;
    BlendFunc m_blendFunc;
    QuadCommand m_quadCommand;
};

} // namespace engine
