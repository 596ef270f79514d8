#include "engine/renderer/LetterQuads.h"

#include "engine/core/Director.h"
#include "engine/core/Types.h"
#include "engine/platform/GLView.h"
#include "engine/renderer/FontAtlas.h"
#include "engine/renderer/FontAtlasCache.h"
#include "engine/renderer/LetterLayout.h"
#include "engine/renderer/PixelGrid.h"
#include "engine/renderer/TTFConfig.h"
#include "engine/renderer/Texture2D.h"
#include "engine/renderer/TextureAtlas.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

/// `scale` is how many pixels of the picture make a point.
V3F_C4B_T2F_Quad makeQuad(const Vec2& topLeft, const LetterDefinition& picture, const Texture2D& texture, float scale,
                          const Color4B& color) {
    const auto vertex = [&](float x, float y) {
        return V3F_C4B_T2F{Vec3(topLeft.x + x / scale, topLeft.y - y / scale, 0),
                           color,
                           {(picture.u + x) / static_cast<float>(texture.getPixelsWide()),
                            (picture.v + y) / static_cast<float>(texture.getPixelsHigh())}};
    };
    const float width = picture.width;
    const float height = picture.height;
    return {vertex(0, 0), vertex(0, height), vertex(width, 0), vertex(width, height)};
}

void paintPage(TextureAtlas& page, const Color4B& color) {
    V3F_C4B_T2F_Quad* quads = page.getQuads();
    std::for_each_n(quads, page.getTotalQuads(), [&color](V3F_C4B_T2F_Quad& quad) {
        quad.tl.colors = quad.bl.colors = quad.tr.colors = quad.br.colors = color;
    });
}

/// Pixels in a point of the design.
float getScreenScale() {
    const GLView* view = Director::getInstance()->getOpenGLView();
    return view ? view->getScaleX() : 1;
}

} // namespace

LetterQuads::LetterQuads() = default;

LetterQuads::~LetterQuads() = default;

void LetterQuads::clear() {
    m_pages.clear();
    m_places.clear();
    m_pictures = nullptr;
}

bool LetterQuads::arePicturesStale() const {
    return m_pictures && m_screenScale != getScreenScale();
}

bool LetterQuads::choosePictures(const RefPtr<FontAtlas>& font, const TTFConfig* config, const std::u16string& text) {
    m_screenScale = getScreenScale();
    m_pictureScale = Director::getInstance()->getContentScaleFactor();
    RefPtr<FontAtlas> pictures = font;
    const float zoom = m_screenScale / m_pictureScale;
    // Distance fields bear any scale.
    if (config && !config->distanceFieldEnabled && !isNearlySameScale(zoom, 1)) {
        const auto resize = [zoom](int size) { return std::max(static_cast<int>(std::lround(size * zoom)), 1); };
        TTFConfig resizedConfig = *config;
        resizedConfig.fontSize = resize(config->fontSize);
        resizedConfig.outlineSize = config->outlineSize > 0 ? resize(config->outlineSize) : 0;
        if (RefPtr<FontAtlas> resized = FontAtlasCache::getFontAtlasTTF(resizedConfig)) {
            resized->prepareLetterDefinitions(text);
            pictures = std::move(resized);
            m_pictureScale = m_screenScale;
        }
    }
    if (m_pictures != pictures) {
        m_pages.clear();
        m_pictures = std::move(pictures);
    }

    const std::size_t pagesBefore = m_pages.size();
    while (std::ssize(m_pages) < m_pictures->getPageCount()) {
        auto page = makeRef<TextureAtlas>();
        page->initWithTexture(m_pictures->getTexture(static_cast<int>(m_pages.size())), 0);
        m_pages.push_back(std::move(page));
    }
    return m_pages.size() > pagesBefore;
}

void LetterQuads::write(const std::u16string& text, const LetterLayout& layout, Cut cut, const Color4B& color) {
    const auto length = std::ssize(layout.letters);
    for (const RefPtr<TextureAtlas>& page : m_pages) {
        page->removeAllQuads();
        if (page->getCapacity() < length)
            page->resizeCapacity(length + length / 3); // room for a text that grows
    }
    m_places.assign(length, {});
    for (std::ptrdiff_t index = 0; index < length; ++index) {
        const LetterDefinition* found =
            layout.letters[index].definition ? m_pictures->findLetter(text[index]) : nullptr;
        if (!found)
            continue;
        LetterDefinition picture = *found;
        Vec2 topLeft = getTopLeft(layout, index, picture);
        if (cut == Cut::AT_BOX)
            cutToBox(layout, picture, topLeft.y);
        if (picture.width <= 0 || picture.height <= 0)
            continue;
        TextureAtlas& page = *m_pages[picture.textureId];
        if (page.getTotalQuads() < page.getCapacity()) { // else there was no memory
            m_places[index] = {picture.textureId, page.getTotalQuads()};
            const V3F_C4B_T2F_Quad quad = makeQuad(topLeft, picture, *page.getTexture(), m_pictureScale, color);
            page.updateQuad(&quad, page.getTotalQuads());
        }
    }
}

Vec2 LetterQuads::getTopLeft(const LetterLayout& layout, std::size_t index, const LetterDefinition& picture) const {
    // The pen and the line's top go to whole pixels: between them every letter would be blurred.
    const auto toPixel = [this](float points) { return std::ceil(points * m_pictureScale - 0.5f); };
    const LetterLayout::Letter& letter = layout.letters[index];
    const Vec2& line = layout.lines[letter.line].topLeft;
    return Vec2(toPixel(line.x + letter.penX) + picture.offsetX, toPixel(line.y) - picture.offsetY) / m_pictureScale;
}

void LetterQuads::cutToBox(const LetterLayout& layout, LetterDefinition& picture, float& top) const {
    const float bottom = top - picture.height / m_pictureScale;
    if (top > layout.top) {
        const float excess = (top - layout.top) * m_pictureScale;
        picture.v += excess;
        picture.height -= excess;
        top = layout.top;
    }
    if (bottom < layout.bottom)
        picture.height = std::max(top - layout.bottom, 0.0f) * m_pictureScale;
}

void LetterQuads::paint(const Color4B& color) {
    for (const RefPtr<TextureAtlas>& page : m_pages)
        paintPage(*page, color);
}

std::vector<RefPtr<TextureAtlas>> LetterQuads::copyPages(const Color4B& color) const {
    std::vector<RefPtr<TextureAtlas>> copies;
    for (const RefPtr<TextureAtlas>& page : m_pages) {
        auto copy = makeRef<TextureAtlas>();
        if (copy->initWithTexture(page->getTexture(), page->getTotalQuads())) {
            std::copy_n(page->getQuads(), page->getTotalQuads(), copy->getQuads());
            copy->increaseTotalQuadsWith(page->getTotalQuads());
            paintPage(*copy, color);
            copies.push_back(std::move(copy));
        }
    }
    return copies;
}

} // namespace engine
