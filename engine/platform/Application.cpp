#include "engine/platform/Application.h"

#include "engine/core/PoolManager.h"
#include "engine/platform/DirectorCaller.h"
#include "engine/platform/Host.h"

#include <glib.h>

#include <algorithm>
#include <iterator>
#include <string_view>

namespace engine {

namespace {

struct Language {
    std::string_view code;
    LanguageType type;
};

constexpr Language LANGUAGES[] = {
    {"zh", LanguageType::CHINESE},   {"en", LanguageType::ENGLISH},   {"fr", LanguageType::FRENCH},
    {"it", LanguageType::ITALIAN},   {"de", LanguageType::GERMAN},    {"es", LanguageType::SPANISH},
    {"nl", LanguageType::DUTCH},     {"ru", LanguageType::RUSSIAN},   {"ko", LanguageType::KOREAN},
    {"ja", LanguageType::JAPANESE},  {"hu", LanguageType::HUNGARIAN}, {"pt", LanguageType::PORTUGUESE},
    {"ar", LanguageType::ARABIC},    {"nb", LanguageType::NORWEGIAN}, {"pl", LanguageType::POLISH},
    {"tr", LanguageType::TURKISH},   {"uk", LanguageType::UKRAINIAN}, {"ro", LanguageType::ROMANIAN},
    {"bg", LanguageType::BULGARIAN},
};

Application* s_application = nullptr;

} // namespace

Application* Application::getInstance() {
    return s_application;
}

Application::Application() {
    s_application = this;
}

Application::~Application() {
    PoolManager::destroyInstance();
    s_application = nullptr;
}

void Application::run() {
    if (applicationDidFinishLaunching())
        DirectorCaller::sharedDirectorCaller()->startMainLoop();
}

void Application::setAnimationInterval(float seconds) {
    DirectorCaller::sharedDirectorCaller()->setAnimationInterval(seconds);
}

std::string Application::getCurrentLanguageCode() const {
    // Such as "pt_BR.UTF-8", "sv" or "C".
    const std::string_view locale = g_get_language_names()[0];
    const std::string_view code = locale.substr(0, locale.find_first_of("_.@"));
    return code == "C" || code == "POSIX" ? "en" : std::string(code);
}

LanguageType Application::getCurrentLanguage() const {
    const auto language = std::find_if(std::begin(LANGUAGES), std::end(LANGUAGES),
                                       [code = getCurrentLanguageCode()](const Language& l) { return l.code == code; });
    return language == std::end(LANGUAGES) ? LanguageType::ENGLISH : language->type;
}

Application::Platform Application::getTargetPlatform() const {
    const Host* host = Host::getInstance();
    return host && host->isTablet() ? Platform::IPAD : Platform::IPHONE;
}

bool Application::openURL(const std::string& url) {
    Host* host = Host::getInstance();
    return host && host->openURL(url);
}

} // namespace engine
