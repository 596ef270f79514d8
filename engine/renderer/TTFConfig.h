#pragma once

#include <string>
#include <utility>

namespace engine {

/// The glyphs that an atlas holds from the start. The others are rendered when a text first needs them.
enum class GlyphCollection {
    DYNAMIC,   // none
    PRINTABLE, // ASCII
    LATIN1,
    CUSTOM, // those of a text
};

/// Which TrueType font a label shows, and how.
struct TTFConfig {
    TTFConfig(std::string filePath = {}, int size = 12, GlyphCollection glyphCollection = GlyphCollection::DYNAMIC,
              std::string customGlyphText = {}, bool useDistanceField = false, int outline = 0)
        : fontFilePath(std::move(filePath)),
          fontSize(size),
          glyphs(glyphCollection),
          customGlyphs(std::move(customGlyphText)),
          distanceFieldEnabled(useDistanceField && outline <= 0),
          outlineSize(outline) {}

    std::string fontFilePath;
    int fontSize; // points
    GlyphCollection glyphs;
    std::string customGlyphs;  // UTF-8, for GlyphCollection::Custom
    bool distanceFieldEnabled; // never together with an outline
    int outlineSize;           // points
};

} // namespace engine
