#include "engine/renderer/LabelLetter.h"

#include "engine/renderer/TextureAtlas.h"

namespace engine {

LabelLetter* LabelLetter::create() {
    auto letter = makeRef<LabelLetter>();
    return letter->init() ? letter.autorelease() : nullptr;
}

LabelLetter::LabelLetter() = default;

LabelLetter::~LabelLetter() = default;

void LabelLetter::takeQuad(TextureAtlas& page, std::ptrdiff_t atlasIndex) {
    const V3F_C4B_T2F_Quad& quad = page.getQuads()[atlasIndex];
    const Vec3& topLeft = quad.tl.vertices;
    const Size size(quad.tr.vertices.x - topLeft.x, topLeft.y - quad.bl.vertices.y);
    setTexture(page.getTexture());
    setTextureAtlas(&page);
    setAtlasIndex(atlasIndex);
    setTextureRect(Rect(Vec2(), size));
    // The picture may have another scale than the rectangle.
    m_quad.tl.texCoords = quad.tl.texCoords;
    m_quad.bl.texCoords = quad.bl.texCoords;
    m_quad.tr.texCoords = quad.tr.texCoords;
    m_quad.br.texCoords = quad.br.texCoords;
    m_home = Vec2(topLeft.x + size.width / 2, topLeft.y - size.height / 2);
    setPosition(m_home);
    setDirty(true); // the letter may be turned, scaled or coloured, which the new quad doesn't know
}

void LabelLetter::releaseQuad() {
    setTextureAtlas(nullptr);
    setAtlasIndex(-1);
}

void LabelLetter::draw(Renderer*, const Mat4&, std::uint32_t) {}

void LabelLetter::updateTransform() {
    if (isDirty()) {
        transformQuad(getNodeToParentTransform());
        if (m_textureAtlas && m_atlasIndex != -1)
            m_textureAtlas->updateQuad(&m_quad, m_atlasIndex);
        setDirty(false);
    }
    Node::updateTransform();
}

} // namespace engine
