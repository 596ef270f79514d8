#include "app/foundation/LanguageManager.h"

#include "app/foundation/LangText.h"
#include "app/foundation/LanguageTexts.h"
#include "app/shell/GlobalConfiguration.h"
#include "engine/platform/UserDefault.h"
#include "engine/renderer/FontFreeType.h"

namespace {

constexpr char LanguageKey[] = "Language";

// Text ids of the languages' names.
constexpr int EnglishName = 549;
constexpr int JapaneseName = 550;
constexpr int ChineseName = 551;

constexpr char EnglishFont[] = "fonts/arial.ttf";
constexpr char JapaneseFont[] = "fonts/MS-PGothic.ttf";
constexpr char ChineseFont[] = "fonts/TTAiQingXiJ_0.ttf";

constexpr float JapaneseMenuExtraWidth = 40; // its menu entries are longer

} // namespace

LanguageManager::LanguageManager() {
    // People name their cameras in their own language, whichever the program speaks.
    engine::FontFreeType::setFallbackFonts({EnglishFont, JapaneseFont, ChineseFont});
    loadLanguage();
}

LanguageManager* LanguageManager::getInstance() {
    static auto* const instance = new LanguageManager;
    return instance;
}

bool LanguageManager::loadLanguage() {
    m_language = 0;
    const int saved = engine::UserDefault::getInstance()->getInt(LanguageKey);
    setLanguage(saved == 0 ? English : saved);
    return true;
}

void LanguageManager::setLanguage(int language) {
    if (language == m_language && m_language != 0)
        return;
    LeftPartWidth = VisibleSize.width * 0.5f;
    switch (language) {
    case Chinese:
        m_language = Chinese;
        m_texts = buildChineseTexts();
        AppFontFile = ChineseFont;
        break;
    case Japanese:
        m_language = Japanese;
        m_texts = buildJapaneseTexts();
        AppFontFile = JapaneseFont;
        LeftPartWidth += JapaneseMenuExtraWidth;
        break;
    default:
        m_language = English;
        m_texts = buildEnglishTexts();
        AppFontFile = EnglishFont;
    }
    SmallFontSize = 22;
    LargeFontSize = 32;
    engine::UserDefault::getInstance()->setInt(LanguageKey, m_language);
}

std::string LanguageManager::findText(int id) const {
    const auto found = m_texts.find(id);
    return found == m_texts.end() ? std::string() : found->second;
}

std::string LanguageManager::getLanguageName() const {
    switch (m_language) {
    case Chinese:
        return findText(ChineseName);
    case Japanese:
        return findText(JapaneseName);
    default:
        return findText(EnglishName);
    }
}

std::string getLangText(int id) {
    return LanguageManager::getInstance()->findText(id);
}
