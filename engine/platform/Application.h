#pragma once

#include <string>

namespace engine {

enum class LanguageType {
    ENGLISH = 0,
    CHINESE,
    FRENCH,
    ITALIAN,
    GERMAN,
    SPANISH,
    DUTCH,
    RUSSIAN,
    KOREAN,
    JAPANESE,
    HUNGARIAN,
    PORTUGUESE,
    ARABIC,
    NORWEGIAN,
    POLISH,
    TURKISH,
    UKRAINIAN,
    ROMANIAN,
    BULGARIAN,
};

/// The one object that stands for the running program, which derives its own class from it. Main thread only.
class Application {
public:
    /// The service's servers know these kinds by number.
    enum class Platform {
        WINDOWS = 0,
        LINUX,
        MAC,
        ANDROID,
        IPHONE,
        IPAD,
        BLACKBERRY,
        NACL,
        EMSCRIPTEN,
        TIZEN,
        WINRT,
        WP8,
    };

    /// Null before the program has made its application and after that has ended.
    static Application* getInstance();

    virtual ~Application();
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;

    /// Launches the program and, if it agrees, starts the engine's ticks. Returns at once. The GL view is attached to
    /// the director before.
    void run();

    /// Shows the first scene. False leaves the program without ticks.
    virtual bool applicationDidFinishLaunching() = 0;
    /// The machine goes to sleep. A window that is merely hidden is no reason: alarms arrive all the same.
    virtual void applicationDidEnterBackground() = 0;
    /// The machine has woken up.
    virtual void applicationWillEnterForeground() = 0;

    /// Seconds between two calls of the director's main loop.
    virtual void setAnimationInterval(float seconds);

    /// The user's preferred language, English for any that isn't listed above.
    LanguageType getCurrentLanguage() const;
    /// Its ISO 639 code, such as "ja".
    std::string getCurrentLanguageCode() const;

    /// The servers know this client as one of the two phone kinds.
    Platform getTargetPlatform() const;

    /// See `Host::openURL`.
    bool openURL(const std::string& url);

protected:
    Application();
};

} // namespace engine
