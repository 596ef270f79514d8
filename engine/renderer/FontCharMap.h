#pragma once

#include "engine/renderer/Font.h"

#include <string>
#include <vector>

namespace engine {

class Texture2D;

/// A texture cut into equal cells that hold consecutive characters, row by row from the top. Cell sizes are in pixels.
class FontCharMap : public Font {
public:
    /// From a property list with "textureFilename" beside it, "itemWidth", "itemHeight" and "firstChar".
    static RefPtr<FontCharMap> create(const std::string& plistFile);
    static RefPtr<FontCharMap> create(const std::string& charMapFile, int itemWidth, int itemHeight, int startCharMap);
    static RefPtr<FontCharMap> create(Texture2D* texture, int itemWidth, int itemHeight, int startCharMap);

    FontCharMap(Texture2D* texture, int itemWidth, int itemHeight, int startCharMap);
    ~FontCharMap() override;

    RefPtr<FontAtlas> createFontAtlas() override;
    std::vector<int> getHorizontalKerningForTextUTF16(const std::u16string&) const override { return {}; }

private:
    RefPtr<Texture2D> m_texture;
    int m_mapStartChar;
    int m_itemWidth;
    int m_itemHeight;
};

} // namespace engine
