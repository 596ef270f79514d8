#include "engine/core/Director.h"
#include "engine/core/Geometry.h"
#include "engine/platform/FileUtils.h"
#include "engine/platform/image/PngWriter.h"
#include "engine/renderer/Font.h"
#include "engine/renderer/FontAtlas.h"
#include "engine/renderer/FontAtlasCache.h"
#include "engine/renderer/Texture2D.h"
#include "engine/renderer/TextureCache.h"
#include "tests/support/GLTest.h"
#include "tests/support/TemporaryHome.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

/// Fonts whose letters come from a picture file: bitmap fonts and character maps.
class PictureFontTest : public GLTest {
protected:
    PictureFontTest() : GLTest(16, 16) {}

    void writePicture(const std::string& name, int width, int height) {
        const std::vector<std::uint8_t> pixels(static_cast<std::size_t>(width) * height * 4, 0xff);
        const auto png = PngWriter::write(pixels.data(), width, height, 4).value();
        m_home.write(name, std::string(png.begin(), png.end()));
    }

    std::string writeCharMap(const std::string& name, const std::string& picture, int width, int height, int first) {
        return m_home.write(name, "<plist version=\"1.0\"><dict><key>textureFilename</key><string>" + picture +
                                      "</string><key>itemWidth</key><integer>" + std::to_string(width) +
                                      "</integer><key>itemHeight</key><integer>" + std::to_string(height) +
                                      "</integer><key>firstChar</key><integer>" + std::to_string(first) +
                                      "</integer></dict></plist>");
    }

    const TemporaryHome m_home;
};

constexpr const char* K_FONT = "common lineHeight=24 base=18\n"
                               "page id=0 file=\"page.png\"\n"
                               "char id=65 x=1 y=2 width=10 height=12 xoffset=-3 yoffset=4 xadvance=11\n"
                               "kerning first=65 second=86 amount=-2\n";

} // namespace

TEST_F(PictureFontTest, ReadsABitmapFontOnce) {
    writePicture("fonts/page.png", 64, 32);
    const std::string file = m_home.write("fonts/letters.fnt", K_FONT);
    RefPtr<FontAtlas> atlas = FontAtlasCache::getFontAtlasFNT(file, Vec2(100, 50));
    ASSERT_TRUE(atlas);
    EXPECT_EQ(atlas->getLineHeight(), 24);
    EXPECT_EQ(atlas->getPageCount(), 1);
    EXPECT_EQ(atlas->getTexture(0)->getPixelsWide(), 64);
    EXPECT_FALSE(atlas->prepareLetterDefinitions(u"B"));

    LetterDefinition letter;
    EXPECT_FALSE(atlas->getLetterDefinitionForChar(u'B', letter));
    ASSERT_TRUE(atlas->getLetterDefinitionForChar(u'A', letter));
    EXPECT_EQ(Rect(letter.u, letter.v, letter.width, letter.height), Rect(101, 52, 10, 12));
    EXPECT_EQ(letter.offsetX, -3);
    EXPECT_EQ(letter.offsetY, 4);
    EXPECT_EQ(letter.xAdvance, 11);
    EXPECT_THAT(atlas->getFont()->getHorizontalKerningForTextUTF16(u"AVA"), ElementsAre(0, -2, 0));

    EXPECT_EQ(FontAtlasCache::getFontAtlasFNT(file, Vec2()), atlas) << "the first offset holds";
    atlas = nullptr;
    FileUtils::getInstance()->removeFile(file);
    EXPECT_TRUE(FontAtlasCache::getFontAtlasFNT(file, Vec2())) << "its description is kept";
}

TEST_F(PictureFontTest, RefusesUnusableBitmapFonts) {
    writePicture("page.png", 64, 32);
    const auto load = [this](const char* name, const std::string& contents) {
        return FontAtlasCache::getFontAtlasFNT(m_home.write(name, contents), Vec2());
    };
    EXPECT_TRUE(load("good.fnt", K_FONT));
    EXPECT_FALSE(load("empty.fnt", ""));
    EXPECT_FALSE(load("no-letters.fnt", "common lineHeight=24\npage id=0 file=\"page.png\"\n"));
    EXPECT_FALSE(load("no-height.fnt", std::string(K_FONT).substr(29)));
    EXPECT_FALSE(load("no-page.fnt", "common lineHeight=24\npage id=0 file=\"missing.png\"\n"
                                     "char id=65 x=1 y=2 width=10 height=12 xoffset=0 yoffset=0 xadvance=11\n"));
}

TEST_F(PictureFontTest, CutsACharacterMapIntoCells) {
    writePicture("maps/digits.png", 70, 50); // room for 4 columns and 3 rows of 16 x 16, and a rest
    const std::string list = writeCharMap("maps/digits.plist", "digits.png", 16, 16, '0');
    const std::string picture = m_home.path() + "maps/digits.png";
    Texture2D* texture = Director::getInstance()->getTextureCache()->addImage(picture);
    for (const RefPtr<FontAtlas>& atlas :
         {FontAtlasCache::getFontAtlasCharMap(list), FontAtlasCache::getFontAtlasCharMap(picture, 16, 16, '0'),
          FontAtlasCache::getFontAtlasCharMap(texture, 16, 16, '0')}) {
        ASSERT_TRUE(atlas);
        EXPECT_EQ(atlas->getLineHeight(), 16);
        EXPECT_EQ(atlas->getTexture(0), texture);
        LetterDefinition letter;
        ASSERT_TRUE(atlas->getLetterDefinitionForChar(u'6', letter));
        EXPECT_EQ(Rect(letter.u, letter.v, letter.width, letter.height), Rect(32, 16, 16, 16));
        EXPECT_EQ(letter.xAdvance, 16);
        EXPECT_TRUE(atlas->getLetterDefinitionForChar(u'0' + 11, letter));
        EXPECT_FALSE(atlas->getLetterDefinitionForChar(u'0' + 12, letter));
    }
}

TEST_F(PictureFontTest, StopsCharacterMapsAtTheLastCode) {
    writePicture("map.png", 64, 64);
    const RefPtr<FontAtlas> atlas = FontAtlasCache::getFontAtlasCharMap(m_home.path() + "map.png", 16, 16, 0xfffe);
    LetterDefinition letter;
    EXPECT_TRUE(atlas->getLetterDefinitionForChar(0xffff, letter));
    EXPECT_FALSE(atlas->getLetterDefinitionForChar(0, letter));
}

TEST_F(PictureFontTest, RefusesCharacterMapsWithoutCells) {
    writePicture("map.png", 64, 64);
    EXPECT_FALSE(FontAtlasCache::getFontAtlasCharMap(writeCharMap("flat.plist", "map.png", 16, 0, 48)));
    EXPECT_FALSE(FontAtlasCache::getFontAtlasCharMap(writeCharMap("negative.plist", "map.png", -4, 16, 48)));
    EXPECT_FALSE(FontAtlasCache::getFontAtlasCharMap(writeCharMap("missing.plist", "missing.png", 16, 16, 48)));
    EXPECT_FALSE(FontAtlasCache::getFontAtlasCharMap(m_home.write("empty.plist", "<plist><dict/></plist>")));
    EXPECT_FALSE(FontAtlasCache::getFontAtlasCharMap(m_home.path() + "none.plist"));
}
