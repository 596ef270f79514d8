#include "engine/renderer/LabelAtlas.h"

#include "engine/core/Director.h"
#include "engine/core/StringUtils.h"
#include "engine/renderer/Texture2D.h"
#include "engine/renderer/TextureAtlas.h"

namespace engine {

LabelAtlas* LabelAtlas::create() {
    return makeRef<LabelAtlas>().autorelease();
}

bool LabelAtlas::initWithString(const std::string& text, Texture2D* texture, int itemWidth, int itemHeight,
                                int startChar) {
    if (!initWithTexture(texture, itemWidth, itemHeight, static_cast<int>(text.size())))
        return false;
    m_mapStartChar = startChar;
    setString(text);
    return true;
}

std::string LabelAtlas::getDescription() const {
    return StringUtils::format("<LabelAtlas | Tag = %d, Label = '%s'>", getTag(), m_string.c_str());
}

void LabelAtlas::setString(const std::string& text) {
    const auto length = std::ssize(text);
    const bool fits = length <= m_textureAtlas->getTotalQuads() || m_textureAtlas->resizeCapacity(length);
    m_string = fits ? text : std::string();
    updateAtlasValues();
    m_quadsToDraw = std::ssize(m_string);
    setContentSize(Size(static_cast<float>(m_quadsToDraw * m_itemWidth), static_cast<float>(m_itemHeight)));
}

void LabelAtlas::updateAtlasValues() {
    if (m_itemsPerRow == 0 || m_string.empty())
        return;
    const auto pixelsWide = static_cast<float>(getTexture()->getPixelsWide());
    const auto pixelsHigh = static_cast<float>(getTexture()->getPixelsHigh());
    const float scale = m_ignoreContentScaleFactor ? 1 : m_director->getContentScaleFactor();
    const auto width = static_cast<float>(m_itemWidth);
    const auto height = static_cast<float>(m_itemHeight);
    const Size cell(width * scale / pixelsWide, height * scale / pixelsHigh);

    Color4B color(m_displayedColor);
    color.a = m_displayedOpacity;

    V3F_C4B_T2F_Quad* quad = m_textureAtlas->getQuads();
    float x = 0;
    for (const char character : m_string) {
        const auto index = static_cast<std::uint8_t>(character - m_mapStartChar);
        const float left = cell.width * static_cast<float>(index % m_itemsPerRow);
        const float top = cell.height * static_cast<float>(index / m_itemsPerRow);
        *quad++ = {{{x, height, 0}, color, {left, top}},
                   {{x, 0, 0}, color, {left, top + cell.height}},
                   {{x + width, height, 0}, color, {left + cell.width, top}},
                   {{x + width, 0, 0}, color, {left + cell.width, top + cell.height}}};
        x += width;
    }
    const std::ptrdiff_t missing = std::ssize(m_string) - m_textureAtlas->getTotalQuads();
    if (missing > 0)
        m_textureAtlas->increaseTotalQuadsWith(missing);
}

void LabelAtlas::updateColor() {
    if (!m_textureAtlas || m_string.empty())
        return;
    const Color4B color = getVertexColor();
    V3F_C4B_T2F_Quad* quads = m_textureAtlas->getQuads();
    for (std::size_t i = 0; i < m_string.size(); ++i)
        quads[i].tl.colors = quads[i].bl.colors = quads[i].tr.colors = quads[i].br.colors = color;
}

} // namespace engine
