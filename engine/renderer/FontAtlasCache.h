#pragma once

#include "engine/core/RefPtr.h"

#include <string>

namespace engine {

class FontAtlas;
class Texture2D;
struct TTFConfig;
struct Vec2;

/// Lets labels of the same font and style share one atlas. An atlas lives as long as somebody holds it; the cache only
/// knows it. Each getter gives null when the font can't be had. Main thread only.
class FontAtlasCache {
public:
    static RefPtr<FontAtlas> getFontAtlasTTF(const TTFConfig& config);
    /// `imageOffset`, in points, only counts for the first to ask for the file.
    static RefPtr<FontAtlas> getFontAtlasFNT(const std::string& fontFileName, const Vec2& imageOffset);
    /// From a property list.
    static RefPtr<FontAtlas> getFontAtlasCharMap(const std::string& plistFile);
    /// The sizes are in pixels.
    static RefPtr<FontAtlas> getFontAtlasCharMap(Texture2D* texture, int itemWidth, int itemHeight, int startCharMap);
    static RefPtr<FontAtlas> getFontAtlasCharMap(const std::string& charMapFile, int itemWidth, int itemHeight,
                                                 int startCharMap);

private:
    friend class FontAtlas;
    /// Called by each atlas when it ends.
    static void forget(const FontAtlas* atlas);
};

} // namespace engine
