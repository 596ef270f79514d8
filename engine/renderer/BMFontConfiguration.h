#pragma once

#include "engine/core/Geometry.h"
#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace engine {

/// A character of a bitmap font, in pixels of the page image.
struct BMFontDef {
    unsigned charID = 0;
    Rect rect;
    std::int16_t xOffset = 0;
    std::int16_t yOffset = 0;
    std::int16_t xAdvance = 0;
};

/// What a BMFont file says, in its text or binary form. One page image is supported.
class BMFontConfiguration : public Ref {
public:
    struct Padding {
        int left = 0;
        int top = 0;
        int right = 0;
        int bottom = 0;
    };

    /// Null when the file is missing, empty or damaged.
    static RefPtr<BMFontConfiguration> create(const std::string& fntFile);
    /// `fntFile` only tells where the page image lies.
    static RefPtr<BMFontConfiguration> parse(std::string_view bytes, const std::string& fntFile);

    /// In the file's order.
    const std::vector<BMFontDef>& getCharacters() const { return m_characters; }
    int getCommonHeight() const { return m_commonHeight; }
    const Padding& getPadding() const { return m_padding; }
    /// Full path of the page image.
    const std::string& getAtlasName() const { return m_atlasName; }
    /// Pixels by which `second` moves when it follows `first`.
    int getKerning(char16_t first, char16_t second) const;

private:
    bool parseBinary(std::string_view bytes, const std::string& fntFile);
    bool parseBlock(int id, std::string_view block, const std::string& fntFile);
    void parseText(std::string_view text, const std::string& fntFile);
    void parseCharacter(std::string_view line);
    void parseKerning(std::string_view line);
    void addKerning(std::uint32_t first, std::uint32_t second, int amount);

    std::vector<BMFontDef> m_characters;
    int m_commonHeight = 0; // line height, pixels
    Padding m_padding;
    std::string m_atlasName;
    std::unordered_map<std::uint32_t, int> m_kerning; // by the pair, the first character in the upper half
};

} // namespace engine
