#include "app/account/AutoLogin.h"
#include "app/ui/Pages.h"

#include "app/net/ConnectionValues.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/ServerChangeMgr.h"
#include "app/ui/GlobalMethod.h"
#include "engine/platform/UserDefault.h"
#include "tests/support/ScreenTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::Pair;

namespace {

constexpr char FAILED[] = "Oops! Please Try Again.";

class AutoLoginTest : public ScreenTest {
protected:
    /// The program starts with the session of its last run.
    void start(int mode = 1) {
        begin(mode);
        host().refresh(2);
    }
    static void begin(int mode = 1) {
        UserDefault* settings = UserDefault::getInstance();
        settings->setInt("Mode", mode);
        settings->setInt("UserId", 12);
        settings->setString("Token", "00112233445566778899aabbccddeeff");
        ServerChangeMgr::getInstance();
        autoLoginOrLogin();
    }

    /// In a frame each.
    void passSeconds(int seconds) {
        for (int i = 0; i < seconds; ++i) {
            host().clock().advance(std::chrono::milliseconds(984));
            host().refresh();
        }
    }

    /// Those that lead to a sign-in, with the servers that got them.
    auto requests() const { return service.requests({FrameCommand::FIND_SERVER, FrameCommand::USER_RELOGIN}); }

    /// To a server and port, as JSON members.
    std::string serverAt(int port) const {
        return R"("server_ip":")" + service.address() + R"(","server_port":)" + std::to_string(port);
    }
};

TEST_F(AutoLoginTest, SignsInByWayOfTheGatewayAndThenDirectly) {
    start();
    EXPECT_TRUE(isShown("Loading"));
    EXPECT_FALSE(isShown("Try Again"));
    ASSERT_TRUE(waitForText("Front Door"));
    EXPECT_THAT(requests(), ElementsAre(Pair("gateway", FrameCommand::FIND_SERVER),
                                        Pair("application", FrameCommand::USER_RELOGIN)));
    EXPECT_EQ(UserDefault::getInstance()->getInt("AppserverPort"), ServiceProcess::APPLICATION_PORT);
}

TEST_F(AutoLoginTest, GoesStraightToTheServerOfTheLastTime) {
    UserDefault::getInstance()->setString("AppserverIp", service.address());
    UserDefault::getInstance()->setInt("AppserverPort", ServiceProcess::APPLICATION_PORT);
    setClientAddrId(4660);
    start();
    ASSERT_TRUE(waitForText("Front Door"));
    EXPECT_THAT(requests(), ElementsAre(Pair("application", FrameCommand::USER_RELOGIN)));
}

/// There, much has arrived when the next frame comes.
TEST_F(AutoLoginTest, SignsInOnceOnABusyMachine) {
    UserDefault::getInstance()->setString("AppserverIp", service.address());
    UserDefault::getInstance()->setInt("AppserverPort", ServiceProcess::APPLICATION_PORT);
    setClientAddrId(4660);
    begin();
    for (int frame = 0; frame < 100 && !isShown("Front Door"); ++frame) {
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        host().clock().advance(std::chrono::milliseconds(184));
        host().refresh();
    }
    EXPECT_THAT(requests(), ElementsAre(Pair("application", FrameCommand::USER_RELOGIN)));
}

TEST_F(AutoLoginTest, WithoutANetworkItOffersAnotherTryAfter15Seconds) {
    service.follow(R"({"do":"behave","server":"gateway","manner":"refusing"})");
    start();
    passSeconds(1);
    host().clock().set(host().clock().now() + std::chrono::hours(1)); // somebody sets the machine's time
    passSeconds(13);
    EXPECT_TRUE(isShown("Loading"));
    passSeconds(4);
    EXPECT_TRUE(isShown(FAILED));
    EXPECT_FALSE(isShown("Loading"));
    tapText("OK");

    service.follow(R"({"do":"behave","server":"gateway","manner":"usual"})");
    tapText("Try Again");
    EXPECT_TRUE(isBusy());
    EXPECT_FALSE(isShown("Try Again"));
    EXPECT_TRUE(waitForText("Front Door"));
}

TEST_F(AutoLoginTest, WithASilentServerItOffersAnotherTryAfter30Seconds) {
    service.follow(answerTo(FrameCommand::USER_RELOGIN, R"("silent":true,"times":1)"));
    start();
    ASSERT_TRUE(turnUntil([this] { return !service.frames(FrameCommand::USER_RELOGIN).empty(); }));
    passSeconds(20);
    EXPECT_TRUE(isShown("Loading"));
    passSeconds(11);
    EXPECT_TRUE(isShown(FAILED));
    tapText("OK");
    tapText("Try Again");
    ASSERT_TRUE(waitForText("Front Door"));
    EXPECT_THAT(requests(),
                ElementsAre(Pair("gateway", FrameCommand::FIND_SERVER), Pair("application", FrameCommand::USER_RELOGIN),
                            Pair("gateway", FrameCommand::FIND_SERVER),
                            Pair("application", FrameCommand::USER_RELOGIN)));
}

TEST_F(AutoLoginTest, ARefusalLeadsToTheLogin) {
    const std::string refusals[] = {
        answerTo(FrameCommand::FIND_SERVER, R"("refuse":{"message":"Please login."},"times":1)"),
        answerTo(FrameCommand::USER_RELOGIN, R"("refuse":{"message":"Please login.","code":102},"times":1)"),
    };
    for (const std::string& refusal : refusals) {
        service.follow(refusal);
        UserDefault::getInstance()->setString("Password", "lighthouse7");
        SelectedMode = 1;
        start(2);
        ASSERT_TRUE(waitForText("Please login."));
        EXPECT_FALSE(isBusy());
        EXPECT_EQ(UserDefault::getInstance()->getString("Password"), "");
        tapText("OK");
        ASSERT_TRUE(waitForText("LOGIN"));
        EXPECT_EQ(SelectedMode, 2);
    }
}

TEST_F(AutoLoginTest, AKeyForAnotherPhoneLeadsToTheLogin) {
    service.follow(answerTo(FrameCommand::USER_RELOGIN, R"("change":{"authInfo":{"auth_key":""}})"));
    start();
    ASSERT_TRUE(waitForText("Auth Code Error: userKey error"));
    passSeconds(31);
    EXPECT_FALSE(isShown(FAILED));
    tapText("OK");
    EXPECT_TRUE(waitForText("LOGIN"));
}

TEST_F(AutoLoginTest, FollowsTheAccountToAnotherServerAndRemembersIt) {
    // The gateway names itself, and there the client learns of the move.
    service.follow(answerTo(FrameCommand::FIND_SERVER,
                            R"("change":{"serverInfo":{)" + serverAt(ServiceProcess::GATEWAY_PORT) + "}}"));
    service.follow(answerTo(FrameCommand::USER_RELOGIN,
                            R"("server":"gateway","refuse":{)" + serverAt(ServiceProcess::APPLICATION_PORT) + "}"));
    start();
    ASSERT_TRUE(waitForText("Front Door"));
    EXPECT_THAT(requests(),
                ElementsAre(Pair("gateway", FrameCommand::FIND_SERVER), Pair("gateway", FrameCommand::USER_RELOGIN),
                            Pair("application", FrameCommand::USER_RELOGIN)));
    EXPECT_EQ(UserDefault::getInstance()->getString("AppserverIp"), service.address());
    EXPECT_EQ(UserDefault::getInstance()->getInt("AppserverPort"), ServiceProcess::APPLICATION_PORT);
}

TEST_F(AutoLoginTest, ANewerVersionIsOfferedOnAPageThatStays) {
    const std::string newer = R"("change":{"versionInfo":{"ios":{"ios_current_version_number":1000001}}})";
    service.follow(answerTo(FrameCommand::GET_ADDR_ID, newer));
    service.follow(answerTo(FrameCommand::SERVER_INFO, newer));
    start(HUB_MODE);
    ASSERT_TRUE(waitForText("There is a app new version, do you want to update now?"));
    EXPECT_TRUE(isShown("Online"));
    tapText("Cancel");
    host().refresh(60);
    EXPECT_FALSE(isShown("There is a app new version, do you want to update now?"));
}

TEST_F(AutoLoginTest, AHubNeedsNobodyToComeBack) {
    service.follow(answerTo(FrameCommand::FIND_SERVER, R"("refuse":{"message":"Busy"},"times":1)"));
    start(HUB_MODE);
    ASSERT_TRUE(waitForText("Busy"));
    EXPECT_TRUE(waitForText("Greenhouse"));
}

TEST_F(AutoLoginTest, AnAnsweredCallOpensItsCamera) {
    CallAnswered = true;
    LastCameraId = 57;
    start();
    ASSERT_TRUE(turnUntil([] { return GlobalMethod::getMainPage() == PageId::LIVE_VIEW; }));
    host().refresh(2);
    const RelayPage* page = LinuxNetMgr::getInstance()->getRelayPage().get();
    ASSERT_TRUE(page);
    EXPECT_EQ(page->getCameraId(), 57);
    EXPECT_FALSE(isBusy());
}

TEST_F(AutoLoginTest, WithoutAWholeSessionTheModeIsAskedFor) {
    show(AutoLogin::createScene(1, 12, ""));
    EXPECT_TRUE(waitForText("PREFERENCE"));
}

TEST_F(AutoLoginTest, TextsFitInEveryLanguageAndOnShortPhones) {
    for (const int language : {LanguageManager::ENGLISH, LanguageManager::JAPANESE, LanguageManager::CHINESE}) {
        setLaunchValues(language);
        VisibleSize.height = VisibleHeight = 960;
        HeightScale = VisibleHeight / 1136;
        show(AutoLogin::createScene(1, 12, "00112233445566778899aabbccddeeff"));
        expectTidyTexts();
    }
}

} // namespace
