#include "engine/renderer/FontFreeType.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>

using namespace engine;
using testing::ElementsAre;
using testing::Lt;

namespace {

RefPtr<FontFreeType> openFont(const char* name, int size, int outline = 0) {
    return FontFreeType::create(name, size, GlyphCollection::DYNAMIC, "", false, outline);
}

/// How much of the ink is nearly black: blurred strokes have little.
double measureCrispness(FontFreeType& font, const std::u16string& text) {
    double dark = 0;
    double all = 0;
    for (const char16_t unit : text) {
        const GlyphBitmap glyph = font.getGlyphBitmap(unit);
        for (int y = 0; y < glyph.height; ++y) {
            for (int x = 0; x < glyph.width; ++x) {
                const int ink = glyph.pixels[y * glyph.pitch + x];
                dark += ink > 200 ? ink : 0;
                all += ink;
            }
        }
    }
    return dark / all;
}

} // namespace

TEST(FontFreeTypeTest, KernsPairsAsTheFontSays) {
    const auto font = openFont("fonts/arial.ttf", 40);
    ASSERT_TRUE(font);
    EXPECT_THAT(font->getHorizontalKerningForTextUTF16(u"AVH"), ElementsAre(0, Lt(0), 0));
    EXPECT_TRUE(font->getHorizontalKerningForTextUTF16(u"").empty());
}

// The Chinese font has no hints of its own for Chinese characters.
TEST(FontFreeTypeTest, DrawsSmallTextCrisply) {
    EXPECT_GT(measureCrispness(*openFont("fonts/arial.ttf", 12), u"EFHLTil"), 0.8);
    EXPECT_GT(measureCrispness(*openFont("fonts/TTAiQingXiJ_0.ttf", 12), u"\u8bbe\u7f6e\u5b89\u5168\u56de\u4e09"), 0.5);
}

TEST(FontFreeTypeTest, StrokesAroundTheGlyph) {
    constexpr int OUTLINE = 3;
    const auto plain = openFont("fonts/arial.ttf", 32);
    const auto outlined = openFont("fonts/arial.ttf", 32, OUTLINE);
    for (const char16_t unit : std::u16string(u"Hgi.@\u00e9")) {
        const GlyphBitmap glyph = plain->getGlyphBitmap(unit);
        const GlyphBitmap both = outlined->getGlyphBitmap(unit);
        EXPECT_EQ(both.xAdvance, glyph.xAdvance);
        // The line is higher by the outline at its top, which keeps the glyph's own top in place.
        const int left = glyph.x - both.x;
        const int top = glyph.y - (both.y - OUTLINE);
        EXPECT_EQ(left, OUTLINE);
        EXPECT_EQ(top, OUTLINE);
        for (int y = 0; y < glyph.height; ++y) {
            for (int x = 0; x < glyph.width; ++x) {
                const unsigned char* pixel = both.pixels + (y + top) * both.pitch + 2 * (x + left);
                ASSERT_EQ(pixel[1], glyph.pixels[y * glyph.pitch + x]);
                ASSERT_GE(pixel[0] + 1, pixel[1]) << "the outline fills the glyph";
            }
        }
    }
}

TEST(FontFreeTypeTest, LendsMissingCharactersFromOtherFonts) {
    const auto pictureOf = [](FontFreeType& font, char16_t unit) {
        const GlyphBitmap glyph = font.getGlyphBitmap(unit);
        return std::string(reinterpret_cast<const char*>(glyph.pixels), std::size_t{1} * glyph.pitch * glyph.height);
    };
    constexpr char16_t LIVING_ROOM = u'\u5ba2';
    const auto chinese = openFont("fonts/TTAiQingXiJ_0.ttf", 24);
    const std::string expected = pictureOf(*chinese, LIVING_ROOM);
    ASSERT_NE(pictureOf(*openFont("fonts/arial.ttf", 24), LIVING_ROOM), expected);

    FontFreeType::setFallbackFonts({"fonts/none.ttf", "fonts/arial.ttf", "fonts/TTAiQingXiJ_0.ttf"});
    const auto latin = openFont("fonts/arial.ttf", 24);
    EXPECT_EQ(pictureOf(*latin, LIVING_ROOM), expected);
    EXPECT_NE(pictureOf(*latin, u'A'), pictureOf(*chinese, u'A'));
    EXPECT_FALSE(pictureOf(*latin, u'\ue123').empty()) << "nobody has it: the font's own sign for that";
}
