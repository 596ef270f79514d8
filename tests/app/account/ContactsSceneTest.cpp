#include "app/account/ContactsScene.h"

#include "app/foundation/LangText.h"
#include "app/foundation/NativeProxy.h"
#include "app/net/LinuxNetMgr.h"
#include "app/ui/BaseSceneControl.h"
#include "app/ui/Pages.h"
#include "app/ui/PartFunc.h"
#include "tests/support/HomeTest.h"

using namespace engine;

namespace {

class ContactsSceneTest : public HomeTest {
protected:
    ContactsSceneTest() { NativeProxy::setInstance(&m_machine); }
    ~ContactsSceneTest() override { NativeProxy::setInstance(nullptr); }

    void open() {
        openPreferences();
        host().refresh(2);
    }
    void openWithRows() {
        signIn();
        open();
        ASSERT_TRUE(waitForText("Europe/Stockholm"));
        EXPECT_FALSE(isBusy());
    }
    void pressBack() {
        GlobalMethod::getInstance()->getSceneControl()->getMainPart()->getScreen()->backView();
        host().refresh(2);
    }
    void turn() { host().refresh(); }

private:
    struct Machine : NativeProxy {
        std::vector<std::string> getKnownTimeZoneNames() override {
            return {"America/Argentina/Buenos_Aires", "Asia/Tokyo", "Europe/Lisbon"};
        }
    } m_machine;
};

TEST_F(ContactsSceneTest, TheWayBackAppliesTheChoices) {
    openWithRows();
    tapText("Timezone");
    ASSERT_TRUE(isShown("Asia/Tokyo"));
    pressBack(); // only closes the list
    EXPECT_FALSE(isShown("Asia/Tokyo"));
    tapText("Timezone");
    tapText("Asia/Tokyo");
    host().refresh();
    EXPECT_FALSE(isShown("Europe/Lisbon"));

    tapText("Select Language");
    tapText("Japanese");
    ASSERT_TRUE(turnUntil([] { return !isShown("Chinese"); }));
    EXPECT_TRUE(isShown("SETTINGS"));
    EXPECT_TRUE(service.frames(FrameCommand::SET_TIMEZONE).empty());

    pressBack();
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HOME);
    EXPECT_TRUE(isShown("警戒解除"));
    EXPECT_EQ(std::string(AppFontFile), "fonts/MS-PGothic.ttf");
    ASSERT_TRUE(service.waitForFrame(FrameCommand::SET_TIMEZONE, 1, [this] { turn(); }));
    EXPECT_EQ(service.frames(FrameCommand::SET_TIMEZONE)[0]["body"]["timezone"], "Asia/Tokyo");
}

TEST_F(ContactsSceneTest, ATimezoneThatIsChosenWithoutAConnectionReachesTheServiceLater) {
    openWithRows();
    tapText("Timezone");
    tapText("Asia/Tokyo");
    service.follow(R"({"do":"behave","server":"application","manner":"refusing"})");
    LinuxNetMgr::getInstance()->requestReconnect();
    pressBack();
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HOME);
    service.follow(R"({"do":"behave","server":"application","manner":"usual"})");
    ASSERT_TRUE(service.waitForFrame(FrameCommand::SET_TIMEZONE, 1, [this] { turn(); }));
    EXPECT_EQ(service.frames(FrameCommand::SET_TIMEZONE)[0]["body"]["timezone"], "Asia/Tokyo");
}

TEST_F(ContactsSceneTest, AskBeforeTheRegionChanges) {
    const std::string question =
        "Are you sure to change your server region? Your service could be interrupted in several minutes!";
    signIn();
    account->setRegion("nowhere");
    open();
    ASSERT_TRUE(waitForText("Server Region"));
    tapText("Server Region");
    tap({320, 20}); // beside the list
    ASSERT_TRUE(turnUntil([] { return !isShown("USA"); }));
    EXPECT_FALSE(isShown(question)); // nothing was chosen

    for (const char* answer : {"Cancel", "OK"}) {
        tapText("Server Region");
        tapText("USA");
        ASSERT_TRUE(waitForText(question));
        EXPECT_TRUE(service.frames(FrameCommand::SET_REGION).empty());
        tapText(answer);
        ASSERT_TRUE(turnUntil([&] { return !isShown(question); }));
    }
    ASSERT_TRUE(service.waitForFrame(FrameCommand::SET_REGION, 1, [this] { turn(); }));
    EXPECT_EQ(service.frames(FrameCommand::SET_REGION)[0]["body"]["region"], "us");
}

