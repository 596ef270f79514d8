#include "engine/renderer/FontFreeType.h"

#include "engine/core/Data.h"
#include "engine/core/Director.h"
#include "engine/core/StringUtils.h"
#include "engine/platform/FileUtils.h"
#include "engine/renderer/DistanceField.h"
#include "engine/renderer/FontAtlas.h"

#include <algorithm>
#include <span>
#include <unordered_map>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H

namespace engine {

namespace {

/// FreeType measures in 64ths of a pixel.
int toWholePixels(FT_Pos position) {
    return static_cast<int>(position >> 6);
}

std::shared_ptr<FT_LibraryRec_> s_library; // each font holds it too

std::shared_ptr<FT_LibraryRec_> getLibrary() {
    FT_Library library = nullptr;
    if (!s_library && FT_Init_FreeType(&library) == 0)
        s_library.reset(library, FT_Done_FreeType);
    return s_library;
}

std::vector<std::string>& getFallbackNames() {
    static std::vector<std::string> names;
    return names;
}

/// The file's bytes, read once for all the fonts that use them at the time. Null when it can't be read.
std::shared_ptr<const Data> loadFontData(const std::string& fontName) {
    static std::unordered_map<std::string, std::weak_ptr<const Data>> cache;
    auto data = cache[fontName].lock();
    if (!data) {
        data = std::make_shared<const Data>(FileUtils::getInstance()->readDataFile(fontName));
        if (data->isNull()) {
            cache.erase(fontName);
            return nullptr;
        }
        cache[fontName] = data;
    }
    return data;
}

std::u16string getGlyphText(GlyphCollection glyphs, const std::string& customGlyphs) {
    std::u16string text;
    const auto append = [&text](char16_t first, char16_t last) {
        for (char16_t unit = first; unit <= last; ++unit)
            text += unit;
    };
    switch (glyphs) {
    case GlyphCollection::DYNAMIC:
        break;
    case GlyphCollection::PRINTABLE:
        append(u'!', u'~');
        text += u' ';
        break;
    case GlyphCollection::LATIN1:
        append(u'!', u'~');
        append(u'\u00a1', u'\u00fe');
        text += u' ';
        break;
    case GlyphCollection::CUSTOM:
        StringUtils::utf8ToUtf16(customGlyphs, text);
        break;
    }
    return text;
}

struct GlyphDeleter {
    void operator()(FT_Glyph glyph) const { FT_Done_Glyph(glyph); }
};
using GlyphHandle = std::unique_ptr<FT_GlyphRec_, GlyphDeleter>;

/// The picture of the glyph's outline, stroked on its outer side. Null when there is none.
GlyphHandle strokeGlyph(FT_GlyphSlot slot, FT_Stroker stroker) {
    FT_Glyph glyph = nullptr;
    if (slot->format != FT_GLYPH_FORMAT_OUTLINE || FT_Get_Glyph(slot, &glyph) != 0)
        return nullptr;
    const bool done = FT_Glyph_StrokeBorder(&glyph, stroker, false, true) == 0 &&
                      FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true) == 0;
    GlyphHandle result(glyph);
    return done ? std::move(result) : nullptr;
}

/// Whether the glyph could find room on a page. Damaged fonts have outlines whose picture would fill the memory.
bool fitsPage(FT_GlyphSlot slot) {
    if (slot->format != FT_GLYPH_FORMAT_OUTLINE)
        return true;
    FT_BBox box;
    FT_Outline_Get_CBox(&slot->outline, &box);
    return toWholePixels(box.xMax - box.xMin) <= FontAtlas::PAGE_SIZE &&
           toWholePixels(box.yMax - box.yMin) <= FontAtlas::PAGE_SIZE;
}

} // namespace

void FontFreeType::FaceCloser::operator()(FT_FaceRec_* face) const {
    FT_Done_Face(face);
}

void FontFreeType::StrokerCloser::operator()(FT_StrokerRec_* stroker) const {
    FT_Stroker_Done(stroker);
}

