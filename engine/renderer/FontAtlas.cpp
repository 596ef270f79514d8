#include "engine/renderer/FontAtlas.h"

#include "engine/core/Director.h"
#include "engine/renderer/DistanceField.h"
#include "engine/renderer/FontAtlasCache.h"
#include "engine/renderer/FontFreeType.h"
#include "engine/renderer/Texture2D.h"

#include <algorithm>
#include <iconv.h>

namespace engine {

namespace {

/// Clear pixels on each side of a letter, so that filtering at its edge never meets a neighbour.
constexpr int LETTER_EDGE = 1;

const iconv_t NO_CONVERTER = reinterpret_cast<iconv_t>(-1);

} // namespace

FontAtlas::FontAtlas(Font& font)
    : m_font(&font),
      m_freeTypeFont(dynamic_cast<FontFreeType*>(&font)),
      m_converter(NO_CONVERTER) {
    if (!m_freeTypeFont)
        return;
    m_lineHeight = static_cast<float>(font.getFontMaxHeight());
    m_fontAscender = m_freeTypeFont->getFontAscender();
    m_bytesPerPixel = 1;
    if (m_freeTypeFont->getOutlineSize() > 0) {
        m_bytesPerPixel = 2;
        m_lineHeight += 2 * m_freeTypeFont->getOutlineSize();
    }
    if (m_freeTypeFont->isDistanceFieldEnabled())
        m_letterPadding = 2 * DISTANCE_FIELD_SPREAD;
    m_currentPageData.resize(std::size_t{PAGE_SIZE} * PAGE_SIZE * m_bytesPerPixel);
    openPage();
}

FontAtlas::~FontAtlas() {
    FontAtlasCache::forget(this);
    if (m_converter != NO_CONVERTER)
        iconv_close(m_converter);
}

void FontAtlas::addLetterDefinition(char16_t unit, const LetterDefinition& definition) {
    LetterDefinition& letter = m_letters[unit];
    letter = definition;
    if (unit < m_asciiLetters.size())
        m_asciiLetters[unit] = &letter;
}

const LetterDefinition* FontAtlas::findDefinition(char16_t unit) const {
    if (unit < m_asciiLetters.size())
        return m_asciiLetters[unit];
    const auto found = m_letters.find(unit);
    return found == m_letters.end() ? nullptr : &found->second;
}

bool FontAtlas::getLetterDefinitionForChar(char16_t unit, LetterDefinition& definition) const {
    const LetterDefinition* letter = findDefinition(unit);
    if (!letter)
        return false;
    definition = *letter;
    return letter->valid;
}

const LetterDefinition* FontAtlas::findLetter(char16_t unit) const {
    const LetterDefinition* letter = findDefinition(unit);
    return letter && letter->valid ? letter : nullptr;
}

bool FontAtlas::prepareLetterDefinitions(const std::u16string& text) {
    if (!m_freeTypeFont || m_freeTypeFont->getEncoding() == FontFreeType::Encoding::OTHER)
        return false;
    bool added = false;
    for (const char16_t unit : text) {
        if (!findDefinition(unit)) {
            addLetterDefinition(unit, renderLetter(findCharacterCode(unit)));
            added = true;
        }
    }
    if (added)
        uploadRows();
    return added;
}

unsigned FontAtlas::findCharacterCode(char16_t unit) {
    if (unit < 256 || m_freeTypeFont->getEncoding() == FontFreeType::Encoding::UNICODE)
        return unit;
    if (m_converter == NO_CONVERTER) {
        m_converter = iconv_open("gb2312", "utf-16le");
        if (m_converter == NO_CONVERTER)
            return 0;
    }
    char input[] = {static_cast<char>(unit & 0xff), static_cast<char>(unit >> 8)};
    unsigned char output[2] = {};
    char* source = input;
    char* target = reinterpret_cast<char*>(output);
    std::size_t sourceLeft = sizeof input;
    std::size_t targetLeft = sizeof output;
    if (iconv(m_converter, &source, &sourceLeft, &target, &targetLeft) != 0 || targetLeft > 0) {
        iconv(m_converter, nullptr, nullptr, nullptr, nullptr);
        return 0;
    }
    return output[0] * 256u + output[1];
}

LetterDefinition FontAtlas::renderLetter(unsigned code) {
    const GlyphBitmap glyph = m_freeTypeFont->getGlyphBitmap(code);
    LetterDefinition letter;
    letter.xAdvance = glyph.xAdvance;
    const int width = glyph.width + m_letterPadding + 2 * LETTER_EDGE;
    const int height = glyph.height + m_letterPadding + 2 * LETTER_EDGE;
    if (!glyph.pixels || !placeCell(width, height)) {
        letter.valid = letter.xAdvance != 0;
        ++m_currentPageOrigX;
        return letter;
    }
    m_freeTypeFont->renderCharAt(m_currentPageData.data(), m_currentPageOrigX + LETTER_EDGE,
                                 m_currentPageOrigY + LETTER_EDGE, glyph);

    const float scale = Director::getInstance()->getContentScaleFactor();
    const int margin = m_letterPadding / 2 + LETTER_EDGE;
    letter.valid = true;
    letter.u = m_currentPageOrigX / scale;
    letter.v = m_currentPageOrigY / scale;
    letter.width = width / scale;
    letter.height = height / scale;
    // Added, not taken away: all letters stand this much to the right, which leaves a line's first one a margin.
    letter.offsetX = static_cast<float>(glyph.x + margin);
    letter.offsetY = static_cast<float>(m_fontAscender + glyph.y - margin);
    letter.textureId = m_currentPage;
    m_currentPageOrigX += width + 1;
    return letter;
}

bool FontAtlas::placeCell(int width, int height) {
    if (width > PAGE_SIZE || height > PAGE_SIZE)
        return false;
    bool pageFull = false;
    if (m_currentPageOrigX + width > PAGE_SIZE) {
        m_currentPageOrigY += m_currentRowHeight;
        m_currentPageOrigX = 0;
        m_currentRowHeight = 0;
        pageFull = m_currentPageOrigY + m_lineHeight >= PAGE_SIZE;
    }
    // A glyph may be higher than the line.
    pageFull = pageFull || m_currentPageOrigY + height > PAGE_SIZE;
    if (pageFull && !openPage())
        return false;
    m_currentRowHeight = std::max(m_currentRowHeight, height + 1);
    return true;
}

bool FontAtlas::openPage() {
    uploadRows();
    const std::vector<unsigned char> clear(m_currentPageData.size());
    const auto texture = makeRef<Texture2D>();
    if (!texture->initWithData(clear.data(), static_cast<ssize_t>(clear.size()),
                               m_bytesPerPixel == 2 ? PixelFormat::AI88 : PixelFormat::A8, PAGE_SIZE, PAGE_SIZE,
                               Size(PAGE_SIZE, PAGE_SIZE)))
        return false;
    m_currentPageData = clear;
    m_currentPageOrigX = 0;
    m_currentPageOrigY = 0;
    m_currentRowHeight = 0;
    m_firstChangedRow = 0;
    addTexture(texture, ++m_currentPage);
    return true;
}

void FontAtlas::uploadRows() {
    const int end = std::min(m_currentPageOrigY + m_currentRowHeight, PAGE_SIZE);
    if (end > m_firstChangedRow) {
        const std::size_t firstByte = std::size_t{PAGE_SIZE} * m_firstChangedRow * m_bytesPerPixel;
        getTexture(m_currentPage)
            ->updateWithData(m_currentPageData.data() + firstByte, 0, m_firstChangedRow, PAGE_SIZE,
                             end - m_firstChangedRow);
    }
    m_firstChangedRow = m_currentPageOrigY;
}

void FontAtlas::addTexture(Texture2D* texture, int page) {
    m_pages[page] = texture;
}

Texture2D* FontAtlas::getTexture(int page) const {
    const auto found = m_pages.find(page);
    return found == m_pages.end() ? nullptr : found->second.get();
}

} // namespace engine
