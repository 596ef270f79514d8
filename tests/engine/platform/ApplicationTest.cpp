#include "engine/platform/Application.h"

#include "engine/platform/DirectorCaller.h"
#include "tests/support/EngineTest.h"

#include <gmock/gmock.h>

#include <cstdlib>

using namespace engine;
using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {

class PlainApplication : public Application {
public:
    bool applicationDidFinishLaunching() override { return m_launches; }
    void applicationDidEnterBackground() override {}
    void applicationWillEnterForeground() override {}
    bool m_launches = true;
};

class ApplicationTest : public EngineTest {};

} // namespace

TEST(Application, SpeaksTheUsersFirstLanguage) {
    const struct {
        const char* locale;
        const char* code;
        LanguageType type;
    } languages[] = {
        {"zh_CN.UTF-8", "zh", LanguageType::CHINESE}, {"pt_BR.UTF-8", "pt", LanguageType::PORTUGUESE},
        {"ja", "ja", LanguageType::JAPANESE},         {"sr@latin", "sr", LanguageType::ENGLISH},
        {"sv_SE", "sv", LanguageType::ENGLISH},       {"C.UTF-8", "en", LanguageType::ENGLISH},
    };
    PlainApplication application;
    ::unsetenv("LANGUAGE");
    for (const auto& [locale, code, type] : languages) {
        ::setenv("LC_ALL", locale, 1);
        EXPECT_EQ(application.getCurrentLanguageCode(), code) << locale;
        EXPECT_EQ(application.getCurrentLanguage(), type) << locale;
    }
}

TEST(Application, TicksOnlyAfterALaunch) {
    HeadlessHost host;
    PlainApplication application;
    application.m_launches = false;
    application.run();
    EXPECT_FALSE(host.isTicking());
    application.m_launches = true;
    application.run();
    EXPECT_TRUE(host.isTicking());
    DirectorCaller::destroy();
    EXPECT_FALSE(host.isTicking());
}

TEST(Application, CountsIntervalsInRefreshes) {
    HeadlessHost host;
    PlainApplication application;
    for (const auto& [seconds, refreshes] : {std::pair(1 / 60.0f, 1), {1 / 30.0f, 2}, {0.25f, 15}, {0.02f, 1}}) {
        application.setAnimationInterval(seconds);
        EXPECT_EQ(host.getRefreshesPerTick(), refreshes) << seconds;
    }
}

TEST_F(ApplicationTest, FramesComeWithTheRefreshes) {
    const auto frames = [] { return Director::getInstance()->getTotalFrames(); };
    host().refresh(30);
    EXPECT_EQ(frames(), 30u);
    EXPECT_EQ(surface().getShownFrames(), 30);
    Director::getInstance()->pause();
    host().refresh(60);
    EXPECT_EQ(frames(), 34u);
}

TEST_F(ApplicationTest, HearsOfTheMachinesSleep) {
    host().sleep();
    host().wake();
    EXPECT_THAT(getLifeCycle(), ElementsAre("background", "foreground"));
}

TEST_F(ApplicationTest, TheDirectorsEndStopsTheTicks) {
    Director::getInstance()->end();
    host().refresh();
    EXPECT_FALSE(Director::getInstanceIfExists());
    EXPECT_FALSE(host().isTicking());
}
