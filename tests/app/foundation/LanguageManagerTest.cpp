#include "app/foundation/LanguageManager.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/foundation/LanguageTexts.h"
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

constexpr int LAST_ID = 602;

const struct {
    int number;
    std::map<int, std::string> (*build)();
    std::set<int> missing;
    const char* name;
    const char* font;
    float menuWidth; // on a screen 640 wide
} LANGUAGES[] = {
    {LanguageManager::ENGLISH, buildEnglishTexts, {45, 331}, "English", "fonts/arial.ttf", 320},
    {LanguageManager::JAPANESE,
     buildJapaneseTexts,
     {45, 216, 217, 218, 222, 223, 230, 425, 426},
     "日本語",
     "fonts/MS-PGothic.ttf",
     360},
    {LanguageManager::CHINESE, buildChineseTexts, {45, 331}, "中文", "fonts/TTAiQingXiJ_0.ttf", 320},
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
            for (int id = 0; id <= LAST_ID + 1; ++id) {
                const bool empty = id == 0 || id == 241 || id > LAST_ID || language.missing.count(id) != 0;
                EXPECT_EQ(getLangText(id).empty(), empty) << id;
            }
        }
    }
}

TEST_F(LanguageManagerTest, StartsInTheSavedLanguage) {
    engine::UserDefault::getInstance()->setInt("Language", LanguageManager::JAPANESE);
    EXPECT_EQ(getLangText(331), "ファームウェアを更新");
    EXPECT_STREQ(AppFontFile, "fonts/MS-PGothic.ttf");
}

TEST_F(LanguageManagerTest, TakesUnknownNumbersForEnglish) {
    EXPECT_EQ(getLangText(1), "Submit");
    EXPECT_EQ(savedLanguage(), LanguageManager::ENGLISH);
    engine::UserDefault::getInstance()->setInt("Language", 7);
    LanguageManager::getInstance()->loadLanguage();
    EXPECT_EQ(getLangText(1), "Submit");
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

TEST(LanguageTexts, KeepWhatScreensPutValuesInto) {
    // The storage page replaces the marker by a number; the RTSP address goes on with the host.
    for (const auto& language : LANGUAGES) {
        const std::map<int, std::string> texts = language.build();
        EXPECT_NE(texts.at(309).find("xxx"), std::string::npos) << language.name;
        EXPECT_TRUE(texts.at(319).ends_with("\n\nrtsp://username:password@")) << language.name;
        EXPECT_TRUE(texts.at(413).ends_with("(")) << language.name;
    }
}

TEST(LanguageTexts, AreCoveredByTheirFonts) {
    FT_Library library = nullptr;
    ASSERT_EQ(FT_Init_FreeType(&library), 0);
    for (const auto& language : LANGUAGES) {
        const engine::Data file = engine::FileUtils::getInstance()->readDataFile(language.font);
        FT_Face face = nullptr;
        ASSERT_EQ(FT_New_Memory_Face(library, file.getBytes(), file.getSize(), 0, &face), 0) << language.font;
        for (const auto& [id, text] : language.build()) {
            std::u16string characters;
            EXPECT_TRUE(engine::StringUtils::utf8ToUtf16(text, characters)) << id;
            for (const char16_t character : characters) {
                EXPECT_TRUE(character == '\n' || FT_Get_Char_Index(face, character) != 0)
                    << language.name << ' ' << id << " U+" << std::hex << static_cast<unsigned>(character);
            }
        }
        FT_Done_Face(face);
    }
    FT_Done_FreeType(library);
}

} // namespace