RefPtr<FontFreeType> FontFreeType::create(const std::string& fontName, int fontSize, GlyphCollection glyphs,
                                          const std::string& customGlyphs, bool distanceFieldEnabled, int outline) {
    auto font = makeRef<FontFreeType>(distanceFieldEnabled, outline);
    font->m_usedGlyphs = glyphs;
    font->m_customGlyphs = customGlyphs;
    font->m_fallbackNames = getFallbackNames();
    std::erase(font->m_fallbackNames, fontName);
    return font->createFontFace(fontName, fontSize) ? font : nullptr;
}

void FontFreeType::setFallbackFonts(std::vector<std::string> fontNames) {
    getFallbackNames() = std::move(fontNames);
}

void FontFreeType::shutdownFreeType() {
    s_library = nullptr;
}

FontFreeType::FontFreeType(bool distanceFieldEnabled, int outline)
    : m_library(getLibrary()),
      m_distanceFieldEnabled(distanceFieldEnabled && outline <= 0) {
    if (outline <= 0)
        return;
    m_outlineSize = outline * Director::getInstance()->getContentScaleFactor();
    FT_Stroker stroker = nullptr;
    if (m_library && FT_Stroker_New(m_library.get(), &stroker) == 0) {
        FT_Stroker_Set(stroker, static_cast<FT_Fixed>(m_outlineSize * 64), FT_STROKER_LINECAP_ROUND,
                       FT_STROKER_LINEJOIN_ROUND, 0);
        m_stroker.reset(stroker);
    }
}

FontFreeType::~FontFreeType() = default;

bool FontFreeType::createFontFace(const std::string& fontName, int fontSize) {
    m_fontData = loadFontData(fontName);
    if (!m_library || !m_fontData)
        return false;
    FT_Face face = nullptr;
    if (FT_New_Memory_Face(m_library.get(), m_fontData->getBytes(), m_fontData->getSize(), 0, &face) != 0)
        return false;
    m_face.reset(face);
    m_fontSize = fontSize;
    const auto size = static_cast<FT_F26Dot6>(fontSize * 64.0f * Director::getInstance()->getContentScaleFactor());
    if (!selectEncoding() || FT_Set_Char_Size(face, size, size, 72, 72) != 0)
        return false;
    m_lineHeight = toWholePixels(face->size->metrics.height);
    return true;
}

bool FontFreeType::selectEncoding() {
    if (FT_Select_Charmap(m_face.get(), FT_ENCODING_UNICODE) == 0)
        return true;
    const std::span charmaps(m_face->charmaps, static_cast<std::size_t>(m_face->num_charmaps));
    const auto found = std::find_if(charmaps.begin(), charmaps.end(),
                                    [](FT_CharMap charmap) { return charmap->encoding != FT_ENCODING_NONE; });
    if (found == charmaps.end())
        return false;
    const FT_Encoding encoding = (*found)->encoding;
    m_encoding = encoding == FT_ENCODING_PRC ? Encoding::GB2312 : Encoding::OTHER;
    return FT_Select_Charmap(m_face.get(), encoding) == 0;
}

RefPtr<FontAtlas> FontFreeType::createFontAtlas() {
    auto atlas = makeRef<FontAtlas>(*this);
    if (!atlas->getTexture(0))
        return nullptr;
    atlas->prepareLetterDefinitions(getGlyphText(m_usedGlyphs, m_customGlyphs));
    return atlas;
}

std::vector<int> FontFreeType::getHorizontalKerningForTextUTF16(const std::u16string& text) const {
    std::vector<int> kerning(text.size());
    if (FT_HAS_KERNING(m_face.get()))
        for (std::size_t i = 1; i < text.size(); ++i)
            kerning[i] = getHorizontalKerningForChars(text[i - 1], text[i]);
    return kerning;
}

