#pragma once

#include "engine/core/Node.h"
#include "engine/core/TextureProtocol.h"
#include "engine/core/Types.h"
#include "engine/renderer/TrianglesCommand.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>

namespace engine {

class SpriteBatchNode;
class SpriteFrame;
class TextureAtlas;
struct PolygonInfo;

/// Shows a texture or a rectangle of it.
///
/// Below a `SpriteBatchNode` it doesn't draw itself: it keeps its quad in the batch node's texture atlas, and shows the
/// atlas's texture whatever its own. All its children are sprites then.
class Sprite : public Node, public TextureProtocol {
public:
    /// A sprite of size 0 with a white texture.
    static Sprite* create();
    /// Null when the file can't be loaded.
    static Sprite* create(const std::string& filename);
    static Sprite* createWithTexture(Texture2D* texture);
    static Sprite* createWithTexture(Texture2D* texture, const Rect& rect, bool rotated = false);
    /// Null for a null frame.
    static Sprite* createWithSpriteFrame(SpriteFrame* spriteFrame);

    Sprite();
    ~Sprite() override;

    /// @name Initialisers
    /// Rectangles are in points, from the texture's upper left corner. Those of a part that is stored turned have the
    /// size of the image the right way up.
    /// @{
    bool init() override;
    virtual bool initWithTexture(Texture2D* texture);
    virtual bool initWithTexture(Texture2D* texture, const Rect& rect);
    /// A null texture stands for a white one.
    virtual bool initWithTexture(Texture2D* texture, const Rect& rect, bool rotated);
    virtual bool initWithFile(const std::string& filename);
    virtual bool initWithFile(const std::string& filename, const Rect& rect);
    virtual bool initWithPolygon(const PolygonInfo& info);
    virtual bool initWithSpriteFrame(SpriteFrame* spriteFrame);
    /// False when `SpriteFrameCache` has no such frame.
    virtual bool initWithSpriteFrameName(const std::string& name);
    /// @}

    std::string getDescription() const override;

    /// @name Texture
    /// @{
    Texture2D* getTexture() const override { return m_texture.get(); }
    /// Keeps the rectangle. Null stands for a white texture.
    void setTexture(Texture2D* texture) override;
    /// Shows the whole picture, or nothing when the file can't be loaded.
    virtual void setTexture(const std::string& filename);

    const Rect& getTextureRect() const { return m_rect; }
    bool isTextureRectRotated() const { return m_rectRotated; }
    virtual void setTextureRect(const Rect& rect);
    /// `untrimmedSize` becomes the sprite's size.
    virtual void setTextureRect(const Rect& rect, bool rotated, const Size& untrimmedSize);

    void setFlippedY(bool flipped);
    /// For a part of a larger picture, which must meet the others even if it is thin.
    void setPartOfPicture() { m_partOfPicture = true; }

    const BlendFunc& getBlendFunc() const override { return m_blendFunc; }
    /// Holds until the next texture.
    void setBlendFunc(const BlendFunc& blendFunc) override { m_blendFunc = blendFunc; }
    void setOpacityModifyRGB(bool modify) override;
    bool isOpacityModifyRGB() const override { return m_opacityModifyRGB; }
    /// @}

    /// @name Frames
    /// Names that the caches don't hold leave the sprite as it is.
    /// @{
    virtual void setSpriteFrame(SpriteFrame* spriteFrame);
    virtual void setSpriteFrame(const std::string& name);
    virtual void setDisplayFrameWithAnimationName(const std::string& name, std::ptrdiff_t frameIndex);
    virtual bool isFrameDisplayed(SpriteFrame* spriteFrame) const;
    /// Describes what is shown when no frame was set.
    virtual SpriteFrame* getSpriteFrame() const;
    /// @}

    /// @name Below a batch node
    /// @{
    virtual SpriteBatchNode* getBatchNode() const { return m_batchNode; }
    /// Only enters or leaves batch mode: `SpriteBatchNode` places the quad.
    virtual void setBatchNode(SpriteBatchNode* batchNode);
    /// Null outside batch mode, and for a letter without a quad.
    TextureAtlas* getTextureAtlas() const { return m_textureAtlas; }
    void setTextureAtlas(TextureAtlas* textureAtlas) { m_textureAtlas = textureAtlas; }
    /// The quad's place in the atlas; -1 when it has none.
    std::ptrdiff_t getAtlasIndex() const { return m_atlasIndex; }
    void setAtlasIndex(std::ptrdiff_t atlasIndex) { m_atlasIndex = atlasIndex; }
    const V3F_C4B_T2F_Quad& getQuad() const { return m_quad; }

    /// Whether the quad must be computed anew.
    bool isDirty() const { return m_verticesDirty; }
    void setDirty(bool dirty) { m_verticesDirty = dirty; }
    /// Writes the quad into the atlas when it is dirty, and those of the children.
    void updateTransform() override;
    /// @}

    using Node::addChild;
    void addChild(Node* child, int localZOrder, int tag) override;
    void addChild(Node* child, int localZOrder, const std::string& name) override;
    void removeChild(Node* child, bool cleanup = true) override;
    void removeAllChildrenWithCleanup(bool cleanup) override;
    void reorderChild(Node* child, int localZOrder) override;
    void sortAllChildren() override;

    using Node::draw;
    void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) override;

protected:
    void updateColor() override;
    virtual void updateBlendFunc();
    virtual void setTextureCoords(const Rect& rect);
    virtual void setReorderChildDirtyRecursively();

    /// Places the quad's corners below `transform`, with the node's own z.
    void transformQuad(const Mat4& transform);

    // First what every drawing reads.
    bool m_insideBounds = true;    // result of the last visibility test
    bool m_shouldBeHidden = false; // by itself or by a sprite above it, in batch mode
    bool m_movedInBatch = false;   // by the last `updateTransform`, and with it all below
    bool m_opacityModifyRGB = false;
    bool m_rectRotated = false;
    bool m_flippedY = false;
    bool m_partOfPicture = false;
    BlendFunc m_blendFunc;
    RefPtr<Texture2D> m_texture;
    std::unique_ptr<PolygonInfo> m_polygon; // shown in place of the quad
    TrianglesCommand m_trianglesCommand;
    V3F_C4B_T2F_Quad m_quad;

    // In points.
    Rect m_rect;
    Vec2 m_offsetPosition; // lower left corner of the quad inside the node
    Vec2 m_unflippedOffsetPositionFromCenter;
    RefPtr<SpriteFrame> m_spriteFrame;

    SpriteBatchNode* m_batchNode = nullptr;
    TextureAtlas* m_textureAtlas = nullptr; // the batch node's
    std::ptrdiff_t m_atlasIndex = -1;
    Mat4 m_transformToBatch;

private:
    /// Puts a child that is about to be added into the atlas, in batch mode.
    void enterBatch(Node* child);
    void resetQuadVertices();
    void setVertexColors(const Color4B& color);
};

} // namespace engine
