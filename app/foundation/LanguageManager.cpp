#include "app/foundation/LanguageManager.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "engine/platform/UserDefault.h"
#include "engine/renderer/FontFreeType.h"

namespace {

constexpr char LANGUAGE_KEY[] = "Language";

struct Wording {
    const char* english;
    const char* japanese;
    const char* chinese;
};

/// In the order of TextId.
constexpr Wording WORDINGS[] = {
#define TEXT(name, english, japanese, chinese) {english, japanese, chinese},
#include "app/foundation/texts.inc"
#undef TEXT
};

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
        AppFontFile = CHINESE_FONT;
        break;
    case JAPANESE:
        m_language = JAPANESE;
        AppFontFile = JAPANESE_FONT;
        LeftPartWidth += JAPANESE_MENU_EXTRA_WIDTH;
        break;
    default:
        m_language = ENGLISH;
        AppFontFile = ENGLISH_FONT;
    }
    SmallFontSize = 22;
    LargeFontSize = 32;
    engine::UserDefault::getInstance()->setInt(LANGUAGE_KEY, m_language);
}

std::string LanguageManager::findText(TextId id) const {
    const Wording& wording = WORDINGS[static_cast<std::size_t>(id)];
    switch (m_language) {
    case CHINESE:
        return wording.chinese;
    case JAPANESE:
        return wording.japanese;
    default:
        return wording.english;
    }
}

std::string LanguageManager::getLanguageName() const {
    switch (m_language) {
    case CHINESE:
        return findText(TextId::CHINESE);
    case JAPANESE:
        return findText(TextId::JAPANESE);
    default:
        return findText(TextId::ENGLISH);
    }
}

std::string getLangText(TextId id) {
    return LanguageManager::getInstance()->findText(id);
}