int FontFreeType::getHorizontalKerningForChars(char16_t first, char16_t second) const {
    constexpr std::size_t ASCII_SIZE = 128;
    constexpr std::int16_t UNKNOWN = INT16_MIN;
    if (first >= ASCII_SIZE || second >= ASCII_SIZE)
        return findKerning(first, second);
    if (m_asciiKernings.empty())
        m_asciiKernings.resize(ASCII_SIZE * ASCII_SIZE, UNKNOWN);
    std::int16_t& kerning = m_asciiKernings[first * ASCII_SIZE + second];
    if (kerning == UNKNOWN)
        kerning = static_cast<std::int16_t>(findKerning(first, second));
    return kerning;
}

int FontFreeType::findKerning(char16_t first, char16_t second) const {
    const unsigned firstGlyph = FT_Get_Char_Index(m_face.get(), first);
    const unsigned secondGlyph = FT_Get_Char_Index(m_face.get(), second);
    FT_Vector kerning;
    if (!firstGlyph || !secondGlyph ||
        FT_Get_Kerning(m_face.get(), firstGlyph, secondGlyph, FT_KERNING_DEFAULT, &kerning) != 0)
        return 0;
    return toWholePixels(kerning.x);
}

int FontFreeType::getFontAscender() const {
    return toWholePixels(m_face->size->metrics.ascender);
}

bool FontFreeType::loadGlyph(unsigned code) {
    // Embedded pictures have one bit for each pixel: no use here.
    constexpr FT_Int32 OUTLINE_ONLY = FT_LOAD_NO_BITMAP;
    if (m_distanceFieldEnabled)
        return FT_Load_Char(m_face.get(), code, OUTLINE_ONLY | FT_LOAD_NO_AUTOHINT | FT_LOAD_NO_HINTING) == 0;
    if (FT_Load_Char(m_face.get(), code, OUTLINE_ONLY | FT_LOAD_NO_AUTOHINT) != 0)
        return false;
    // The font's own hints are the best for Latin letters. Those of Chinese and Japanese characters are often missing,
    // or fill the characters' narrow spaces at small sizes: these are hinted lightly, as on the desktop.
    const FT_GlyphSlot slot = m_face->glyph;
    const bool dense = code <= 0xFFFF && StringUtils::isCJKUnicode(static_cast<char16_t>(code));
    const bool hinted =
        (slot->control_len > 0 && !dense) || slot->format != FT_GLYPH_FORMAT_OUTLINE || slot->outline.n_points == 0;
    return hinted || FT_Load_Char(m_face.get(), code, OUTLINE_ONLY | FT_LOAD_TARGET_LIGHT) == 0;
}

bool FontFreeType::hasGlyph(unsigned code) const {
    return FT_Get_Char_Index(m_face.get(), code) != 0;
}

FontFreeType* FontFreeType::findFallback(unsigned code) {
    if (m_encoding != Encoding::UNICODE)
        return nullptr;
    for (std::size_t i = 0; i < m_fallbackNames.size(); ++i) {
        if (i == m_fallbackFonts.size()) {
            const int outline = static_cast<int>(m_outlineSize / Director::getInstance()->getContentScaleFactor());
            auto font = makeRef<FontFreeType>(m_distanceFieldEnabled, outline);
            const bool usable = font->createFontFace(m_fallbackNames[i], m_fontSize) && font->m_encoding == m_encoding;
            m_fallbackFonts.push_back(usable ? font : nullptr);
        }
        if (m_fallbackFonts[i] && m_fallbackFonts[i]->hasGlyph(code))
            return m_fallbackFonts[i].get();
    }
    return nullptr;
}

