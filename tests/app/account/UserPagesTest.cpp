#include "app/account/UserPages.h"

#include "app/account/AddUsers.h"
#include "app/account/KeyRecord.h"
#include "app/foundation/FileSystem.h"
#include "app/net/ConnectionValues.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/account/SignIn.h"
#include "app/ui/widgets/ItemSwitchButtonStd.h"
#include "app/ui/widgets/SelectItem.h"
#include "engine/platform/UserDirectories.h"
#include "tests/support/HomeTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

constexpr int NORA = 12; // who signs in
constexpr int EMIL = 13;

class UserPagesTest : public HomeTest {
protected:
    /// The test plays the server.
    void openHomeAs(int id, const std::string& role) {
        service.follow(R"({"do":"behave","server":"gateway","manner":"silent"})");
        openHome();
        UserRecord user;
        user.id = id;
        user.role = role;
        account->setUserInfo(user);
        account->setUserId(id);
        account->setLoginUserId(id);
    }

    template <class T>
    static T* findLast(Node& node) {
        T* found = dynamic_cast<T*>(&node);
        for (Node* child : node.getChildren())
            if (T* inner = findLast<T>(*child))
                found = inner;
        return found;
    }
    void tapMiddle(const Node* node) {
        const Size& size = node->getContentSize();
        tap(node->convertToWorldSpace({size.width / 2, size.height / 2}));
        host().refresh();
    }
    void tapAtTopRight() {
        tap({VisibleWidth - 50, VisibleHeight - StatusBarHeight - TOP_BAR_HEIGHT / 2});
        host().refresh();
    }
    void scrollToEnd() {
        press({320, 300});
        dragBy({0, 50}, 12);
        lift();
        host().refresh(60);
    }

    MYJson::Value lastBody(FrameCommand command) const { return service.frames(command).back()["body"]; }

    /// Sends a request with that button, and goes back before the reply, which the test gives.
    void tapAndLeave(const std::string& button, FrameCommand command) {
        service.follow(answerTo(command, R"("silent":true)"));
        const std::size_t sent = service.frames(command).size();
        tapText(button);
        ASSERT_TRUE(turnUntil([&] { return service.frames(command).size() > sent; }));
        tap({54, 1058});
        ASSERT_TRUE(turnUntil([] { return isShown("Gudrun Falk") && !isBusy(); }));
    }

    /// The answer to what that button asks for gets lost, and the connection returns.
    void tapAndLoseAnswer(const std::string& button, FrameCommand command) {
        service.follow(answerTo(command, R"("silent":true,"times":1)"));
        const std::size_t sent = service.frames(command).size();
        tapText(button);
        ASSERT_TRUE(turnUntil([&] { return service.frames(command).size() > sent; }));
        loseConnection();
    }
    void loseConnection() {
        service.follow(R"({"do":"drop","server":"application"})");
        ASSERT_TRUE(waitForText("Cannot connect to server. Please try again Later!"));
        tapText("OK");
        ASSERT_TRUE(turnUntil([] { return LinuxNetMgr::getInstance()->isLoggedIn(); }));
        host().refresh(30); // the page may ask what has become of it
        ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
    }

    void enterPassword() {
        type("Please input password", "lighthouse7");
        tapText("Next");
        ASSERT_TRUE(waitForText("Reset"));
    }
    void showOwnCode() {
        signIn();
        openUserPage(NORA);
        ASSERT_TRUE(waitForText("nora@lindqvist.example"));
        tapText("Security Code");
        enterPassword();
    }

    /// What the user finds with a code after a request.
    std::string openedKey(FrameCommand command, const std::string& code) const {
        return decryptKeyOfUser(lastBody(command)["userAuthKey"].asString(), code);
    }
};

