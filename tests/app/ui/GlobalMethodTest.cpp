#include "app/ui/GlobalMethod.h"
#include "app/net/DeviceMode.h"
#include "app/ui/Pages.h"

#include "app/account/AutoLogin.h"
#include "app/account/LoginScene.h"
#include "app/foundation/JsonHelpers.h"
#include "app/home/Main.h"
#include "app/net/AccountData.h"
#include "app/player/VideoPlayView.h"
#include "app/shell/ClientScreens.h"
#include "app/ui/BaseSceneControl.h"
#include "app/ui/PartFunc.h"
#include "engine/core/Scheduler.h"
#include "engine/platform/UserDefault.h"
#include "tests/support/ShellTest.h"

using namespace engine;

namespace {

struct Case {
    std::string text;
    bool isValid;
};

class WholeScreenTest : public ShellTest {
protected:
    ~WholeScreenTest() override { GlobalMethod::getInstance()->setSceneControl(nullptr); }

    template <typename Page>
    bool isShown() {
        host().refresh(2);
        const auto& children = Director::getInstance()->getRunningScene()->getChildren();
        return std::any_of(children.begin(), children.end(), [](Node* child) { return dynamic_cast<Page*>(child); });
    }
};

} // namespace

TEST_F(WholeScreenTest, OnlyAWholeStoredSessionSignsInAgain) {
    const struct {
        int mode;
        int userId;
        const char* token;
        bool isWhole;
    } CASES[] = {{1, 12, "key", true}, {0, 12, "key", false}, {1, 0, "key", false}, {1, 12, "", false}};
    UserDefault* settings = UserDefault::getInstance();
    for (const auto& [mode, userId, token, isWhole] : CASES) {
        settings->setInt("Mode", mode);
        settings->setInt("UserId", userId);
        settings->setString("Token", token);
        autoLoginOrLogin();
        EXPECT_EQ(isShown<AutoLogin>(), isWhole);
        EXPECT_EQ(isShown<LoginScene>(), !isWhole);
    }
}

TEST_F(WholeScreenTest, ALongSleepEndsOnlyCertainPages) {
    const struct {
        void (*open)();
        bool isLeft;
    } CASES[] = {{goHome, true}, {openPreferences, true}, {openSecurity, false}, {openAddCamera, false}};
    for (const auto& [open, isLeft] : CASES) {
        openMainScreen(VIEWER_MODE);
        open();
        host().refresh(2);
        ClientScreens().onAwake();
        EXPECT_EQ(isShown<LoginScene>(), isLeft);
    }
}

TEST_F(WholeScreenTest, AnsweredDoorbellOpensItsCameraOverAnOpenMenu) {
    LastCameraId = 57;
    openLastCamera(); // before the main scene and the camera are there
    openMainScreen(VIEWER_MODE);
    toggleMenu();
    host().refresh(2);
    Director::getInstance()->getScheduler()->update(0.5f);
    const BaseSceneControl* control = GlobalMethod::getInstance()->getSceneControl();
    ASSERT_TRUE(control->isLeftShown());

    openLastCamera();
    EXPECT_TRUE(dynamic_cast<Main*>(control->getMainPart()->getScreen()));
    AccountData::getInstance()->parseCameras(stringToJson(R"([{"id": 57, "name": "Door"}])"));
    openLastCamera();
    EXPECT_TRUE(dynamic_cast<VideoPlayView*>(control->getMainPart()->getScreen()));
    EXPECT_FALSE(control->isLeftShown());
    EXPECT_EQ(control->getMainPart()->getPositionX(), 0);

    goHome();
    toggleMenu();
    openLastCamera(); // while the menu is only coming
    host().refresh(2);
    Director::getInstance()->getScheduler()->update(0.5f);
    EXPECT_FALSE(control->isLeftShown());
    EXPECT_EQ(control->getMainPart()->getPositionX(), 0);
}

TEST(GlobalMethodTest, MailAddresses) {
    const Case CASES[] = {
        {"anna@example.com", true},
        {"anna.b-c_d+e@my-home.example.org", true},
        {"anna@stud.tu-darmstadt.de", true},
        {"a@b.cd", true},
        {"", false},
        {"anna", false},
        {"anna@", false},
        {"@example.com", false},
        {"anna@example", false},
        {"anna@example.c", false},
        {"anna@example.c0m", false},
        {"anna.@example.com", false},
        {".anna@example.com", false},
        {"an na@example.com", false},
        {"anna@example..com", false},
        {"anna@bea@example.com", false},
        {"ännä@example.com", false},
        {"anna@example.com\n", false},
    };
    for (const auto& [text, isValid] : CASES)
        EXPECT_EQ(GlobalMethod::isInvalidEmail(text), !isValid) << text;
}

TEST(GlobalMethodTest, Passwords) {
    const Case CASES[] = {
        {"abcdef1", true},    {"1!!!!!Z", true},  {"abcde1", false},
        {"abcdefg", false},   {"1234567", false}, {"abcdef 1", false},
        {"abcdef1\t", false}, {"", false},        {std::string(200'000, 'a') + "1", true},
    };
    for (const auto& [text, isValid] : CASES)
        EXPECT_EQ(GlobalMethod::isInvalidPassword(text), !isValid) << text.substr(0, 20);
}

TEST(GlobalMethodTest, UserNames) {
    const Case CASES[] = {
        {"a", true}, {"Anna_1234567890_", true}, {"Anna_1234567890_x", false},
        {"", false}, {"anna.b", false},          {"anna b", false},
    };
    for (const auto& [text, isValid] : CASES)
        EXPECT_EQ(GlobalMethod::isInvalidUserName(text), !isValid) << text;
}
