#include "engine/renderer/BMFontConfiguration.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace engine;
using testing::SizeIs;

namespace {

constexpr const char* K_TEXT_FONT = "info face=\"Digits\" size=20 padding=1,2,3,4 spacing=0,0\n"
                                    "common lineHeight=24 base=18 scaleW=64 scaleH=32 pages=1\r\n"
                                    "page id=0 file=\"digits one.png\"\n"
                                    "chars count=2\n"
                                    "char id=65   x=1    y=2    width=10   height=12   xoffset=-3   yoffset=4    "
                                    "xadvance=11   page=0  chnl=15\n"
                                    "char id=86 x=20 y=2 width=9.5 height=12 xoffset=0 yoffset=4 xadvance=10 page=0\n"
                                    "kernings count=1\n"
                                    "kerning first=65  second=86  amount=-2\n";

/// Little-endian.
std::string number(std::uint32_t value, int bytes) {
    std::string result;
    for (int i = 0; i < bytes; ++i)
        result += static_cast<char>(value >> (8 * i));
    return result;
}

std::string block(int id, const std::string& contents) {
    return number(id, 1) + number(contents.size(), 4) + contents;
}

std::string character(std::uint32_t id, int x, int y, int width, int height, int xOffset, int yOffset, int xAdvance) {
    return number(id, 4) + number(x, 2) + number(y, 2) + number(width, 2) + number(height, 2) + number(xOffset, 2) +
           number(yOffset, 2) + number(xAdvance, 2) + number(0, 2);
}

std::string binaryFont() {
    return "BMF\x03" + block(1, std::string(7, '\0') + "\x01\x02\x03\x04" + number(0, 2) + std::string("Digits\0", 7)) +
           block(2, number(24, 2) + number(18, 2) + std::string(11, '\0')) +
           block(3, std::string("digits one.png\0", 15)) +
           block(4, character(65, 1, 2, 10, 12, -3, 4, 11) + character(86, 20, 2, 9, 12, 0, 4, 10)) +
           block(5, number(65, 4) + number(86, 4) + number(-2, 2));
}

} // namespace

TEST(BMFontConfigurationTest, ReadsBothForms) {
    for (const std::string& file : {std::string(K_TEXT_FONT), binaryFont()}) {
        const auto font = BMFontConfiguration::parse(file, "/fonts/digits.fnt");
        ASSERT_TRUE(font);
        EXPECT_EQ(font->getCommonHeight(), 24);
        EXPECT_EQ(font->getAtlasName(), "/fonts/digits one.png");
        const BMFontConfiguration::Padding& padding = font->getPadding();
        EXPECT_EQ((std::array{padding.top, padding.right, padding.bottom, padding.left}), (std::array{1, 2, 3, 4}));

        ASSERT_THAT(font->getCharacters(), SizeIs(2));
        const BMFontDef& letter = font->getCharacters()[0];
        EXPECT_EQ(letter.charID, 65u);
        EXPECT_EQ(letter.rect, Rect(1, 2, 10, 12));
        EXPECT_EQ(letter.xOffset, -3);
        EXPECT_EQ(letter.yOffset, 4);
        EXPECT_EQ(letter.xAdvance, 11);

        EXPECT_EQ(font->getKerning(u'A', u'V'), -2);
        EXPECT_EQ(font->getKerning(u'V', u'A'), 0);
    }
}

TEST(BMFontConfigurationTest, SkipsTextLinesItCannotRead) {
    const auto font =
        BMFontConfiguration::parse("char id=65 x=1 y=2 width=3\n"
                                   "char id=66 x=nan y=2 width=3 height=4 xoffset=0 yoffset=0 xadvance=1\n"
                                   "char id=67 x=1 y=2 width=3 height=4 xoffset=99999 yoffset=0 xadvance=1\n"
                                   "page id=0 file=\"open\n"
                                   "kerning first=1 second=\n"
                                   "char id=68 x=1 y=2 width=3 height=4 xoffset=0 yoffset=0 xadvance=1\n"
                                   "char id=69 x=1 y=2 width=3 height=4 xoffset=0 yoffset=0 xadvance=1",
                                   "x.fnt");
    ASSERT_TRUE(font);
    ASSERT_THAT(font->getCharacters(), SizeIs(1)); // the last line lacks its end
    EXPECT_EQ(font->getCharacters()[0].charID, 68u);
    EXPECT_EQ(font->getAtlasName(), "");
}

TEST(BMFontConfigurationTest, RefusesDamagedFiles) {
    EXPECT_FALSE(BMFontConfiguration::parse("", "x.fnt"));
    EXPECT_FALSE(BMFontConfiguration::parse(std::string("\0info", 5), "x.fnt"));
    EXPECT_FALSE(BMFontConfiguration::parse("BMF\x03" + block(1, "short"), "x.fnt"));
    EXPECT_FALSE(BMFontConfiguration::parse("BMF\x03" + block(3, "endless.png"), "x.fnt"));
    EXPECT_FALSE(BMFontConfiguration::parse("BMF\x03" + number(4, 1) + number(0xffffffff, 4) + "x", "x.fnt"));

    // Cut anywhere but between two blocks, a binary file is damaged.
    const std::string whole = binaryFont();
    int accepted = 0;
    for (std::size_t size = 3; size < whole.size(); ++size)
        accepted += BMFontConfiguration::parse(std::string_view(whole).substr(0, size), "x.fnt") ? 1 : 0;
    EXPECT_EQ(accepted, 5);
}