TEST_F(UserPagesTest, TheListShowsAdministratorsFirstByTheirBestName) {
    openHomeAs(NORA, "admin");
    openUserList();
    receive(FrameCommand::USER_GET_LIST, FRAME_REPLY, R"({"status":1,"userList":[
        {"id":13,"role":"user","first_name":"Emil","last_name":"","username":"emil","auth_key":"13"},
        {"id":12,"role":"admin","username":"nora","contact_email":"n@lindqvist.example","auth_key":"12"},
        {"id":14,"role":"Admin","contact_email":"b@lindqvist.example"},
        {"id":15,"role":"admin","last_name":"Falk","auth_key":"15"}, "odd"]})");
    EXPECT_THAT(texts(), ElementsAre("USER LIST", "nora", " Falk", "Emil ", "b@lindqvist.example"));
    EXPECT_EQ(account->getAuthKey(), "12");

    receive(FrameCommand::USER_GET_LIST, FRAME_REPLY, R"({"status":0,"message":"No."})");
    EXPECT_TRUE(isShown("nora"));
}

TEST_F(UserPagesTest, APageThatIsReplacedWhileItWaitsLeavesNothingBusy) {
    openHomeAs(NORA, "admin");
    openUserList();
    EXPECT_TRUE(isBusy());
    openUserPage(EMIL); // waits for a reply of its own
    receive(FrameCommand::USER_GET_INFO, FRAME_REPLY, R"({"status":1,"userInfo":{"id":13}})");
    EXPECT_FALSE(isBusy());
}

