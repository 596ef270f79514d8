#pragma once

#include "engine/renderer/Sprite.h"

namespace engine {

/// One letter of a label, for moving, turning and colouring it apart from the others. It draws nothing itself: what
/// changes is its quad among those of the label. Made by `Label::getLetter`.
class LabelLetter : public Sprite {
public:
    /// A letter without a picture, such as a space.
    static LabelLetter* create();
    static LabelLetter* createWithTexture(Texture2D* texture, const Rect& rect, bool rotated);

    LabelLetter();
    ~LabelLetter() override;

    /// Chooses the quad that the letter keeps up to date. A null atlas or an index of -1 stands for none.
    void setQuad(TextureAtlas* textureAtlas, std::ptrdiff_t atlasIndex);

    using Sprite::draw;
    void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) override;
    void updateTransform() override;

protected:
    void updateColor() override;

private:
    friend class Label; // has the letters put their colours into new quads
};

} // namespace engine