TEST_F(ContactsSceneTest, ARegionThatCannotBeChosenIsNotShown) {
    signIn();
    account->parseRegions(stringToJson(R"([{"region":"au","name":"Australia"},{"region":"us","name":"US"}])"));
    account->setRegion("au");
    open();
    ASSERT_TRUE(waitForText("Australia"));
    service.follow(R"({"do":"behave","server":"application","manner":"refusing"})");
    service.follow(R"({"do":"drop","server":"application"})");
    ASSERT_TRUE(turnUntil([] { return !LinuxNetMgr::getInstance()->isLoggedIn(); }));
    tapText("Server Region");
    tapText("US");
    ASSERT_TRUE(waitForText("OK"));
    tapText("OK");
    host().refresh(2);
    EXPECT_TRUE(isShown("Cannot connect to server. Please try again Later!"));
    EXPECT_TRUE(isShown("Australia"));
}

TEST_F(ContactsSceneTest, OnlyAdministratorsSeeTheRegion) {
    openWithRows();
    EXPECT_TRUE(isShown("Server Region"));
    UserRecord user;
    user.role = "user";
    account->setUserInfo(user);
    open();
    ASSERT_TRUE(waitForText("Europe/Stockholm"));
    EXPECT_FALSE(isShown("Server Region"));
}

TEST_F(ContactsSceneTest, ARefusalLeavesNothingToSave) {
    signIn();
    service.follow(answerTo(FrameCommand::GET_TIMEZONE, R"("refuse":{"message":"Not now."})"));
    open();
    ASSERT_TRUE(waitForText("Not now."));
    tapText("OK");
    EXPECT_FALSE(isShown("Timezone"));
    pressBack();
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HOME);
    host().refresh(20);
    EXPECT_TRUE(service.frames(FrameCommand::SET_TIMEZONE).empty());
}

TEST_F(ContactsSceneTest, LeadsOutOfTheSession) {
    openWithRows();
    tapText("Switch App Type");
    ASSERT_TRUE(turnUntil([] { return !isShown("Timezone"); }));
    EXPECT_TRUE(isShown("Logout")); // still signed in
    EXPECT_NE(account->getToken(), "");

    openHome();
    open();
    ASSERT_TRUE(waitForText("Timezone"));
    tapText("Logout");
    ASSERT_TRUE(turnUntil([] { return !isShown("Timezone"); }));
    EXPECT_FALSE(isShown("Logout"));
    EXPECT_EQ(account->getToken(), "");
    EXPECT_TRUE(service.waitForFrame(FrameCommand::USER_LOGOUT, 1, [this] { turn(); }));
    EXPECT_TRUE(service.frames(FrameCommand::SET_TIMEZONE).empty());
}

TEST_F(ContactsSceneTest, LogsOutWithoutAnyReply) {
    signIn();
    service.follow(answerTo(FrameCommand::GET_TIMEZONE, R"("silent":true)"));
    open();
    EXPECT_TRUE(isBusy());
    ASSERT_TRUE(isShown("Logout"));
    tapText("Logout");
    EXPECT_EQ(account->getToken(), "");
}

TEST_F(ContactsSceneTest, TextsFitInEveryLanguage) {
    openHome();
    UserRecord user;
    user.role = "admin";
    account->setUserInfo(user);
    account->parseRegions(stringToJson(R"([{"region":"au","name":"Australia"}])"));
    account->setRegion("au");
    for (const int language : {LanguageManager::ENGLISH, LanguageManager::JAPANESE, LanguageManager::CHINESE}) {
        SCOPED_TRACE(language);
        setLaunchValues(language);
        open();
        receive(FrameCommand::GET_TIMEZONE, FRAME_REPLY, R"({"status":1,"timezone":"America/Argentina/Buenos_Aires"})");
        host().refresh();
        EXPECT_TRUE(isShown(getLangText(TextId::AUSTRALIA)));
        expectTidyTexts();
    }
}

} // namespace
