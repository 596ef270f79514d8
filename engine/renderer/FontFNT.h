#pragma once

#include "engine/core/Geometry.h"
#include "engine/renderer/Font.h"

#include <string>
#include <vector>

namespace engine {

class BMFontConfiguration;

/// The description of a bitmap font, read once for each file. Null when it can't be used.
RefPtr<BMFontConfiguration> FNTConfigLoadFile(const std::string& fntFile);

/// A bitmap font: a BMFont file with its page image.
class FontFNT : public Font {
public:
    /// Null without a usable file and page image. `imageOffset` is where the font's page begins in the image.
    static RefPtr<FontFNT> create(const std::string& fntFile, const Vec2& imageOffset);
    /// Forgets the descriptions read so far.
    static void purgeCachedData();

    FontFNT(RefPtr<BMFontConfiguration> configuration, const Vec2& imageOffset);
    ~FontFNT() override;

    RefPtr<FontAtlas> createFontAtlas() override;
    std::vector<int> getHorizontalKerningForTextUTF16(const std::u16string& text) const override;

private:
    RefPtr<BMFontConfiguration> m_configuration;
    Vec2 m_imageOffset; // points
};

} // namespace engine
