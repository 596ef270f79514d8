#include "engine/renderer/LabelLetter.h"

#include "engine/renderer/TextureAtlas.h"

namespace engine {

LabelLetter* LabelLetter::create() {
    auto letter = makeRef<LabelLetter>();
    return letter->init() ? letter.autorelease() : nullptr;
}

LabelLetter::LabelLetter() = default;

LabelLetter::~LabelLetter() = default;

void LabelLetter::draw(Renderer*, const Mat4&, std::uint32_t) {}

void LabelLetter::updateTransform() {
    if (m_dirty) {
        transformQuad(getNodeToParentTransform());
        if (m_textureAtlas && m_atlasIndex != -1) {
            m_textureAtlas->updateQuad(&m_quad, m_atlasIndex);
        }
        m_recursiveDirty = false;
        setDirty(false);
    }
    Node::updateTransform();
}

} // namespace engine