TEST_F(UserPagesTest, ALateReplyAboutOneUserIsNotTakenForAnother) {
    const std::string nora = R"({"status":1,"userInfo":{"id":12,"username":"nora"}})";
    const std::string emil = R"({"status":1,"userInfo":{"id":13,"username":"emil"}})";
    const std::string refusal = R"({"status":0,"message":"No such user."})"; // whoever that is
    openHomeAs(NORA, "admin");
    for (const auto& [user, own, late] : {std::tuple(EMIL, emil, nora), std::tuple(NORA, nora, emil)}) {
        SCOPED_TRACE(user);
        const std::string name = user == EMIL ? "emil" : "nora";
        openUserPage(user);
        receive(FrameCommand::USER_GET_INFO, FRAME_REPLY, late);
        EXPECT_TRUE(isBusy());
        receive(FrameCommand::USER_GET_INFO, FRAME_REPLY, own);
        EXPECT_FALSE(isBusy());
        EXPECT_TRUE(isShown(name));

        openUserPage(user);
        receive(FrameCommand::USER_GET_INFO, FRAME_REPLY, refusal);
        EXPECT_FALSE(isBusy());
        tapText("OK");
        EXPECT_FALSE(isShown(name));
        receive(FrameCommand::USER_GET_INFO, FRAME_REPLY, own);
        EXPECT_TRUE(isShown(name));
    }

    openDevicesPage(EMIL);
    receive(FrameCommand::USER_DEVICE_LIST, FRAME_REPLY, R"({"status":1,"data":[{"user_id":12,"name":"Nora's"}]})");
    EXPECT_TRUE(isBusy());
    EXPECT_FALSE(isShown("Nora's"));
    receive(FrameCommand::USER_DEVICE_LIST, FRAME_REPLY, R"({"status":1,"data":[]})"); // of a third user
    receive(FrameCommand::USER_DEVICE_LIST, FRAME_REPLY, R"({"status":1,"data":[{"user_id":13,"name":"Emil's"}]})");
    EXPECT_TRUE(isShown("Emil's"));
}

TEST_F(UserPagesTest, AnAdministratorAddsChangesAndRemovesAUser) {
    signIn();
    openUserList();
    ASSERT_TRUE(waitForText("Gudrun Falk"));
    tapAtTopRight();
    type("First Name", "Tove");
    type("Last Name", "Berg");
    type("Username", "tove berg");
    type("Password", "herring7");
    tapText("Done");
    ASSERT_TRUE(isShown("Username must be alpha-numeric and between 1 and 16 characters!"));
    tapText("OK");
    type("tove berg", "tove");
    tapText("Done");
    ASSERT_TRUE(waitForText("Tove Berg"));

    tapText("Tove Berg");
    ASSERT_TRUE(waitForText("tove"));
    const int tove = lastBody(FrameCommand::USER_GET_INFO)["userId"].asInt();
    const std::string code = account->loadUserAuthKey(tove);
    EXPECT_EQ(code.size(), 12U);
    EXPECT_EQ(openedKey(FrameCommand::USER_ADD, code), account->getStreamKey());
    scrollToEnd();
    tapText("Authorization Code");
    ASSERT_TRUE(isShown("Authorization Code:" + code));
    service.follow(answerTo(FrameCommand::USER_SET_KEY, R"("refuse":{"message":"Not now."},"times":1)"));
    tapText("Reset");
    ASSERT_TRUE(waitForText("Not now."));
    EXPECT_EQ(account->loadUserAuthKey(tove), code);
    tapText("OK");
    tapText("Authorization Code");
    tapText("Reset");
    ASSERT_TRUE(turnUntil([&] { return account->loadUserAuthKey(tove) != code; }));
    const std::string nextCode = account->loadUserAuthKey(tove);
    EXPECT_EQ(openedKey(FrameCommand::USER_SET_KEY, nextCode), account->getStreamKey());
    EXPECT_TRUE(isShown("Authorization Code:" + nextCode));
    BaseLayout::listenToKeys();
    surface().keyReleased(EventKeyboard::KeyCode::BACK);
    EXPECT_FALSE(isShown("Authorization Code:" + nextCode));
    EXPECT_TRUE(isShown("EDIT CONTACT"));

    service.follow(answerTo(FrameCommand::USER_SET_ACTIVATED, R"("refuse":{"message":"Not now."},"times":1)"));
    const auto* active = findLast<ItemSwitchButtonStd>(*screen());
    ASSERT_TRUE(active && active->getSwitch()->isSelected());
    tapMiddle(active->getSwitch());
    EXPECT_FALSE(active->getSwitch()->isSelected());
    ASSERT_TRUE(waitForText("Not now."));
    EXPECT_TRUE(active->getSwitch()->isSelected());
    EXPECT_EQ(lastBody(FrameCommand::USER_SET_ACTIVATED)["isActivated"], false);
    tapText("OK");

    tapText("Delete this contact");
    tapText("OK");
    ASSERT_TRUE(waitForText("Gudrun Falk"));
    EXPECT_FALSE(isShown("Tove Berg"));
}

TEST_F(UserPagesTest, CodesAreKeptWhenTheUserDoesNotWaitForTheReply) {
    signIn();
    openUserList();
    ASSERT_TRUE(waitForText("Gudrun Falk"));
    tapAtTopRight();
    type("Username", "tove");
    type("Password", "herring7");
    tapAndLeave("Done", FrameCommand::USER_ADD);
    receive(FrameCommand::USER_ADD, FRAME_REPLY, R"({"status":1,"id":99})");
    EXPECT_EQ(openedKey(FrameCommand::USER_ADD, account->loadUserAuthKey(99)), account->getStreamKey());

    const auto resetOwnCode = [this] {
        openUserPage(NORA);
        ASSERT_TRUE(waitForText("nora@lindqvist.example"));
        tapText("Security Code");
        type("Please input password", "lighthouse7");
        tapText("Next");
        ASSERT_TRUE(waitForText("Reset"));
        tapAndLeave("Reset", FrameCommand::USER_SET_KEY);
    };
    resetOwnCode();
    receive(FrameCommand::USER_SET_KEY, FRAME_REPLY, R"({"status":1})");
    EXPECT_EQ(openedKey(FrameCommand::USER_SET_KEY, account->loadUserAuthKey(NORA)), account->getStreamKey());

    resetOwnCode();
    signOff();
    receive(FrameCommand::USER_SET_KEY, FRAME_REPLY, R"({"status":1})");
    EXPECT_EQ(account->getAuthKey(), "");
}

TEST_F(UserPagesTest, ShowsWhetherTheServiceLetsTheUserInWhateverGetsLost) {
    signIn();
    openUserPage(EMIL);
    ASSERT_TRUE(waitForText("emil"));
    scrollToEnd();
    const SelectItem* active = findLast<ItemSwitchButtonStd>(*screen())->getSwitch();
    ASSERT_TRUE(active->isSelected());

    service.follow(R"({"do":"behave","server":"application","manner":"refusing"})");
    service.follow(R"({"do":"drop","server":"application"})");
    ASSERT_TRUE(turnUntil([] { return !LinuxNetMgr::getInstance()->isLoggedIn(); }));
    tapMiddle(active);
    ASSERT_FALSE(active->isSelected());
    ASSERT_TRUE(waitForText("Cannot connect to server. Please try again Later!"));
    EXPECT_TRUE(active->isSelected());
    tapText("OK");
    service.follow(R"({"do":"behave","server":"application","manner":"usual"})");
    ASSERT_TRUE(turnUntil([] { return LinuxNetMgr::getInstance()->isLoggedIn() && !isBusy(); }));

    service.follow(answerTo(FrameCommand::USER_SET_ACTIVATED, R"("silent":true)"));
    tapMiddle(active);
    ASSERT_TRUE(service.waitForFrame(FrameCommand::USER_SET_ACTIVATED, 1, [this] { host().refresh(); }));
    loseConnection();
    EXPECT_FALSE(active->isSelected()) << "only the answer was lost";
}

TEST_F(UserPagesTest, TheCodeIsAlwaysTheOneThatOpensTheServicesKey) {
    const auto lastKey = [this] { return lastBody(FrameCommand::USER_SET_KEY)["userAuthKey"].asString(); };
    const auto tellKey = [this](const std::string& key) {
        service.follow(answerTo(FrameCommand::USER_GET_INFO, R"("change":{"userInfo":{"auth_key":")" + key + "\"}}"));
    };
    signIn();
    openUserPage(EMIL);
    ASSERT_TRUE(waitForText("emil"));
    tapText("Authorization Code");
    tapText("Reset");
    ASSERT_TRUE(turnUntil([this] { return !account->loadUserAuthKey(EMIL).empty(); }));
    const std::string code = account->loadUserAuthKey(EMIL);
    const std::string key = lastKey();

    tellKey(key); // the next request is still on its way when the page asks
    tapAndLoseAnswer("Reset", FrameCommand::USER_SET_KEY);
    const std::string nextKey = lastKey();
    EXPECT_THAT(readBundleFile(userDataDirectory() + "settings.plist"),
                AllOf(HasSubstr("Username"), Not(HasSubstr("42-13"))));
    ASSERT_TRUE(waitForText("Authorization Code:" + code));

    tellKey(nextKey); // the second one never arrives
    tapAndLoseAnswer("Reset", FrameCommand::USER_SET_KEY);
    ASSERT_TRUE(waitForText("Reset"));
    const std::string nextCode = account->loadUserAuthKey(EMIL);
    EXPECT_EQ(decryptKeyOfUser(nextKey, nextCode), account->getStreamKey());
    EXPECT_TRUE(isShown("Authorization Code:" + nextCode));
}

TEST_F(UserPagesTest, AReturningConnectionInterruptsNobodyWhoWaitedForNothing) {
    signIn();
    openUserPage(EMIL);
    ASSERT_TRUE(turnUntil([] { return isShown("emil") && !isBusy(); }));
    service.follow(R"({"do":"drop","server":"application"})");
    ASSERT_TRUE(turnUntil([] { return !LinuxNetMgr::getInstance()->isLoggedIn(); }));
    ASSERT_TRUE(turnUntil([] { return LinuxNetMgr::getInstance()->isLoggedIn(); }));
    for (int i = 0; i < 30; ++i) {
        host().refresh();
        ASSERT_FALSE(isBusy());
    }
}

TEST_F(UserPagesTest, TheOwnCodeIsFoundAgainWhenTheAnswerToItWasLost) {
    showOwnCode();
    tapAndLoseAnswer("Reset", FrameCommand::USER_SET_KEY);
    enterPassword(); // the page goes on as if the answer had come
    const std::string code = account->loadUserAuthKey(NORA);
    EXPECT_EQ(openedKey(FrameCommand::USER_SET_KEY, code), account->getStreamKey());
    EXPECT_TRUE(isShown("Security Code:" + code));
}

TEST_F(UserPagesTest, NoOwnCodeIsShownThatOpensNothingAnyMore) {
    showOwnCode();
    tapText("Reset");
    ASSERT_TRUE(waitForText("Please input password"));
    enterPassword();
    ASSERT_TRUE(isShown("Security Code:" + account->loadUserAuthKey(NORA)));

    service.follow(answerTo(FrameCommand::USER_SET_KEY, R"("silent":true,"times":1)"));
    tapText("Reset");
    ASSERT_TRUE(service.waitForFrame(FrameCommand::USER_SET_KEY, 2, [this] { host().refresh(); }));
    service.follow(R"({"do":"behave","server":"application","manner":"refusing"})");
    service.follow(R"({"do":"drop","server":"application"})");
    ASSERT_TRUE(waitForText("Cannot connect to server. Please try again Later!"));
    tapText("OK");
    openUserPage(NORA); // a new page, before a sign-in tells what has become of the code
    service.follow(R"({"do":"behave","server":"application","manner":"usual"})");
    ASSERT_TRUE(turnUntil([] { return LinuxNetMgr::getInstance()->isLoggedIn() && !isBusy(); }));
    tapText("Security Code");
    enterPassword();
    const std::string code = account->loadUserAuthKey(NORA);
    EXPECT_EQ(openedKey(FrameCommand::USER_SET_KEY, code), account->getStreamKey());
    EXPECT_TRUE(isShown("Security Code:" + code));

    const std::string key = encryptKeyForUser(account->getStreamKey(), "Kx7mTq29BzWp"); // from another phone
    service.follow(answerTo(FrameCommand::USER_RELOGIN, R"("change":{"userInfo":{"auth_key":")" + key + "\"}}"));
    service.follow(R"({"do":"drop","server":"application"})");
    EXPECT_TRUE(waitForText("Security Code:Security code already update"));
    EXPECT_FALSE(isShown("Security Code:" + code));
}

