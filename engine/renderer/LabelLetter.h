#pragma once

#include "engine/renderer/Sprite.h"

namespace engine {

/// One letter of a label, for moving, turning and colouring it apart from the others. It draws nothing itself, but
/// keeps its quad among those of the label up to date. Made by `Label::getLetter`.
class LabelLetter : public Sprite {
public:
    static LabelLetter* create();

    LabelLetter();
    ~LabelLetter() override;

    /// Shows what a quad of the label shows, in the same place, and looks after that quad from now on.
    void takeQuad(TextureAtlas& page, std::ptrdiff_t atlasIndex);
    /// How far it was moved from there.
    Vec2 getMove() const { return getPosition() - m_home; }
    void move(const Vec2& way) { setPosition(m_home + way); }
    /// Leaves the quad to the label. It must be called before that quad goes.
    void releaseQuad();

    using Sprite::draw;
    void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) override;
    void updateTransform() override;

private:
    Vec2 m_home;
};

} // namespace engine