GlyphBitmap FontFreeType::getGlyphBitmap(unsigned code) {
    if (!hasGlyph(code)) {
        if (FontFreeType* fallback = findFallback(code))
            return fallback->getGlyphBitmap(code);
    }
    if (!loadGlyph(code))
        return {};
    const FT_GlyphSlot slot = m_face->glyph;
    GlyphBitmap glyph;
    glyph.xAdvance = toWholePixels(slot->metrics.horiAdvance);
    if (!fitsPage(slot))
        return glyph;
    // Stroked before the slot's outline gives way to its picture, so that both have the same hints.
    GlyphHandle outline;
    if (m_outlineSize > 0) {
        outline = m_stroker ? strokeGlyph(slot, m_stroker.get()) : nullptr;
        if (!outline)
            return {};
    }
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0)
        return {};
    const FT_Bitmap& bitmap = slot->bitmap;
    if (bitmap.width == 0 || bitmap.rows == 0 || bitmap.pixel_mode != FT_PIXEL_MODE_GRAY)
        return glyph;
    // Where the picture really stands: without hints the metrics are a fraction of a pixel off.
    glyph.pixels = bitmap.buffer;
    glyph.width = static_cast<int>(bitmap.width);
    glyph.height = static_cast<int>(bitmap.rows);
    glyph.pitch = bitmap.pitch;
    glyph.x = slot->bitmap_left;
    glyph.y = -slot->bitmap_top;
    if (!outline)
        return glyph;
    const auto& stroke = *reinterpret_cast<FT_BitmapGlyph>(outline.get());
    return stroke.bitmap.width > 0 ? addOutline(glyph, stroke) : GlyphBitmap();
}

GlyphBitmap FontFreeType::addOutline(const GlyphBitmap& glyph, const FT_BitmapGlyphRec_& outline) {
    GlyphBitmap stroke;
    stroke.pixels = outline.bitmap.buffer;
    stroke.width = static_cast<int>(outline.bitmap.width);
    stroke.height = static_cast<int>(outline.bitmap.rows);
    stroke.pitch = outline.bitmap.pitch;
    stroke.x = outline.left;
    stroke.y = -outline.top;

    GlyphBitmap both;
    both.x = std::min(glyph.x, stroke.x);
    both.y = std::min(glyph.y, stroke.y);
    both.width = std::max(glyph.x + glyph.width, stroke.x + stroke.width) - both.x;
    both.height = std::max(glyph.y + glyph.height, stroke.y + stroke.height) - both.y;
    both.pitch = 2 * both.width;
    both.xAdvance = glyph.xAdvance;
    m_outlinedPixels.assign(static_cast<std::size_t>(both.pitch) * both.height, 0);
    const auto copy = [&](const GlyphBitmap& source, int channel) {
        for (int y = 0; y < source.height; ++y) {
            const unsigned char* from = source.pixels + static_cast<std::ptrdiff_t>(y) * source.pitch;
            unsigned char* to = m_outlinedPixels.data() +
                                static_cast<std::ptrdiff_t>(source.y - both.y + y) * both.pitch +
                                (source.x - both.x) * 2 + channel;
            for (int x = 0; x < source.width; ++x)
                to[2 * x] = from[x];
        }
    };
    copy(stroke, 0);
    copy(glyph, 1);
    both.pixels = m_outlinedPixels.data();
    both.y += static_cast<int>(m_outlineSize); // the line is higher by an outline above and below
    return both;
}

void FontFreeType::renderCharAt(unsigned char* page, int x, int y, const GlyphBitmap& glyph) const {
    const int bytesPerPixel = m_outlineSize > 0 ? 2 : 1;
    const std::ptrdiff_t pagePitch = std::ptrdiff_t{FontAtlas::PAGE_SIZE} * bytesPerPixel;
    unsigned char* target = page + y * pagePitch + std::ptrdiff_t{x} * bytesPerPixel;
    const auto copyRows = [&](const unsigned char* source, int rows, int rowBytes, int pitch) {
        for (int row = 0; row < rows; ++row)
            std::copy_n(source + std::ptrdiff_t{row} * pitch, rowBytes, target + row * pagePitch);
    };
    if (m_distanceFieldEnabled) {
        const auto map = makeDistanceMap(glyph.pixels, glyph.width, glyph.height, glyph.pitch);
        const int width = glyph.width + 2 * DISTANCE_FIELD_SPREAD;
        copyRows(map.data(), glyph.height + 2 * DISTANCE_FIELD_SPREAD, width, width);
    } else {
        copyRows(glyph.pixels, glyph.height, glyph.width * bytesPerPixel, glyph.pitch);
    }
}

} // namespace engine