TEST_F(UserPagesTest, WhatWasEnteredComesBackFromThePasswordAndTheDevices) {
    const auto isReady = [] { return !isBusy(); };
    signIn();
    BaseLayout::listenToKeys();
    for (const int user : {EMIL, NORA}) {
        SCOPED_TRACE(user);
        openUserPage(user);
        ASSERT_TRUE(turnUntil(isReady));
        type("Lindqvist", "Berg");
        for (const char* link : {"Password", "Associated Devices"}) {
            tapText(link);
            ASSERT_NE(GlobalMethod::getMainPage(), PageId::USER);
            surface().keyReleased(EventKeyboard::KeyCode::BACK);
            ASSERT_TRUE(turnUntil(isReady));
            ASSERT_TRUE(isShown("Berg")) << link;
        }
        tapText("Done");
        ASSERT_TRUE(turnUntil([] { return GlobalMethod::getMainPage() != PageId::USER; }));
        EXPECT_EQ(lastBody(FrameCommand::USER_SET_INFO)["userId"], user);
        EXPECT_EQ(lastBody(FrameCommand::USER_SET_INFO)["lastName"], "Berg");
    }
}

TEST_F(UserPagesTest, ErasesNothingThatThePageHasNeverGot) {
    const auto refuse = [this] {
        service.follow(answerTo(FrameCommand::USER_GET_INFO, R"("refuse":{"message":"Not now."},"times":1)"));
    };
    const auto dismiss = [this](const char* text) {
        ASSERT_TRUE(waitForText(text));
        tapText("OK");
        ASSERT_FALSE(isBusy());
    };
    signIn();
    for (const auto& [user, box, entry] :
         {std::tuple(EMIL, "Username", "emil2"), std::tuple(NORA, "Email", "nora@falk.example")}) {
        SCOPED_TRACE(user);
        const std::size_t saved = service.frames(FrameCommand::USER_SET_INFO).size();
        refuse();
        openUserPage(user);
        dismiss("Not now.");
        type(box, entry);

        refuse();
        tapText("Done");
        dismiss("Not now.");
        service.follow(R"({"do":"behave","server":"application","manner":"refusing"})");
        service.follow(R"({"do":"drop","server":"application"})");
        ASSERT_TRUE(turnUntil([] { return !LinuxNetMgr::getInstance()->isLoggedIn(); }));
        tapText("Done");
        dismiss("Cannot connect to server. Please try again Later!");
        service.follow(R"({"do":"behave","server":"application","manner":"usual"})");
        ASSERT_TRUE(turnUntil([] { return LinuxNetMgr::getInstance()->isLoggedIn(); }));
        host().refresh(10); // the page may ask by itself
        ASSERT_TRUE(turnUntil([] { return !isBusy(); }));

        if (!isShown("Lindqvist"))
            tapText("Done");
        ASSERT_TRUE(waitForText("Lindqvist"));
        EXPECT_TRUE(isShown(entry)) << "was entered before the rest came";
        EXPECT_EQ(service.frames(FrameCommand::USER_SET_INFO).size(), saved);
        tapText("Done");
        ASSERT_TRUE(service.waitForFrame(FrameCommand::USER_SET_INFO, saved + 1, [this] { host().refresh(); }));
        EXPECT_EQ(lastBody(FrameCommand::USER_SET_INFO)["lastName"], "Lindqvist");
        EXPECT_EQ(lastBody(FrameCommand::USER_SET_INFO)[user == EMIL ? "username" : "email"], entry);
        ASSERT_TRUE(turnUntil([] { return GlobalMethod::getMainPage() != PageId::USER; }));
    }
}

