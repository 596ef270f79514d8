#include "engine/core/StringUtils.h"
#include "engine/core/Utf8.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(StringUtilsTest, FormatsTextsOfAnyLength) {
    EXPECT_EQ(StringUtils::format("%s %03d", "id", 7), "id 007");
    EXPECT_EQ(StringUtils::format("%s", ""), "");
    for (const std::size_t length : {255u, 256u, 5000u, 102399u}) {
        const std::string text(length, 'x');
        EXPECT_EQ(StringUtils::format("%s", text.c_str()), text) << length;
    }
    EXPECT_EQ(StringUtils::format("%s", std::string(200000, 'x').c_str()).size(), 102399u);
}

TEST(StringUtilsTest, ConvertsWellFormedUtf8Only) {
    std::u16string result;
    EXPECT_TRUE(StringUtils::utf8ToUtf16("a\u00e9\u4e2d\U0001f512", result));
    EXPECT_EQ(result, u"a\u00e9\u4e2d\U0001f512");
    EXPECT_TRUE(StringUtils::utf8ToUtf16(std::string("ab\0cd", 5), result));
    EXPECT_EQ(result, u"ab");

    const char* const illFormed[] = {
        "\xC0\x80",         // overlong
        "\xE0\x9F\xBF",     // overlong
        "\xED\xA0\x80",     // surrogate
        "\xF4\x90\x80\x80", // above U+10FFFF
        "\x80",             // trail without lead
        "ok\xE4\xB8",       // cut
        "\xE4\xB8z",        // wrong trail
        "\xF8\x88\x80\x80\x80",
    };
    for (const char* text : illFormed) {
        EXPECT_FALSE(StringUtils::utf8ToUtf16(text, result)) << testing::PrintToString(text);
        EXPECT_EQ(result, u"ab");
    }
    EXPECT_TRUE(StringUtils::utf8ToUtf16("", result));
    EXPECT_EQ(result, u"");
}

TEST(StringUtilsTest, ConverterStopsInFrontOfWhatDoesNotFit) {
    const std::string text = "a\U0001f512";
    const auto* const begin = reinterpret_cast<const unsigned char*>(text.data());
    char16_t units[3];

    const unsigned char* source = begin;
    char16_t* target = units;
    EXPECT_EQ(convertUtf8ToUtf16(&source, begin + text.size(), &target, units + 2), RESULT_TARGET_FULL);
    EXPECT_EQ(source - begin, 1);
    EXPECT_EQ(target - units, 1);
    EXPECT_EQ(convertUtf8ToUtf16(&source, begin + 3, &target, units + 3), RESULT_SOURCE_CUT);
    EXPECT_EQ(convertUtf8ToUtf16(&source, begin + text.size(), &target, units + 3), RESULT_OK);
}

TEST(StringUtilsTest, ConvertsToUnitsOfEachWidth) {
    const std::string text = "\u00e9\U0001f512";
    const unsigned char* error = nullptr;
    const struct {
        int width;
        std::string expected;
    } cases[] = {
        {1, text},
        {2, std::string(reinterpret_cast<const char*>(u"\u00e9\U0001f512"), 6)},
        {4, std::string(reinterpret_cast<const char*>(U"\u00e9\U0001f512"), 8)},
        {3, ""},
    };
    for (const auto& c : cases) {
        alignas(4) char buffer[32];
        char* target = buffer;
        EXPECT_TRUE(convertUtf8ToWide(c.width, text, &target, &error));
        EXPECT_EQ(std::string(buffer, target), c.expected) << c.width;

        const std::string bad = "a\xFF";
        target = buffer;
        if (c.width != 3) {
            EXPECT_FALSE(convertUtf8ToWide(c.width, bad, &target, &error));
            EXPECT_EQ(error, reinterpret_cast<const unsigned char*>(bad.data()) + 1);
        }
    }
}

TEST(StringUtilsTest, KnowsCharacterClasses) {
    for (const char16_t unit : {0x09, 0x0D, 0x20, 0xA0, 0x200A, 0x3000})
        EXPECT_TRUE(StringUtils::isUnicodeSpace(unit)) << static_cast<int>(unit);
    for (const char16_t unit : {0x08, 0x0E, 0x200B, 0xFEFF, 0x61})
        EXPECT_FALSE(StringUtils::isUnicodeSpace(unit)) << static_cast<int>(unit);
    for (const char16_t unit : {0x2E80, 0x3042, 0x4E2D, 0x9FBF, 0xAC00, 0xFE4F})
        EXPECT_TRUE(StringUtils::isCJKUnicode(unit)) << static_cast<int>(unit);
    for (const char16_t unit : {0x2E7F, 0x2FE0, 0x9FC0, 0xD7B0, 0xFF01})
        EXPECT_FALSE(StringUtils::isCJKUnicode(unit)) << static_cast<int>(unit);
}
