#include "app/account/LoginScene.h"

#include "app/account/SignInSequence.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/NativeProxy.h"
#include "app/net/AccountData.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/ServerChangeMgr.h"
#include "app/ui/widgets/LoginWidgets.h"
#include "engine/platform/UserDefault.h"
#include "tests/support/LogRecorder.h"
#include "tests/support/ScreenTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::Pair;

namespace {

const std::string EMAIL = "nora@lindqvist.example";
const std::string PASSWORD = "lighthouse7";

class LoginSceneTest : public ScreenTest {
protected:
    LoginSceneTest() {
        SelectedMode = 1;
        show(LoginScene::createScene());
    }

    void fillIn(const std::string& email, const std::string& password) {
        type("Username/Email", email);
        type("Password", password);
    }

    bool isSignedIn() {
        return turnUntil([] { return AccountData::getInstance()->getMode() != 0; });
    }

    /// Those that lead to a sign-in, with the servers that got them.
    auto requests() const { return service.requests({FrameCommand::FIND_SERVER, FrameCommand::USER_LOGIN}); }
};

TEST_F(LoginSceneTest, SignsInOnTheAccountsOwnServer) {
    LogRecorder log;
    fillIn("  " + EMAIL + " ", PASSWORD);
    tapText("Submit");
    EXPECT_TRUE(isBusy()); // at once
    ASSERT_TRUE(isSignedIn());
    EXPECT_TRUE(waitForText("Front Door")); // a camera on the home page
    EXPECT_THAT(requests(),
                ElementsAre(Pair("gateway", FrameCommand::FIND_SERVER), Pair("application", FrameCommand::USER_LOGIN)));
    const Json::Value request = service.frames(FrameCommand::USER_LOGIN).front();
    EXPECT_EQ(request["encryption"], 255);
    EXPECT_EQ(request["body"]["email"], EMAIL);
    EXPECT_EQ(request["body"]["mode"], 1);
    EXPECT_EQ(UserDefault::getInstance()->getString("Username"), EMAIL);
    EXPECT_EQ(AccountData::getInstance()->getStreamKey().size(), 16U);
    EXPECT_THAT(log.read(), Not(HasSubstr(PASSWORD)));
    EXPECT_THAT(log.read(), Not(HasSubstr(request["body"]["token"].asString())));
}

TEST_F(LoginSceneTest, ARefusalLeavesTheScreenForAnotherTry) {
    fillIn(EMAIL, "lighthouse8");
    tapText("Submit");
    ASSERT_TRUE(waitForText("Wrong username or password."));
    EXPECT_FALSE(isBusy());
    tapText("OK");
    type("●●●●●●●●●●●", PASSWORD);

    // The account's server has its own say, and is then asked again without the gateway.
    service.follow(answerTo(FrameCommand::USER_LOGIN, R"("refuse":{"message":"Too many phones."},"times":1)"));
    tapText("Submit");
    ASSERT_TRUE(waitForText("Too many phones."));
    tapText("OK");
    tapText("Submit");
    ASSERT_TRUE(isSignedIn());
    EXPECT_THAT(requests(),
                ElementsAre(Pair("gateway", FrameCommand::FIND_SERVER), Pair("gateway", FrameCommand::FIND_SERVER),
                            Pair("application", FrameCommand::USER_LOGIN),
                            Pair("application", FrameCommand::USER_LOGIN)));
}

TEST_F(LoginSceneTest, ASubmitWithoutNetworkWaitsForTheGateway) {
    const auto isConnected = [] { return LinuxNetMgr::getInstance()->GetConnectState() == ConnectState::CONNECTED; };
    ASSERT_TRUE(turnUntil(isConnected));
    service.follow(R"({"do":"behave","server":"gateway","manner":"refusing"})");
    service.follow(R"({"do":"drop","server":"gateway"})");
    LinuxNetMgr::getInstance()->requestReconnect();
    ASSERT_TRUE(turnUntil([&] { return !isConnected(); }));
    fillIn(EMAIL, PASSWORD);
    tapText("Submit");
    service.follow(R"({"do":"behave","server":"gateway","manner":"usual"})");
    ASSERT_TRUE(isSignedIn());
    EXPECT_THAT(requests(),
                ElementsAre(Pair("gateway", FrameCommand::FIND_SERVER), Pair("application", FrameCommand::USER_LOGIN)));
}

TEST_F(LoginSceneTest, GoingBackBeforeTheReplyLeavesTheAccountsServer) {
    service.follow(answerTo(FrameCommand::USER_LOGIN, R"("silent":true)"));
    fillIn(EMAIL, PASSWORD);
    tapText("Submit");
    ASSERT_TRUE(turnUntil([this] { return !service.frames(FrameCommand::USER_LOGIN).empty(); }));
    tap({54, 1058}); // back
    ASSERT_TRUE(turnUntil([] { return !isShown("Submit"); }));
    EXPECT_TRUE(turnUntil([] { return ServerChangeMgr::getInstance()->isOnGateway(); }));
}

TEST_F(LoginSceneTest, AsksForWhatIsMissing) {
    const auto submit = [this] {
        tapText("Submit");
        host().refresh();
        const std::vector<std::string> shown = texts();
        tapText("OK");
        host().refresh();
        return shown;
    };
    SelectedMode = 0;
    EXPECT_THAT(submit(), Contains("mode error"));
    SelectedMode = 1;
    type("Username/Email", "   ");
    EXPECT_THAT(submit(), Contains("Please enter the username"));
    type("Username/Email", EMAIL);
    EXPECT_THAT(submit(), Contains("Please enter the password"));
    EXPECT_FALSE(isBusy());
    EXPECT_THAT(requests(), ElementsAre());
}

TEST_F(LoginSceneTest, OpensTheScreenOfThePhonesMode) {
    SelectedMode = 2;
    fillIn(EMAIL, PASSWORD);
    tapText("Submit");
    ASSERT_TRUE(turnUntil([] { return !isShown("Submit"); }));
    EXPECT_EQ(AccountData::getInstance()->getOwnCamera().name, "Old Phone");
}

TEST_F(LoginSceneTest, AnnouncesPushTokensThatTheServerLacks) {
    fillIn(EMAIL, PASSWORD);
    tapText("Submit");
    ASSERT_TRUE(isSignedIn());

    const struct {
        std::string own;
        std::string ownVoip;
        std::string known; // to the server
        bool isSent;
    } cases[] = {
        {"", "v1", "", false}, {"", "", "a1", false},    {"a1", "v1", "a1", false},
        {"a1", "", "", true},  {"a1", "v1", "b2", true},
    };
    MYJson::Value reply;
    reply["mode"] = 1;
    reply["userId"] = 12;
    reply["token"] = AccountData::getInstance()->getToken();
    reply["userInfo"]["id"] = 12;
    reply["authInfo"]["auth_key"] = "";
    std::vector<std::string> expected;
    for (const auto& [own, ownVoip, known, isSent] : cases) {
        PushToken = own;
        VoipPushToken = ownVoip;
        reply["pushInfo"]["push_token"] = known;
        SignInSequence().run(jsonToString(reply));
        if (isSent)
            expected.push_back(own + ownVoip);
    }
    ASSERT_TRUE(service.waitForFrame(FrameCommand::SET_PUSH_TOKEN, expected.size()));
    std::vector<std::string> sent;
    for (const Json::Value& frame : service.frames(FrameCommand::SET_PUSH_TOKEN)) {
        EXPECT_EQ(frame["encryption"], 254);
        EXPECT_EQ(frame["body"]["deviceType"], "ios");
        EXPECT_NE(frame["body"]["pushTokenVoip"], "");
        sent.push_back(frame["body"]["pushToken"].asString() + frame["body"]["pushTokenVoip"].asString());
    }
    EXPECT_EQ(sent, expected);
}

TEST_F(LoginSceneTest, TextsFitInEveryLanguageAndOnShortPhones) {
    onEveryPhone([this] {
        show(LoginScene::createScene());
        expectTidyTexts();
    });
}

TEST_F(LoginSceneTest, AnUnknownSystemLacksOneProvider) {
    class KnownSystem : public NativeProxy {
        std::string getSystemVersion() override { return "12"; }
    } system;
    const auto countProviders = [] { return createOauthButtonRow({}, {}, {})->getChildrenCount(); };
    EXPECT_EQ(countProviders(), 2);
    NativeProxy::setInstance(&system);
    EXPECT_EQ(countProviders(), 3);
    NativeProxy::setInstance(nullptr);
}

TEST_F(LoginSceneTest, ASignInThatFailedLeavesNoPassword) {
    const auto isKept = [] { return !UserDefault::getInstance()->getString("Password").empty(); };
    service.follow(answerTo(FrameCommand::USER_LOGIN, R"("refuse":{"message":"Too many phones."},"times":1)"));
    fillIn(EMAIL, PASSWORD);
    tapText("Submit");
    ASSERT_TRUE(waitForText("Too many phones."));
    EXPECT_FALSE(isKept());
    tapText("OK");
    service.follow(answerTo(FrameCommand::USER_LOGIN, R"("silent":true)"));
    tapText("Submit");
    ASSERT_TRUE(turnUntil([this] { return service.frames(FrameCommand::USER_LOGIN).size() == 2; }));
    tap({54, 1058}); // back
    host().refresh(3);
    EXPECT_FALSE(isKept());
}

} // namespace