TEST_F(UserPagesTest, OthersSeeTheirOwnRecordAlone) {
    openHomeAs(EMIL, "user");
    openUserPage(NORA);
    receive(FrameCommand::USER_GET_INFO, FRAME_REPLY,
            R"({"status":1,"userInfo":{"id":13,"username":"emil","contact_email":"no address"}})");
    EXPECT_TRUE(isShown("Associated Devices"));
    EXPECT_FALSE(isShown("Authorization Code"));
    EXPECT_FALSE(isShown("Delete this contact"));
    tapText("Done");
    EXPECT_TRUE(isShown("Email Address is invalid!"));
    tapText("OK");
    BaseLayout::listenToKeys();
    surface().keyReleased(EventKeyboard::KeyCode::BACK);
    host().refresh(2);
    EXPECT_FALSE(isShown("EDIT CONTACT"));
    EXPECT_FALSE(isShown("USER LIST"));
}

TEST_F(UserPagesTest, TheOwnSecurityCodeIsForThoseWhoKnowThePassword) {
    const auto openCode = [this](const std::string& password) {
        tapText("Security Code");
        type("Please input password", password);
        tapText("Next");
    };
    signIn();
    openUserPage(NORA);
    ASSERT_TRUE(waitForText("nora@lindqvist.example"));
    openCode("wrong");
    ASSERT_TRUE(waitForText("The password is invalid!"));
    tapText("OK");
    BaseLayout::listenToKeys();
    surface().keyReleased(EventKeyboard::KeyCode::BACK);
    host().refresh();
    EXPECT_TRUE(isShown("nora@lindqvist.example"));

    openCode("lighthouse7");
    ASSERT_TRUE(waitForText("Security Code:Local not saved authorization code"));
    EXPECT_TRUE(isShown("nora@lindqvist.example"));
    tapText("Reset");
    ASSERT_TRUE(waitForText("Please input password"));
    const std::string code = account->loadUserAuthKey(NORA);
    EXPECT_EQ(openedKey(FrameCommand::USER_SET_KEY, code), account->getStreamKey());
    type("Please input password", "lighthouse7");
    tapText("Next");
    EXPECT_TRUE(waitForText("Security Code:" + code));

    openUserPage(NORA); // where the code is tested against the key
    EXPECT_EQ(account->loadUserAuthKey(NORA), code);
    account->setAuthKey(encryptKeyForUser(account->getStreamKey(), "Kx7mTq29BzWp")); // from another phone
    openUserPage(NORA);
    EXPECT_EQ(account->loadUserAuthKey(NORA), "");
}

