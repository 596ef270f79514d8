#include "app/foundation/LanguageManager.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/foundation/LanguageTexts.h"
#include "engine/platform/UserDefault.h"
#include "engine/renderer/FontFreeType.h"

namespace {

constexpr char LANGUAGE_KEY[] = "Language";

// Text ids of the languages' names.
constexpr int ENGLISH_NAME = 549;
constexpr int JAPANESE_NAME = 550;
constexpr int CHINESE_NAME = 551;

constexpr char ENGLISH_FONT[] = "fonts/arial.ttf";
constexpr char JAPANESE_FONT[] = "fonts/MS-PGothic.ttf";
constexpr char CHINESE_FONT[] = "fonts/TTAiQingXiJ_0.ttf";

constexpr float JAPANESE_MENU_EXTRA_WIDTH = 40; // its menu entries are longer

} // namespace

LanguageManager::LanguageManager() {
    // People name their cameras in their own language, whichever the program speaks.
    engine::FontFreeType::setFallbackFonts({ENGLISH_FONT, JAPANESE_FONT, CHINESE_FONT});
    loadLanguage();
}

LanguageManager* LanguageManager::getInstance() {
    static auto* const instance = new LanguageManager;
    return instance;
}

bool LanguageManager::loadLanguage() {
    m_language = 0;
    const int saved = engine::UserDefault::getInstance()->getInt(LANGUAGE_KEY);
    setLanguage(saved == 0 ? ENGLISH : saved);
    return true;
}

void LanguageManager::setLanguage(int language) {
    if (language == m_language && m_language != 0)
        return;
    LeftPartWidth = VisibleSize.width * 0.5f;
    switch (language) {
    case CHINESE:
        m_language = CHINESE;
        m_texts = buildChineseTexts();
        AppFontFile = CHINESE_FONT;
        break;
    case JAPANESE:
        m_language = JAPANESE;
        m_texts = buildJapaneseTexts();
        AppFontFile = JAPANESE_FONT;
        LeftPartWidth += JAPANESE_MENU_EXTRA_WIDTH;
        break;
    default:
        m_language = ENGLISH;
        m_texts = buildEnglishTexts();
        AppFontFile = ENGLISH_FONT;
    }
    SmallFontSize = 22;
    LargeFontSize = 32;
    engine::UserDefault::getInstance()->setInt(LANGUAGE_KEY, m_language);
}

std::string LanguageManager::findText(int id) const {
    const auto found = m_texts.find(id);
    return found == m_texts.end() ? std::string() : found->second;
}

std::string LanguageManager::getLanguageName() const {
    switch (m_language) {
    case CHINESE:
        return findText(CHINESE_NAME);
    case JAPANESE:
        return findText(JAPANESE_NAME);
    default:
        return findText(ENGLISH_NAME);
    }
}

std::string getLangText(int id) {
    return LanguageManager::getInstance()->findText(id);
}
