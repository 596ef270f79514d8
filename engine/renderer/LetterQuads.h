#pragma once

#include "engine/core/Color.h"
#include "engine/core/Geometry.h"
#include "engine/core/RefPtr.h"

#include <cstddef>
#include <string>
#include <vector>

namespace engine {

class FontAtlas;
struct LetterDefinition;
struct LetterLayout;
struct TTFConfig;
class TextureAtlas;

/// The quads that show a text, on the pages of a font.
///
/// Letters are measured in one size and drawn in that which the screen shows, so that none is ever stretched.
class LetterQuads {
public:
    /// Where a letter's quad stands.
    struct Place {
        int page = 0;
        std::ptrdiff_t index = -1; // when it has one
    };

    LetterQuads();
    ~LetterQuads();

    enum class Cut { NONE, AT_BOX };

    void clear();
    /// Takes the pictures for a text from its font, or from the same TrueType font in another size.
    /// `config` is null for fonts that have one size. True when new pages come into use.
    bool choosePictures(const RefPtr<FontAtlas>& font, const TTFConfig* config, const std::u16string& text);
    /// Whether the screen's scale has changed since then.
    bool arePicturesStale() const;
    /// Pixels of the pictures in a point.
    float getPictureScale() const { return m_pictureScale; }

    void write(const std::u16string& text, const LetterLayout& layout, Cut cut, const Color4B& color);
    void paint(const Color4B& color);
    /// The pages once more, with the quads in another colour.
    std::vector<RefPtr<TextureAtlas>> copyPages(const Color4B& color) const;

    const std::vector<RefPtr<TextureAtlas>>& getPages() const { return m_pages; }
    Place getPlace(int letterIndex) const { return m_places[letterIndex]; }

private:
    /// The upper left corner of a letter's picture.
    Vec2 getTopLeft(const LetterLayout& layout, std::size_t index, const LetterDefinition& picture) const;
    /// Cuts off what stands out of the layout's height; `top` is the picture's upper edge.
    void cutToBox(const LetterLayout& layout, LetterDefinition& picture, float& top) const;

    RefPtr<FontAtlas> m_pictures; // the text's font atlas, unless points aren't pixels
    float m_pictureScale = 1;
    float m_screenScale = 1;                   // that the pictures were chosen for
    std::vector<RefPtr<TextureAtlas>> m_pages; // one for each page of the pictures
    std::vector<Place> m_places;               // by UTF-16 unit
};

} // namespace engine
