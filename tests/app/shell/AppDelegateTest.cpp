#include "app/shell/AppDelegate.h"

#include "app/account/AutoLogin.h"
#include "app/account/ChangeMode.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/net/AccountData.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/platform/GLViewImpl.h"
#include "engine/platform/UserDefault.h"
#include "engine/platform/headless/HeadlessHost.h"
#include "engine/platform/headless/HeadlessSurfaceView.h"
#include "tests/support/TemporaryHome.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <algorithm>
#include <cstdlib>
#include <string>
#include <utility>

using namespace engine;

namespace {

/// A machine that the program is started on. Its gateway is a server that only listens.
class AppDelegateTest : public testing::Test {
protected:
    AppDelegateTest() { ::setenv("BRINDLEMAR_GATEWAY", "127.0.0.1", 1); }

    ~AppDelegateTest() override { endEngine(); }

    static void endEngine() {
        if (Director* director = Director::getInstanceIfExists()) {
            director->end();
            director->mainLoop();
        }
    }

    void launch(const Size& frame = {375, 667}) {
        auto surface = HeadlessSurfaceView::create(frame, 1);
        ASSERT_TRUE(surface) << "no GL context";
        Director::getInstance()->setOpenGLView(GLViewImpl::createWithView(std::move(surface)));
        m_application.run();
        m_host.refresh();
    }

    template <typename Page>
    static bool shows() {
        const auto& pages = Director::getInstance()->getRunningScene()->getChildren();
        return std::any_of(pages.begin(), pages.end(),
                           [](const auto& page) { return dynamic_cast<Page*>(&*page) != nullptr; });
    }

    static UserDefault* settings() { return UserDefault::getInstance(); }

    TemporaryHome m_home;
    HeadlessHost m_host;
    AppDelegate m_application;
};

TEST_F(AppDelegateTest, MakesItsKeysOnTheFirstRunAndAsksForTheMode) {
    launch();
    struct stat status {};
    ASSERT_EQ(::stat((WritablePath + "Key/privateKey.pem").c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600U);
    EXPECT_EQ(::stat((WritablePath + "Key/publiceKey.pem").c_str(), &status), 0);
    EXPECT_TRUE(shows<ChangeMode>());
}

TEST_F(AppDelegateTest, ReplacesALostKeyOnALaterRun) {
    const std::string oldKey = "the public key of a lost private one";
    m_home.write("data/brindlemar/Key/publiceKey.pem", oldKey);
    launch();
    EXPECT_NE(m_home.read("data/brindlemar/Key/privateKey.pem"), "");
    EXPECT_NE(m_home.read("data/brindlemar/Key/publiceKey.pem"), oldKey);
}

TEST_F(AppDelegateTest, StartsEvenIfItsKeysCanNotBeWritten) {
    m_home.write("data/brindlemar/Key", "a file where the directory belongs");
    launch();
    EXPECT_TRUE(shows<ChangeMode>());
}

TEST_F(AppDelegateTest, SignsInAgainFromTheStoredSession) {
    settings()->setInt("Mode", 3);
    settings()->setInt("UserId", 12);
    settings()->setString("Token", "00112233445566778899aabbccddeeff");
    launch();
    EXPECT_EQ(SelectedMode, 3);
    EXPECT_TRUE(shows<AutoLogin>());
}

TEST_F(AppDelegateTest, AsksForTheModeWhenTheSessionIsIncomplete) {
    settings()->setInt("Mode", 3);
    settings()->setInt("UserId", 12);
    launch();
    EXPECT_TRUE(shows<ChangeMode>());
}

TEST_F(AppDelegateTest, RestsWhileTheMachineSleeps) {
    launch();
    const std::uint32_t frames = Director::getInstance()->getTotalFrames();
    m_host.sleep();
    EXPECT_TRUE(InBackground);
    EXPECT_NE(BackgroundTime, Clock::SteadyPoint());
    m_host.refresh(60);
    EXPECT_EQ(Director::getInstance()->getTotalFrames(), frames);

    m_host.wake();
    EXPECT_FALSE(InBackground);
    EXPECT_TRUE(PlayerWentToBackground); // until the player has seen it
    m_host.refresh(60);
    EXPECT_EQ(Director::getInstance()->getTotalFrames(), frames + 60);
}

TEST_F(AppDelegateTest, FitsScreensOfAllShapes) {
    const struct {
        Size frame;
        float designHeight;
        float popupWidth;
    } screens[] = {
        {{320, 480}, 960, 560},  {{320, 568}, 1136, 560}, {{375, 667}, 1138, 560}, {{768, 1024}, 853 + 1 / 3.0F, 560},
        {{1024, 768}, 853, 560},
    };
    for (const auto& [frame, designHeight, popupWidth] : screens) {
        SCOPED_TRACE(frame.width);
        launch(frame);
        EXPECT_EQ(VisibleWidth, 640);
        EXPECT_FLOAT_EQ(VisibleHeight, designHeight);
        EXPECT_EQ(PopupWidth, popupWidth);
        const Rect& viewport = Director::getInstance()->getOpenGLView()->getViewportRect();
        EXPECT_EQ(viewport.size, frame); // no bars, nothing cut off
        endEngine();
    }
}

} // namespace