TEST_F(UserPagesTest, DevicesAreRemovedButForThisPhone) {
    openHomeAs(NORA, "admin");
    setClientAddrId(77);
    openDevicesPage(EMIL);
    receive(FrameCommand::USER_DEVICE_LIST, FRAME_REPLY, R"({"status":1,"data":[
        {"addr_id":77,"name":"Emil's phone","last_login":1500000000,"last_ip":"::ffff:192.0.2.7"},
        {"addr_id":78,"last_ip":"192.0.2.8"}]})");
    EXPECT_TRUE(isShown("Last Login IP : 192.0.2.7"));
    EXPECT_TRUE(isShown("Last Login IP : 192.0.2.8"));
    EXPECT_TRUE(isShown("Unknow"));

    const float first = VisibleHeight - StatusBarHeight - TOP_BAR_HEIGHT - 50;
    tap({590, first});
    host().refresh();
    EXPECT_TRUE(isShown("You cannot delete the current equipment, because you are landing."));
    tapText("OK");
    tap({590, first - 100});
    host().refresh();
    EXPECT_TRUE(isBusy());
    receive(FrameCommand::USER_REMOVE_DEVICE, FRAME_REPLY, R"({"status":1})");
    EXPECT_FALSE(isShown("Unknow"));
    EXPECT_TRUE(isShown("Emil's phone"));

    openDevicesPage(EMIL);
    receive(FrameCommand::USER_DEVICE_LIST, FRAME_REPLY, R"({"status":1,"data":[]})");
    EXPECT_TRUE(isShown("No Device"));
}

