#include "app/account/ChangeMode.h"

#include "app/net/AccountData.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/ServerChangeMgr.h"
#include "app/net/account/ServerRequests.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/platform/UserDefault.h"
#include "tests/support/ScreenTest.h"

using namespace engine;

namespace {

class ChangeModeTest : public ScreenTest {
protected:
    void signIn() {
        UserDefault* settings = UserDefault::getInstance();
        settings->setInt("Mode", 1);
        settings->setInt("UserId", 12);
        settings->setString("Token", "00112233445566778899aabbccddeeff");
        ServerChangeMgr::getInstance();
        SelectedMode = 1;
        autoLoginOrLogin();
        ASSERT_TRUE(waitForText("Front Door"));
    }

    void showInside() { show(createSceneWith(ChangeMode::create(VisibleSize))); }
};

TEST_F(ChangeModeTest, TheFirstScreenLeadsToTheLoginForThatMode) {
    const std::pair<std::string, int> modes[] = {
        {"Quillbeam Pro Console", 1},
        {"Mobile E2EE IP Camera", 2},
        {"Cloud Camera Hub", 3},
    };
    for (const auto& [title, mode] : modes) {
        show(ChangeMode::createScene());
        EXPECT_FALSE(isShown("Logout"));
        tapText(title);
        ASSERT_TRUE(waitForText("LOGIN"));
        EXPECT_EQ(SelectedMode, mode);
    }
    EXPECT_TRUE(service.frames(FrameCommand::USER_SET_MODE).empty());
}

TEST_F(ChangeModeTest, InsideTheServerChangesTheMode) {
    signIn();
    showInside();
    service.follow(answerTo(FrameCommand::USER_SET_MODE, R"("refuse":{},"times":1)"));
    tapText("Cloud Camera Hub");
    EXPECT_TRUE(isBusy());
    ASSERT_TRUE(waitForText("Oops! Something went wrong. Try again!"));
    EXPECT_FALSE(isBusy());
    EXPECT_EQ(SelectedMode, 1);
    tapText("OK");

    tapText("Mobile E2EE IP Camera");
    const AccountData* account = AccountData::getInstance();
    ASSERT_TRUE(turnUntil([&] { return account->getMode() == 2; }));
    EXPECT_EQ(account->getOwnCamera().name, "Old Phone");
    EXPECT_EQ(UserDefault::getInstance()->getInt("Mode"), 2);
    EXPECT_EQ(SelectedMode, 2); // of the next sign-in
    host().refresh(2);
    EXPECT_FALSE(isShown("Logout"));

    showInside(); // as from the camera's settings
    tapText("Quillbeam Pro Console");
    EXPECT_TRUE(waitForText("Front Door"));
    EXPECT_EQ(SelectedMode, 1);
}

TEST_F(ChangeModeTest, AModeThatWasGivenUpIsNotTakenLater) {
    signIn();
    service.follow(R"({"do":"behave","server":"application","manner":"refusing"})");
    service.follow(R"({"do":"drop","server":"application"})");
    const LinuxNetMgr* network = LinuxNetMgr::getInstance();
    ASSERT_TRUE(turnUntil([&] { return !network->isLoggedIn(); }));
    const auto leaveMode = [] { queueForServer(FrameCommand::USER_SET_MODE, R"({"mode":0})"); };
    leaveMode(); // as the page that led here
    showInside();
    tapText("Cloud Camera Hub");
    ASSERT_TRUE(waitForText("Cannot connect to server. Please try again Later!"));
    service.follow(R"({"do":"behave","server":"application","manner":"usual"})");
    ASSERT_TRUE(turnUntil([&] { return network->isLoggedIn(); }));
    leaveMode();
    ASSERT_TRUE(service.waitForFrame(FrameCommand::USER_SET_MODE, 2, [this] { host().refresh(); }));
    for (const Json::Value& request : service.frames(FrameCommand::USER_SET_MODE))
        EXPECT_EQ(request["body"]["mode"], 0);
}

TEST_F(ChangeModeTest, LogoutEndsTheSession) {
    signIn();
    showInside();
    tapText("Logout");
    EXPECT_TRUE(service.waitForFrame(FrameCommand::USER_LOGOUT, 1, [this] { host().refresh(); }));
    EXPECT_TRUE(isShown("PREFERENCE"));
    EXPECT_FALSE(isShown("Logout"));
    EXPECT_EQ(UserDefault::getInstance()->getString("Token"), "");
}

TEST_F(ChangeModeTest, TextsFitInEveryLanguageAndOnShortPhones) {
    onEveryPhone([this] {
        showInside();
        expectTidyTexts();
    });
}

} // namespace
