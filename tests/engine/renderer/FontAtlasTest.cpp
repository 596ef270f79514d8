#include "engine/renderer/FontAtlas.h"

#include "engine/core/Geometry.h"
#include "engine/renderer/DistanceField.h"
#include "engine/renderer/FontAtlasCache.h"
#include "engine/renderer/FontFreeType.h"
#include "engine/renderer/Texture2D.h"
#include "tests/engine/renderer/PageReader.h"
#include "tests/support/GLCallCounter.h"
#include "tests/support/GLTest.h"
#include "tests/support/TemporaryHome.h"

#include <map>
#include <tuple>

using namespace engine;

namespace {

constexpr const char* K_LATIN_FONT = "fonts/arial.ttf";
constexpr const char* K_CHINESE_FONT = "fonts/TTAiQingXiJ_0.ttf";

std::u16string charactersFrom(char16_t first, int count) {
    std::u16string text;
    for (int i = 0; i < count; ++i)
        text += static_cast<char16_t>(first + i);
    return text;
}

std::string readFont(const std::string& name) {
    std::ifstream file(std::string(std::getenv("BRINDLEMAR_RESOURCES")) + '/' + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

class FontAtlasTest : public GLTest {
protected:
    FontAtlasTest() : GLTest(FontAtlas::PAGE_SIZE, FontAtlas::PAGE_SIZE) {}

    static LetterDefinition getLetter(const FontAtlas& atlas, char16_t unit) {
        LetterDefinition letter;
        EXPECT_TRUE(atlas.getLetterDefinitionForChar(unit, letter)) << int{unit};
        return letter;
    }
};

} // namespace

TEST_F(FontAtlasTest, MeasuresLettersInWholePixels) {
    struct Case {
        int outline;
        bool distanceField;
        float width, height, offsetX, offsetY;
        float lineHeight;
    };
    // An S of 14 x 17 pixels, 1 right of the pen; the ascender is 22.
    for (const Case& expected :
         {Case{0, false, 16, 19, 2, 4, 28}, Case{2, false, 20, 23, 0, 4, 32}, Case{0, true, 22, 26, 5, 1, 28}}) {
        const RefPtr<FontAtlas> atlas = FontAtlasCache::getFontAtlasTTF(
            {K_LATIN_FONT, 24, GlyphCollection::DYNAMIC, "", expected.distanceField, expected.outline});
        ASSERT_TRUE(atlas);
        EXPECT_EQ(atlas->getLineHeight(), expected.lineHeight);
        EXPECT_TRUE(atlas->prepareLetterDefinitions(u" S"));
        const LetterDefinition letter = getLetter(*atlas, u'S');
        EXPECT_EQ(letter.width, expected.width);
        EXPECT_EQ(letter.height, expected.height);
        EXPECT_EQ(letter.offsetX, expected.offsetX);
        EXPECT_EQ(letter.offsetY, expected.offsetY);
        EXPECT_EQ(letter.xAdvance, 16);
        EXPECT_EQ(letter.u, 1) << "the space takes a pixel";

        const LetterDefinition space = getLetter(*atlas, u' ');
        EXPECT_EQ(space.width, 0);
        EXPECT_GT(space.xAdvance, 0);
    }
}

// Every letter's cell on every page holds exactly the letter's own picture: nothing overlaps, is cut or isn't uploaded.
TEST_F(FontAtlasTest, KeepsEachLetterWholeOverManyPages) {
    struct Case {
        const char* font;
        int size;
        int outline;
        bool distanceField;
        int letters;
        int minimumPages;
    };
    const PageReader reader;
    for (const Case& test : {Case{K_LATIN_FONT, 9, 0, false, 600, 1}, Case{K_LATIN_FONT, 47, 0, false, 600, 2},
                             Case{K_LATIN_FONT, 130, 0, false, 90, 3}, Case{K_LATIN_FONT, 300, 0, false, 12, 3},
                             Case{K_LATIN_FONT, 33, 1, false, 600, 2}, Case{K_LATIN_FONT, 60, 7, false, 300, 3},
                             Case{K_LATIN_FONT, 19, 0, true, 600, 2}, Case{K_LATIN_FONT, 41, 0, true, 250, 2},
                             Case{K_CHINESE_FONT, 24, 0, false, 500, 2}, Case{K_CHINESE_FONT, 31, 3, false, 300, 2},
                             Case{K_CHINESE_FONT, 22, 0, true, 300, 2}, Case{K_CHINESE_FONT, 490, 0, false, 4, 3}}) {
        SCOPED_TRACE(testing::Message() << test.font << ' ' << test.size << " outline " << test.outline
                                        << " distance field " << test.distanceField);
        const RefPtr<FontAtlas> atlas = FontAtlasCache::getFontAtlasTTF(
            {test.font, test.size, GlyphCollection::DYNAMIC, "", test.distanceField, test.outline});
        ASSERT_TRUE(atlas);
        // In pieces of all lengths, as texts come.
        const std::u16string text = charactersFrom(test.font == K_LATIN_FONT ? u'!' : u'\u4e00', test.letters);
        for (std::size_t begin = 0, length = 1; begin < text.size(); begin += length++)
            atlas->prepareLetterDefinitions(text.substr(begin, length));
        EXPECT_GE(atlas->getPageCount(), test.minimumPages);

        const auto font =
            FontFreeType::create(test.font, test.size, GlyphCollection::DYNAMIC, "", test.distanceField, test.outline);
        const int padding = test.distanceField ? 2 * DISTANCE_FIELD_SPREAD : 0;
        const int bytesPerPixel = test.outline > 0 ? 2 : 1;
        std::map<int, std::vector<PageReader::Pixel>> pages;
        std::vector<unsigned char> single(std::size_t{FontAtlas::PAGE_SIZE} * FontAtlas::PAGE_SIZE * 2);
        for (const char16_t unit : text) {
            LetterDefinition letter;
            if (!atlas->getLetterDefinitionForChar(unit, letter) || letter.width == 0)
                continue;
            const GlyphBitmap glyph = font->getGlyphBitmap(unit);
            const int width = glyph.width + padding + 2;
            const int height = glyph.height + padding + 2;
            ASSERT_EQ(letter.width, width);
            ASSERT_EQ(letter.height, height);
            const int left = static_cast<int>(letter.u);
            const int top = static_cast<int>(letter.v);
            ASSERT_LE(left + width, FontAtlas::PAGE_SIZE);
            ASSERT_LE(top + height, FontAtlas::PAGE_SIZE);
            if (!pages.contains(letter.textureId)) {
                ASSERT_TRUE(atlas->getTexture(letter.textureId));
                pages[letter.textureId] = reader.read(*atlas->getTexture(letter.textureId));
            }
            const auto& page = pages[letter.textureId];
            std::fill(single.begin(), single.end(), 0);
            font->renderCharAt(single.data(), 1, 1, glyph);
            for (int y = 0; y < height; ++y) {
                for (int x = 0; x < width; ++x) {
                    const PageReader::Pixel& pixel = page[(top + y) * FontAtlas::PAGE_SIZE + left + x];
                    const unsigned char* expected = &single[(y * FontAtlas::PAGE_SIZE + x) * bytesPerPixel];
                    ASSERT_EQ(pixel.glyph, expected[bytesPerPixel - 1]) << int{unit} << ": " << x << ", " << y;
                    if (test.outline > 0)
                        ASSERT_EQ(pixel.outline, expected[0]) << int{unit} << ": " << x << ", " << y;
                }
            }
        }
    }
}

TEST_F(FontAtlasTest, LeavesOutPicturesWiderThanAPage) {
    const RefPtr<FontAtlas> atlas = FontAtlasCache::getFontAtlasTTF({K_LATIN_FONT, 700});
    ASSERT_TRUE(atlas);
    atlas->prepareLetterDefinitions(u"Wi");
    EXPECT_EQ(getLetter(*atlas, u'W').width, 0);
    EXPECT_GT(getLetter(*atlas, u'W').xAdvance, 512);
}

TEST_F(FontAtlasTest, RendersAndUploadsOnlyNewLetters) {
    const RefPtr<FontAtlas> atlas = FontAtlasCache::getFontAtlasTTF({K_LATIN_FONT, 20});
    ASSERT_TRUE(atlas);
    GLCallCounter calls;
    EXPECT_TRUE(atlas->prepareLetterDefinitions(u"banana"));
    EXPECT_EQ(calls.count("glTexSubImage2D"), 1);
    EXPECT_FALSE(atlas->prepareLetterDefinitions(u"nab"));
    EXPECT_FALSE(atlas->prepareLetterDefinitions(u""));
    EXPECT_EQ(calls.count("glTexSubImage2D"), 1);
}

TEST_F(FontAtlasTest, PreparesAskedCollections) {
    const RefPtr<FontAtlas> latin = FontAtlasCache::getFontAtlasTTF({K_LATIN_FONT, 20, GlyphCollection::LATIN1});
    EXPECT_FALSE(latin->prepareLetterDefinitions(u" !~\u00a1\u00fe"));
    EXPECT_TRUE(latin->prepareLetterDefinitions(u"\u00ff"));
    const RefPtr<FontAtlas> custom =
        FontAtlasCache::getFontAtlasTTF({K_LATIN_FONT, 21, GlyphCollection::CUSTOM, "h\u00e9"});
    EXPECT_FALSE(custom->prepareLetterDefinitions(u"\u00e9h"));
    EXPECT_TRUE(custom->prepareLetterDefinitions(u"e"));
}

TEST_F(FontAtlasTest, IsSharedWhileSomebodyHoldsIt) {
    const auto get = [](int size, bool distanceField, int outline) {
        return FontAtlasCache::getFontAtlasTTF(
            {K_LATIN_FONT, size, GlyphCollection::DYNAMIC, "", distanceField, outline});
    };
    RefPtr<FontAtlas> first = get(24, false, 0);
    RefPtr<FontAtlas> second = get(24, false, 0);
    EXPECT_EQ(first, second);
    EXPECT_NE(first, get(25, false, 0));
    EXPECT_NE(first, get(24, true, 0));
    const RefPtr<FontAtlas> outlined = get(24, false, 1);
    EXPECT_NE(first, outlined);
    EXPECT_EQ(outlined, get(24, true, 1)) << "an outline leaves no distance field";

    const std::uint32_t id = first->getId();
    first = nullptr;
    EXPECT_EQ(get(24, false, 0)->getId(), id);
    second = nullptr;
    EXPECT_NE(get(24, false, 0)->getId(), id);
}

TEST_F(FontAtlasTest, RefusesFilesThatAreNoFonts) {
    const TemporaryHome home;
    EXPECT_FALSE(FontAtlasCache::getFontAtlasTTF({home.path() + "missing.ttf", 24}));
    EXPECT_FALSE(FontAtlasCache::getFontAtlasTTF({home.write("empty.ttf", ""), 24}));
    EXPECT_FALSE(FontAtlasCache::getFontAtlasTTF({home.write("text.ttf", "no font"), 24}));
    EXPECT_FALSE(FontAtlasCache::getFontAtlasTTF({home.write("cut.ttf", readFont(K_LATIN_FONT).substr(0, 5000)), 24}));
}

// Fonts outlive the director's reset while labels wait in the autorelease pool.
TEST_F(FontAtlasTest, OutlivesTheShutdownOfFreeType) {
    const RefPtr<FontAtlas> atlas =
        FontAtlasCache::getFontAtlasTTF({K_LATIN_FONT, 24, GlyphCollection::DYNAMIC, "", false, 2});
    FontFreeType::shutdownFreeType();
    EXPECT_TRUE(atlas->prepareLetterDefinitions(u"x"));
    EXPECT_TRUE(FontAtlasCache::getFontAtlasTTF({K_LATIN_FONT, 25}));
}

TEST_F(FontAtlasTest, FindsCharactersOfChineseEncodings) {
    // The Chinese font with its Unicode tables declared as GB 2312: "\u554a", B0A1 there, shows what U+B0A1 showed.
    std::string bytes = readFont(K_CHINESE_FONT);
    const auto read = [&bytes](std::size_t offset, int size) {
        std::size_t value = 0;
        for (int i = 0; i < size; ++i)
            value = value << 8 | static_cast<unsigned char>(bytes.at(offset + i));
        return value;
    };
    const std::size_t font = bytes.starts_with("ttcf") ? read(12, 4) : 0;
    for (std::size_t table = font + 12; table < font + 12 + 16 * read(font + 4, 2); table += 16) {
        if (bytes.substr(table, 4) == "post") {
            bytes[table] = 'P'; // FreeType would make a Unicode table from the glyph names in it
        } else if (bytes.substr(table, 4) == "cmap") {
            const std::size_t cmap = read(table + 8, 4);
            for (std::size_t i = 0; i < read(cmap + 2, 2); ++i)
                bytes.replace(cmap + 4 + 8 * i, 4, std::string("\0\3\0\3", 4));
        }
    }
    const TemporaryHome home;
    const auto unicode = FontFreeType::create(K_CHINESE_FONT, 40, GlyphCollection::DYNAMIC, "", false, 0);
    const auto chinese = FontFreeType::create(home.write("gb.ttf", bytes), 40, GlyphCollection::DYNAMIC, "", false, 0);
    ASSERT_TRUE(chinese);
    ASSERT_EQ(chinese->getEncoding(), FontFreeType::Encoding::GB2312);

    // Neither U+00B0, which is two bytes long in GB 2312, nor U+0E01, which isn't there, may shift what follows.
    const RefPtr<FontAtlas> atlas = chinese->createFontAtlas();
    atlas->prepareLetterDefinitions(u"\u00b0\u0e01\u554a");
    const auto expectGlyph = [&](char16_t unit, unsigned code) {
        const GlyphBitmap glyph = unicode->getGlyphBitmap(code);
        const LetterDefinition letter = getLetter(*atlas, unit);
        EXPECT_EQ(letter.width, glyph.width + 2) << int{unit};
        EXPECT_EQ(letter.height, glyph.height + 2) << int{unit};
        EXPECT_EQ(letter.xAdvance, glyph.xAdvance) << int{unit};
    };
    expectGlyph(u'\u00b0', 0xb0);
    expectGlyph(u'\u554a', 0xb0a1);
}
