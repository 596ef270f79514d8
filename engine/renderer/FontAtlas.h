#pragma once

#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"

#include <array>
#include <string>
#include <unordered_map>
#include <vector>

namespace engine {

class Font;
class FontFreeType;
class Texture2D;

/// Where a letter's picture lies on its page and how it stands to the pen. The picture includes a clear edge.
struct LetterDefinition {
    float u = 0; // left edge on the page, points
    float v = 0; // top edge, counted downwards
    float width = 0;
    float height = 0;
    float offsetX = 0;  // from the pen to the left edge, pixels
    float offsetY = 0;  // from the line's top down to the picture's
    int textureId = 0;  // page number
    bool valid = false; // a letter that only moves the pen, such as a space, is valid without a picture
    int xAdvance = 0;   // pixels
};

/// The letters of one font at one size and style, on textures called pages. Bitmap fonts and character maps fill it at
/// once; a TrueType font renders glyphs into it as texts need them. Letters are known by their UTF-16 unit.
///
/// Labels get theirs from the FontAtlasCache and share it. Main thread, with the GL context.
class FontAtlas : public Ref {
public:
    static constexpr int PAGE_SIZE = 512; // pixels, both sides of the pages made here

    explicit FontAtlas(Font& font);
    ~FontAtlas() override;

    void addLetterDefinition(char16_t unit, const LetterDefinition& definition);
    /// False for a letter that isn't there or can't be shown; `definition` is filled in the latter case only.
    bool getLetterDefinitionForChar(char16_t unit, LetterDefinition& definition) const;
    /// Null for a letter that isn't there or can't be shown.
    const LetterDefinition* findLetter(char16_t unit) const;
    /// Renders the letters of a text that are still missing, which may add pages. False when there was nothing to do.
    bool prepareLetterDefinitions(const std::u16string& text);

    void addTexture(Texture2D* texture, int page);
    /// Null when there is no such page.
    Texture2D* getTexture(int page) const;
    /// Pages are numbered from 0 without gaps.
    int getPageCount() const { return static_cast<int>(m_pages.size()); }

    /// Pixels from one line to the next.
    float getLineHeight() const { return m_lineHeight; }
    void setLineHeight(float lineHeight) { m_lineHeight = lineHeight; }

    Font* getFont() const { return m_font.get(); }

private:
    /// Also finds letters that can't be shown.
    const LetterDefinition* findDefinition(char16_t unit) const;
    /// The unit's code in the font; 0 when the font's encoding lacks it.
    unsigned findCharacterCode(char16_t unit);
    LetterDefinition renderLetter(unsigned code);
    /// Moves on to a row, and if need be a page, with room for the cell. False when there can't be any.
    bool placeCell(int width, int height);
    /// Goes on with a new, clear page. False when the GL has no room for it.
    bool openPage();
    /// Sends what was drawn since the last call to the current page's texture.
    void uploadRows();

    std::unordered_map<int, RefPtr<Texture2D>> m_pages;
    std::unordered_map<char16_t, LetterDefinition> m_letters;
    std::array<const LetterDefinition*, 128> m_asciiLetters{}; // among them; most texts need no others
    float m_lineHeight = 0;
    RefPtr<Font> m_font;

    // What follows is for TrueType fonts.

    FontFreeType* m_freeTypeFont = nullptr; // m_font, if it is one
    void* m_converter;                      // iconv_t to GB2312, opened when first needed
    int m_bytesPerPixel = 0;
    int m_letterPadding = 0; // room for the distance field, both sides together
    int m_fontAscender = 0;

    int m_currentPage = -1;
    std::vector<unsigned char> m_currentPageData;
    int m_currentPageOrigX = 0; // where the next cell goes
    int m_currentPageOrigY = 0;
    int m_currentRowHeight = 0;
    int m_firstChangedRow = 0; // from here on the texture may lack what was drawn
};

} // namespace engine