TEST_F(UserPagesTest, TextsFitInEveryLanguage) {
    for (const int language : {LanguageManager::ENGLISH, LanguageManager::JAPANESE, LanguageManager::CHINESE}) {
        SCOPED_TRACE(language);
        setLaunchValues(language);
        VisibleSize.height = 1300; // for pages that scroll on a phone
        openHomeAs(NORA, "admin");
        const auto look = [this] {
            host().refresh(2);
            expectTidyTexts();
        };
        openUserList();
        receive(FrameCommand::USER_GET_LIST, FRAME_REPLY, R"({"status":1,"userList":[
            {"id":12,"role":"admin","first_name":"Nora","last_name":"Lindqvist"},
            {"id":13,"first_name":"Maximiliana Theodora","last_name":"von Hohenstein-Lindqvist"},
            {"id":14,"first_name":"\u4f50\u85e4","last_name":"\u7f8e\u54b2"}]})");
        look();
        GlobalMethod::loadMainPart(AddUsers::create(VisibleSize), PageId::NEW_USER);
        look();
        const std::string user = R"({"status":1,"userInfo":{"first_name":"Nora","last_name":"Lindqvist",
            "mobile":"+46 70 174 06 05","email":"nora@lindqvist.example","contact_email":"nora@lindqvist.example",
            "username":"nora","is_activated":1}})";
        openUserPage(EMIL);
        receive(FrameCommand::USER_GET_INFO, FRAME_REPLY, user);
        look();
        openUserPage(NORA);
        receive(FrameCommand::USER_GET_INFO, FRAME_REPLY, user);
        look();
        openDevicesPage(NORA);
        receive(FrameCommand::USER_DEVICE_LIST, FRAME_REPLY, R"({"status":1,"data":[
            {"addr_id":77,"name":"Nora's phone","last_login":1500000000,"last_ip":"::ffff:192.0.2.7"},
            {"addr_id":78,"last_ip":"192.0.2.8"}]})");
        look();
    }
}

} // namespace
