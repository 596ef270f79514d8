#pragma once

#include "engine/renderer/Font.h"
#include "engine/renderer/TTFConfig.h"

#include <memory>
#include <string>
#include <vector>

struct FT_BitmapGlyphRec_;
struct FT_FaceRec_;
struct FT_LibraryRec_;
struct FT_StrokerRec_;

namespace engine {

class Data;

/// A glyph's picture and measures, in pixels. The picture belongs to the font and lasts until its next glyph.
struct GlyphBitmap {
    const unsigned char* pixels = nullptr; // coverage, or pairs of outline and glyph coverage; null without a picture
    int width = 0;
    int height = 0;
    int pitch = 0;    // bytes from row to row
    int x = 0;        // from the pen to the left edge
    int y = 0;        // from the base line down to the top edge
    int xAdvance = 0; // 0 when the font can't load the glyph
};

/// A TrueType font, or any other outline font that FreeType reads, at one size. Main thread only.
class FontFreeType : public Font {
public:
    enum class Encoding { UNICODE, GB2312, OTHER };

    /// Null when the file can't be used. Sizes are in points. Without an outline, `distanceFieldEnabled` makes pages of
    /// distances to the glyph's edge.
    static RefPtr<FontFreeType> create(const std::string& fontName, int fontSize, GlyphCollection glyphs,
                                       const std::string& customGlyphs, bool distanceFieldEnabled, int outline);
    /// Fonts that lend the characters which a font lacks, in this order; for fonts made from now on.
    static void setFallbackFonts(std::vector<std::string> fontNames);
    /// Lets FreeType go as soon as the last font has ended.
    static void shutdownFreeType();

    FontFreeType(bool distanceFieldEnabled, int outline);
    ~FontFreeType() override;

    RefPtr<FontAtlas> createFontAtlas() override;
    std::vector<int> getHorizontalKerningForTextUTF16(const std::u16string& text) const override;
    int getFontMaxHeight() const override { return m_lineHeight; }

    /// Renders a character, given by its code in the font's own encoding.
    GlyphBitmap getGlyphBitmap(unsigned code);
    /// Copies a glyph of this font into an atlas page. The caller has seen to the room, distance field included.
    void renderCharAt(unsigned char* page, int x, int y, const GlyphBitmap& glyph) const;

    int getFontAscender() const; // pixels
    Encoding getEncoding() const { return m_encoding; }
    bool isDistanceFieldEnabled() const { return m_distanceFieldEnabled; }
    /// Pixels; 0 without an outline.
    float getOutlineSize() const { return m_outlineSize; }

private:
    struct FaceCloser {
        void operator()(FT_FaceRec_* face) const;
    };
    struct StrokerCloser {
        void operator()(FT_StrokerRec_* stroker) const;
    };

    bool createFontFace(const std::string& fontName, int fontSize);
    bool hasGlyph(unsigned code) const;
    /// The first other font with this character, or null.
    FontFreeType* findFallback(unsigned code);
    bool selectEncoding();
    int getHorizontalKerningForChars(char16_t first, char16_t second) const;
    int findKerning(char16_t first, char16_t second) const;
    /// Puts the hinted outline into the face's slot.
    bool loadGlyph(unsigned code);
    /// Both pictures as one, the outline's coverage before the glyph's in each pixel.
    GlyphBitmap addOutline(const GlyphBitmap& glyph, const FT_BitmapGlyphRec_& outline);

    // FreeType reads the face from the file's bytes, so both outlive it.
    std::shared_ptr<FT_LibraryRec_> m_library;
    std::shared_ptr<const Data> m_fontData;
    std::unique_ptr<FT_FaceRec_, FaceCloser> m_face;
    std::unique_ptr<FT_StrokerRec_, StrokerCloser> m_stroker;

    std::vector<std::string> m_fallbackNames;          // opened when they are needed
    std::vector<RefPtr<FontFreeType>> m_fallbackFonts; // null where the file can't be used

    Encoding m_encoding = Encoding::UNICODE;
    int m_fontSize = 0; // points
    bool m_distanceFieldEnabled;
    float m_outlineSize = 0;                           // pixels
    int m_lineHeight = 0;                              // pixels
    mutable std::vector<std::int16_t> m_asciiKernings; // pixels by pair, once asked for: FreeType searches for them
    GlyphCollection m_usedGlyphs = GlyphCollection::LATIN1;
    std::string m_customGlyphs;
    std::vector<unsigned char> m_outlinedPixels; // the last glyph's picture, when there is an outline
};

} // namespace engine
