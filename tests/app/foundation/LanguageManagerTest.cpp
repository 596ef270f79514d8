#include "app/foundation/LanguageManager.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/foundation/MonthNames.h"
#include "engine/core/StringUtils.h"
#include "engine/platform/FileUtils.h"
#include "engine/platform/UserDefault.h"
#include "tests/support/TemporaryHome.h"

#include <ft2build.h>
#include <gtest/gtest.h>
#include <set>
#include FT_FREETYPE_H

namespace {

constexpr TextId ALL_TEXTS[] = {
#define TEXT(name, english, japanese, chinese) TextId::name,
#include "app/foundation/texts.inc"
#undef TEXT
};

const struct {
    int number;
    std::set<TextId> missing;
    const char* name;
    const char* font;
    float menuWidth; // on a screen 640 wide
} LANGUAGES[] = {
    {LanguageManager::ENGLISH, {TextId::UPDATE_FIRMWARE_TITLE}, "English", "fonts/arial.ttf", 320},
    {LanguageManager::JAPANESE,
     {TextId::SNAPSHOT_ADDRESS, TextId::SNAPSHOT_PORT, TextId::TV_MULTIPLE_VIEW, TextId::SNAPSHOT_ADDRESS_HINT,
      TextId::SNAPSHOT_PORT_HINT, TextId::PUBLIC_ADDRESS_MAPPING, TextId::CURRENT, TextId::STATUS},
     "日本語",
     "fonts/MS-PGothic.ttf",
     360},
    {LanguageManager::CHINESE, {TextId::UPDATE_FIRMWARE_TITLE}, "中文", "fonts/TTAiQingXiJ_0.ttf", 320},
};

class LanguageManagerTest : public testing::Test {
protected:
    LanguageManagerTest() { VisibleSize = engine::Size(640, 1136); }

    static int savedLanguage() { return engine::UserDefault::getInstance()->getInt("Language"); }

    TemporaryHome m_home;
};

TEST_F(LanguageManagerTest, SwitchesTextsFontAndMenuWidth) {
    LanguageManager* manager = LanguageManager::getInstance();
    for (const int from : {1, 2, 3}) {
        for (const auto& language : LANGUAGES) {
            SCOPED_TRACE(std::to_string(from) + " to " + language.name);
            manager->setLanguage(from);
            manager->setLanguage(language.number);
            EXPECT_EQ(manager->getLanguageName(), language.name);
            EXPECT_STREQ(AppFontFile, language.font);
            EXPECT_EQ(LeftPartWidth, language.menuWidth);
            EXPECT_EQ(savedLanguage(), language.number);
            std::set<TextId> missing;
            for (const TextId text : ALL_TEXTS)
                if (getLangText(text).empty())
                    missing.insert(text);
            EXPECT_EQ(missing, language.missing);
        }
    }
}

TEST_F(LanguageManagerTest, StartsInTheSavedLanguage) {
    engine::UserDefault::getInstance()->setInt("Language", LanguageManager::JAPANESE);
    EXPECT_EQ(getLangText(TextId::UPDATE_FIRMWARE_TITLE), "ファームウェアを更新");
    EXPECT_STREQ(AppFontFile, "fonts/MS-PGothic.ttf");
}

TEST_F(LanguageManagerTest, TakesUnknownNumbersForEnglish) {
    EXPECT_EQ(getLangText(TextId::SUBMIT), "Submit");
    EXPECT_EQ(savedLanguage(), LanguageManager::ENGLISH);
    engine::UserDefault::getInstance()->setInt("Language", 7);
    LanguageManager::getInstance()->loadLanguage();
    EXPECT_EQ(getLangText(TextId::SUBMIT), "Submit");
    EXPECT_EQ(savedLanguage(), LanguageManager::ENGLISH);
}

TEST_F(LanguageManagerTest, LeavesEverythingAloneWhenTheLanguageStays) {
    LanguageManager::getInstance()->setLanguage(LanguageManager::CHINESE);
    LeftPartWidth = 1;
    LanguageManager::getInstance()->setLanguage(LanguageManager::CHINESE);
    EXPECT_EQ(LeftPartWidth, 1);
}

TEST_F(LanguageManagerTest, NamesMonths) {
    const struct {
        int language;
        const char* fullNames[12];
        const char* shortNames[12];
    } cases[] = {
        {LanguageManager::ENGLISH,
         {"January", "February", "March", "April", "May", "June", "July", "August", "September", "October", "November",
          "December"},
         {"Jan", "Feb", "Mar", "Apr", "May", "June", "July", "Aug", "Sept", "Oct", "Nov", "Dec"}},
        {LanguageManager::CHINESE,
         {"一月", "二月", "三月", "四月", "五月", "六月", "七月", "八月", "九月", "十月", "十一月", "十二月"},
         {"1月", "2月", "3月", "4月", "5月", "6月", "7月", "8月", "9月", "10月", "11月", "12月"}},
    };
    for (const auto& names : cases) {
        LanguageManager::getInstance()->setLanguage(names.language);
        for (int month = 1; month <= 12; ++month) {
            EXPECT_EQ(monthName(month), names.fullNames[month - 1]);
            EXPECT_EQ(monthShortName(month), names.shortNames[month - 1]);
        }
        for (const int month : {-1, 0, 13}) {
            EXPECT_EQ(monthName(month), "");
            EXPECT_EQ(monthShortName(month), "");
        }
    }
}

TEST_F(LanguageManagerTest, KeepsWhatScreensPutValuesInto) {
    // The storage page replaces the marker by a number; the RTSP address goes on with the host.
    for (const auto& language : LANGUAGES) {
        LanguageManager::getInstance()->setLanguage(language.number);
        EXPECT_NE(getLangText(TextId::DATA_USE).find("xxx"), std::string::npos) << language.name;
        EXPECT_TRUE(getLangText(TextId::STREAM_PASSWORD_HINT).ends_with("\n\nrtsp://username:password@"))
            << language.name;
        EXPECT_TRUE(getLangText(TextId::PRIVACY_POLICY).ends_with("(")) << language.name;
    }
}

TEST_F(LanguageManagerTest, HasFontsForAllItsTexts) {
    FT_Library library = nullptr;
    ASSERT_EQ(FT_Init_FreeType(&library), 0);
    for (const auto& language : LANGUAGES) {
        const engine::Data file = engine::FileUtils::getInstance()->readDataFile(language.font);
        FT_Face face = nullptr;
        ASSERT_EQ(FT_New_Memory_Face(library, file.getBytes(), file.getSize(), 0, &face), 0) << language.font;
        LanguageManager::getInstance()->setLanguage(language.number);
        for (const TextId id : ALL_TEXTS) {
            const std::string text = getLangText(id);
            std::u16string characters;
            EXPECT_TRUE(engine::StringUtils::utf8ToUtf16(text, characters)) << text;
            for (const char16_t character : characters) {
                EXPECT_TRUE(character == '\n' || FT_Get_Char_Index(face, character) != 0)
                    << language.name << " '" << text << "'"
                    << " U+" << std::hex << static_cast<unsigned>(character);
            }
        }
        FT_Done_Face(face);
    }
    FT_Done_FreeType(library);
}

} // namespace
