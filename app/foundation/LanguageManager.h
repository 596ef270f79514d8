#pragma once

#include <string>

enum class TextId;

/// The program's texts in the language that the user chose. Main thread only.
class LanguageManager {
public:
    static constexpr int ENGLISH = 1;
    static constexpr int JAPANESE = 2;
    static constexpr int CHINESE = 3;

    /// The first call loads the language saved in the settings, so the screen size must be known by then.
    static LanguageManager* getInstance();

    /// Always true.
    bool loadLanguage();
    /// Also sets the font and the width of the side menu, and saves the choice. Other numbers mean English.
    /// Texts already on the screen stay as they are.
    void setLanguage(int language);

    /// Empty for a text that this language lacks.
    std::string findText(TextId id) const;
    /// The current language, named in itself.
    std::string getLanguageName() const;

private:
    LanguageManager();

    int m_language = 0; // until the first load
};
