#include "engine/renderer/TextureAtlas.h"

#include "engine/core/Director.h"
#include "engine/renderer/FrameDigest.h"
#include "engine/renderer/GLStateCache.h"
#include "engine/renderer/Renderer.h"
#include "engine/renderer/Texture2D.h"

#include <algorithm>

namespace engine {

TextureAtlas::TextureAtlas() = default;

TextureAtlas::~TextureAtlas() = default;

bool TextureAtlas::initWithTexture(Texture2D* texture, std::ptrdiff_t capacity) {
    m_totalQuads = 0;
    m_capacity = 0;
    if (!resizeCapacity(capacity)) {
        m_texture = nullptr;
        return false;
    }
    m_texture = texture;
    return true;
}

bool TextureAtlas::resizeCapacity(std::ptrdiff_t capacity) {
    if (capacity == m_capacity)
        return true;
    decltype(m_quads) quads(static_cast<V3F_C4B_T2F_Quad*>(std::calloc(capacity, sizeof(V3F_C4B_T2F_Quad))));
    const bool allocated = quads || capacity == 0;
    m_capacity = allocated ? capacity : 0;
    m_totalQuads = std::min(m_totalQuads, m_capacity);
    std::copy_n(m_quads.get(), m_totalQuads, quads.get());
    m_quads = std::move(quads);
    m_dirty = true;
    return allocated;
}

void TextureAtlas::setTexture(Texture2D* texture) {
    m_texture = texture;
}

V3F_C4B_T2F_Quad* TextureAtlas::getQuads() {
    m_dirty = true;
    return m_quads.get();
}

void TextureAtlas::updateQuad(const V3F_C4B_T2F_Quad* quad, std::ptrdiff_t index) {
    getQuads()[index] = *quad;
    m_totalQuads = std::max(index + 1, m_totalQuads);
}

void TextureAtlas::insertQuad(const V3F_C4B_T2F_Quad* quad, std::ptrdiff_t index) {
    V3F_C4B_T2F_Quad* quads = getQuads();
    std::copy_backward(quads + index, quads + m_totalQuads, quads + m_totalQuads + 1);
    quads[index] = *quad;
    ++m_totalQuads;
}

void TextureAtlas::removeQuadAtIndex(std::ptrdiff_t index) {
    V3F_C4B_T2F_Quad* quads = getQuads();
    std::copy(quads + index + 1, quads + m_totalQuads, quads + index);
    --m_totalQuads;
}

void TextureAtlas::upload() {
    if (!m_vertexArray.isCreated())
        m_vertexArray.create();
    const std::size_t indexedQuads = std::min<std::size_t>(m_capacity, VertexArray::MAX_QUADS);
    if (m_indexedQuads < indexedQuads) {
        m_vertexArray.setQuadIndices(indexedQuads);
        m_indexedQuads = indexedQuads;
    }
    m_vertexArray.setVertices(&m_quads[0].tl, m_totalQuads * 4);
    m_dirty = false;
}

void TextureAtlas::drawNumberOfQuads(std::ptrdiff_t quadCount, std::ptrdiff_t start) {
    if (quadCount <= 0)
        return;
    if (m_dirty)
        upload();
    GLStateCache::bindTexture2D(m_texture->getName());
    Renderer* renderer = Director::getInstance()->getRenderer();
    constexpr std::ptrdiff_t MAX_QUADS = VertexArray::MAX_QUADS;
    for (const std::ptrdiff_t end = start + quadCount; start < end;) {
        // 16-bit indices reach one block of quads at a time.
        const std::ptrdiff_t block = start / MAX_QUADS * MAX_QUADS;
        const std::ptrdiff_t count = std::min(end, block + MAX_QUADS) - start;
        m_vertexArray.bind(block * 4);
        m_vertexArray.draw((start - block) * VertexArray::INDICES_PER_QUAD, count * VertexArray::INDICES_PER_QUAD);
        renderer->addDrawCall(count * VertexArray::INDICES_PER_QUAD);
        start += count;
    }
    VertexArray::unbind();
}

void TextureAtlas::describe(const Mat4& modelView) const {
    FrameDigest::noteTexture(m_texture->getName());
    FrameDigest::note(m_quads.get(), m_totalQuads * sizeof m_quads[0]);
    FrameDigest::notePlace(modelView, &m_quads[0].tl, m_totalQuads * 4);
}

std::string TextureAtlas::getDescription() const {
    return "<TextureAtlas | totalQuads = " + std::to_string(m_totalQuads) + ">";
}

} // namespace engine
