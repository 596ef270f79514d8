#pragma once

#include "engine/core/Node.h"
#include "engine/core/TextureProtocol.h"
#include "engine/core/Types.h"
#include "engine/renderer/BatchCommand.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

namespace engine {

class Sprite;
class TextureAtlas;

/// Draws all sprites below it with one texture, in one call. Every node below it must be a sprite.
class SpriteBatchNode : public Node, public TextureProtocol {
public:
    static constexpr std::ptrdiff_t DEFAULT_CAPACITY = 29;

    /// The capacity, in sprites, grows by itself.
    static SpriteBatchNode* create(Texture2D* texture, std::ptrdiff_t capacity = DEFAULT_CAPACITY);

    SpriteBatchNode();
    ~SpriteBatchNode() override;

    bool init() override;
    virtual bool initWithTexture(Texture2D* texture, std::ptrdiff_t capacity);
    std::string getDescription() const override;

    TextureAtlas* getTextureAtlas() const { return m_textureAtlas.get(); }
    Texture2D* getTexture() const override;
    void setTexture(Texture2D* texture) override;
    const BlendFunc& getBlendFunc() const override { return m_blendFunc; }
    void setBlendFunc(const BlendFunc& blendFunc) override { m_blendFunc = blendFunc; }

    using Node::addChild;
    void addChild(Node* child, int localZOrder, int tag) override;
    void addChild(Node* child, int localZOrder, const std::string& name) override;
    void removeChild(Node* child, bool cleanup = true) override;
    void removeAllChildrenWithCleanup(bool cleanup) override;
    void reorderChild(Node* child, int localZOrder) override;
    void sortAllChildren() override;

    using Node::draw;
    using Node::visit;
    void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) override;
    void visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t parentFlags) override;

    /// @name For sprites in batch mode and labels
    /// @{
    /// Gives a sprite and those below it their places in the atlas. It need not be a child of this very node.
    void appendChild(Sprite* sprite);
    void removeSpriteFromAtlas(Sprite* sprite);
    void reorderBatch(bool reorder) { m_reorderChildDirty = reorder; }
    /// Puts a copy of the sprite's quad at that place of the atlas; the sprite doesn't become a child. Its own atlas
    /// index is -1 afterwards when there was no memory for the quad.
    void insertQuadFromSprite(Sprite* sprite, std::ptrdiff_t index);
    /// @}

private:
    void updateBlendFunc();
    /// False when there is no memory; the atlas is empty then.
    bool growAtlas();
    /// Gives the sprite and those below it the places from `curIndex` on, in drawing order.
    void updateAtlasIndex(Sprite* sprite, std::ptrdiff_t* curIndex);
    void place(Sprite* sprite, std::ptrdiff_t* curIndex);
    void swap(std::ptrdiff_t oldIndex, std::ptrdiff_t newIndex);

    RefPtr<TextureAtlas> m_textureAtlas;
    BlendFunc m_blendFunc;
    BatchCommand m_batchCommand;
    std::vector<Sprite*> m_descendants; // by atlas index
};

} // namespace engine
