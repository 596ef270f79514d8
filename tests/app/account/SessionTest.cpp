#include "app/net/account/SignIn.h"

#include "app/net/AccountData.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/ServerChangeMgr.h"
#include "app/ui/Pages.h"
#include "engine/platform/UserDefault.h"
#include "tests/support/ScreenTest.h"

using namespace engine;

namespace {

class SessionTest : public ScreenTest {
protected:
    void signIn() {
        signInAs(VIEWER_MODE);
        ASSERT_TRUE(waitForText("Front Door"));
    }

    std::size_t countConnections() const {
        return service
            .entries([](const Json::Value& entry) {
                return entry["event"] == "connected" && entry["server"] == "application";
            })
            .size();
    }
};

TEST_F(SessionTest, FollowsTheServersNotices) {
    signIn();
    ASSERT_TRUE(
        service.waitForFrame(FrameCommand::BIND_VIEWER_MEDIA, 1, [this] { host().refresh(); })); // the media connection
    const std::size_t before = countConnections();
    service.follow(pushOf(FrameCommand::NET_ERROR, R"("body":{"code":1})"));
    ASSERT_TRUE(turnUntil(
        [&] { return countConnections() > before && service.frames(FrameCommand::USER_RELOGIN).size() == 1; }));
    EXPECT_TRUE(isShown("Front Door"));
    ASSERT_TRUE(turnUntil([] { return LinuxNetMgr::getInstance()->isLoggedIn(); }));

    service.follow(pushOf(FrameCommand::NET_ERROR, R"("body":{"code":5})"));
    ASSERT_TRUE(waitForText("Login error, please login again!"));
    tapText("OK");
    ASSERT_TRUE(waitForText("LOGIN"));
    EXPECT_EQ(AccountData::getInstance()->getToken(), "");
    EXPECT_EQ(UserDefault::getInstance()->getString("Token"), "");
}

TEST_F(SessionTest, EndsWhenTheServiceSignsAViewerOutWhileAPageWaits) {
    signIn();
    service.follow(answerTo(FrameCommand::GET_TIMEZONE, R"("silent":true)"));
    openPreferences();
    ASSERT_TRUE(service.waitForFrame(FrameCommand::GET_TIMEZONE, 1, [this] { host().refresh(); }));
    service.follow(pushOf(FrameCommand::NET_ERROR, R"("body":{"code":5})"));
    ASSERT_TRUE(waitForText("Login error, please login again!"));
    ASSERT_EQ(UserDefault::getInstance()->getString("Token"), "");

    service.follow(R"({"do":"drop","server":"application"})");
    ASSERT_TRUE(turnUntil([] { return ServerChangeMgr::getInstance()->isOnGateway(); }));
    EXPECT_TRUE(isShown("Login error, please login again!"));
    tapText("OK");
    EXPECT_TRUE(waitForText("LOGIN"));
    EXPECT_TRUE(service.frames(FrameCommand::USER_RELOGIN).empty());
}

TEST_F(SessionTest, SigningOffReachesTheServerBeforeTheConnectionEnds) {
    signIn();
    signOff();
    EXPECT_TRUE(service.waitForFrame(FrameCommand::USER_LOGOUT, 1, [this] { host().refresh(); }));
    EXPECT_EQ(UserDefault::getInstance()->getString("Token"), "");
    EXPECT_TRUE(turnUntil([] { return ServerChangeMgr::getInstance()->isOnGateway(); }));
}

} // namespace
