#include "app/account/OauthLogin.h"

#include "app/foundation/NativeProxy.h"
#include "app/foundation/ReturnUrl.h"
#include "app/net/ServerChangeMgr.h"
#include "engine/platform/headless/HeadlessWebView.h"
#include "tests/support/ScreenTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

/// With a web window of its own, unless it is an old one.
class System : public NativeProxy {
public:
    System() { setInstance(this); }
    ~System() override { setInstance(nullptr); }

    std::string getSystemVersion() override { return version; }
    std::string getLocalTimeZoneName() override { return "Etc/GMT+5 \xC3\xA9"; }
    void openUrlInSafariView(const std::string& url) override { openedPages.push_back(url); }

    std::string version = "12";
    std::vector<std::string> openedPages;
};

class OauthLoginTest : public ScreenTest {
protected:
    OauthLoginTest() {
        SelectedMode = 1;
        WebBaseUrl.clear();
        ReturnUrlQuery.clear();
        ServerChangeMgr::getInstance()->resetToGateway(); // as the login screen does
    }

    void openPage() {
        system.openedPages.clear();
        show(OauthLogin::createScene("/auth/google"));
        ASSERT_TRUE(turnUntil([this] { return !system.openedPages.empty(); }));
    }

    static void returnFromPage() { takeReturnUrl("brindlemar://camera/?uuid=5a%20b&type=google&foo=1"); }

    /// In a frame each.
    void passSeconds(int seconds) {
        for (int i = 0; i < seconds; ++i) {
            host().clock().advance(std::chrono::milliseconds(984));
            host().refresh();
        }
    }

    System system;
};

TEST_F(OauthLoginTest, SignsInWithWhatTheProvidersPageHandsBack) {
    ReturnUrlQuery = "type=google&uuid=stranger"; // from an address that was opened before
    openPage();
    EXPECT_THAT(system.openedPages, ElementsAre(WebBaseUrl + "/auth/google?state=Etc%2FGMT%2B5+%C3%A9"));
    passSeconds(2);
    EXPECT_FALSE(isBusy());

    service.follow(answerTo(FrameCommand::FIND_SERVER, R"("change":{"uuid":"from the gateway"})"));
    returnFromPage();
    ASSERT_TRUE(waitForText("Front Door"));
    ASSERT_EQ(service.frames(FrameCommand::FIND_SERVER).size(), 1U);
    const Json::Value search = service.frames(FrameCommand::FIND_SERVER).front();
    EXPECT_EQ(search["encryption"], 255);
    EXPECT_EQ(search["body"]["type"], "google");
    EXPECT_EQ(search["body"]["uuid"], "5a%20b");
    const Json::Value signIn = service.frames(FrameCommand::OAUTH_LOGIN).front();
    EXPECT_EQ(signIn["server"], "application");
    EXPECT_EQ(signIn["encryption"], 255);
    EXPECT_EQ(signIn["body"]["uuid"], "from the gateway");
}

TEST_F(OauthLoginTest, AnUnfinishedPageLeadsBackToTheLogin) {
    for (const char* query : {"type=&uuid=", "type=google", "uuid=5a&type", "Type=google&uuid=5a"}) {
        SCOPED_TRACE(query);
        openPage();
        ReturnUrlQuery = query;
        ASSERT_TRUE(waitForText("Oauth Failed"));
        EXPECT_FALSE(isBusy());
        tapText("OK");
        EXPECT_TRUE(waitForText("LOGIN"));
    }
    EXPECT_TRUE(service.frames(FrameCommand::FIND_SERVER).empty());
}

TEST_F(OauthLoginTest, ARefusalLeadsBackToTheLogin) {
    const std::pair<std::string, const char*> cases[] = {
        {answerTo(FrameCommand::FIND_SERVER, R"("refuse":{"message":"Who is this?"},"times":1)"), "Who is this?"},
        {answerTo(FrameCommand::FIND_SERVER, R"("change":{"uuid":""},"times":1)"), "error token"},
        {answerTo(FrameCommand::OAUTH_LOGIN, R"("refuse":{"message":"Too many phones."},"times":1)"),
         "Too many phones."},
        {answerTo(FrameCommand::OAUTH_LOGIN, R"("change":{"authInfo":{"auth_key":""}},"times":1)"),
         "Auth Code Error: userKey error"},
    };
    for (const auto& [step, message] : cases) {
        SCOPED_TRACE(message);
        service.follow(step);
        openPage();
        returnFromPage();
        ASSERT_TRUE(waitForText(message));
        passSeconds(31);
        EXPECT_TRUE(isShown(message)); // still
        EXPECT_FALSE(isBusy());
        tapText("OK");
        EXPECT_TRUE(waitForText("LOGIN"));
    }
}

TEST_F(OauthLoginTest, GivesUpWhenTheServiceNamesNoPageWithinAMinute) {
    service.follow(R"({"do":"behave","server":"gateway","manner":"silent"})");
    show(OauthLogin::createScene("/auth/google"));
    passSeconds(55);
    EXPECT_TRUE(isBusy());
    passSeconds(10);
    ASSERT_TRUE(isShown("Network error, please try again"));
    EXPECT_FALSE(isBusy());
    service.follow(R"({"do":"behave","server":"gateway","manner":"usual"})");
    tapText("OK");
    EXPECT_TRUE(waitForText("LOGIN"));
}

TEST_F(OauthLoginTest, ASilentServerLeavesAnotherTry) {
    service.follow(answerTo(FrameCommand::OAUTH_LOGIN, R"("silent":true,"times":1)"));
    openPage();
    returnFromPage();
    ASSERT_TRUE(turnUntil([this] { return !service.frames(FrameCommand::OAUTH_LOGIN).empty(); }));
    passSeconds(31);
    ASSERT_TRUE(isShown("Oops! Please Try Again."));
    tapText("OK");
    tapText("Try Again");
    ASSERT_TRUE(waitForText("Front Door"));
    EXPECT_EQ(service.frames(FrameCommand::FIND_SERVER).size(), 2U);
}

TEST_F(OauthLoginTest, AnOldSystemShowsThePageInsideTheProgram) {
    system.version.clear();
    const auto open = [this] {
        show(OauthLogin::createScene("/auth/twitter"));
        return turnUntil([this] { return !surface().getWebViews().empty(); });
    };
    ASSERT_TRUE(open());
    HeadlessWebView* page = surface().getWebViews().front();
    EXPECT_TRUE(page->getUrl().starts_with(WebBaseUrl + "/auth/twitter?"));
    EXPECT_FALSE(page->isVisible());
    page->finishLoading();
    EXPECT_TRUE(page->isVisible());
    EXPECT_TRUE(page->navigate("https://provider.example/?then=brindlemar://camera/"));
    tap({60, VisibleHeight - StatusBarHeight - TOP_BAR_HEIGHT / 2}); // back
    ASSERT_TRUE(waitForText("Oauth Failed"));
    EXPECT_TRUE(surface().getWebViews().empty());

    ASSERT_TRUE(open());
    EXPECT_FALSE(surface().getWebViews().front()->navigate("brindlemar://camera/?type=twitter&uuid=5a"));
    ASSERT_TRUE(waitForText("Front Door"));
    EXPECT_TRUE(surface().getWebViews().empty());
}

} // namespace
