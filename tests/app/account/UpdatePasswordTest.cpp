#include "app/account/UpdatePassword.h"
#include "app/account/UserPages.h"

#include "tests/support/HomeTest.h"

using namespace engine;

namespace {

constexpr int NORA = 12; // signs in
constexpr int EMIL = 13;

class UpdatePasswordTest : public HomeTest {
protected:
    void open(int userId) {
        openPasswordPage(userId);
        host().refresh(2);
    }

    void submit(const std::string& newPassword, const std::string& confirmation) {
        type("New password", newPassword);
        type("Confirm password", confirmation);
        tapText("Submit");
    }

    void setUser(const std::string& role, bool hasPassword) {
        UserRecord user;
        user.role = role;
        user.hasPassword = hasPassword;
        account->setUserInfo(user);
    }

    Json::Value lastRequest() const { return service.frames(FrameCommand::USER_SET_PASSWORD).back()["body"]; }
};

TEST_F(UpdatePasswordTest, TheOldPasswordIsVerifiedFirst) {
    signIn();
    open(-1);
    type("Old password", "lighthouse8");
    submit("harbour22", "harbour22");
    ASSERT_TRUE(waitForText("The old password is invalid!"));
    tapText("OK");
    EXPECT_TRUE(service.frames(FrameCommand::USER_SET_PASSWORD).empty());

    open(-1);
    type("Old password", "lighthouse7");
    submit("harbour22", "harbour22");
    ASSERT_TRUE(turnUntil([] { return GlobalMethod::getMainPage() == PageId::USER; }));
    EXPECT_EQ(lastRequest()["oldPassword"], "lighthouse7");
    EXPECT_EQ(lastRequest()["newPassword"], "harbour22");
    EXPECT_FALSE(lastRequest().isMember("userId"));
    EXPECT_TRUE(turnUntil([] { return !isBusy(); }));
}

TEST_F(UpdatePasswordTest, AnAdministratorSetsThePasswordsOfOthers) {
    signIn();
    setUser("admin", false);
    open(EMIL);
    EXPECT_FALSE(isShown("Old password"));

    service.follow(answerTo(FrameCommand::USER_SET_PASSWORD, R"("refuse":{"message":"Not now."},"times":1)"));
    submit("sourdough2", "sourdough2");
    ASSERT_TRUE(waitForText("Not now."));
    tapText("OK");
    tapText("Submit");
    ASSERT_TRUE(turnUntil([] { return GlobalMethod::getMainPage() == PageId::USER; }));
    EXPECT_EQ(lastRequest()["userId"], EMIL);
    EXPECT_FALSE(lastRequest().isMember("oldPassword"));
    EXPECT_FALSE(account->getUserInfo().hasPassword); // that is about the signed-in user
}

TEST_F(UpdatePasswordTest, TheFirstPasswordNeedsNoOldOne) {
    signIn();
    setUser("user", false);
    service.follow(answerTo(FrameCommand::USER_SET_PASSWORD, R"("body":{"status":1})"));
    open(NORA);
    EXPECT_FALSE(isShown("Old password"));
    submit("harbour22", "harbour22");
    ASSERT_TRUE(turnUntil([] { return GlobalMethod::getMainPage() == PageId::USER; }));
    EXPECT_EQ(lastRequest()["oldPassword"], "");
    EXPECT_TRUE(account->getUserInfo().hasPassword);
}

TEST_F(UpdatePasswordTest, TheFirstPasswordCountsWhenTheUserDoesNotWaitForTheReply) {
    signIn();
    setUser("user", false);
    service.follow(answerTo(FrameCommand::USER_SET_PASSWORD, R"("silent":true)"));
    open(NORA);
    submit("harbour22", "harbour22");
    ASSERT_TRUE(turnUntil([this] { return !service.frames(FrameCommand::USER_SET_PASSWORD).empty(); }));
    tap({54, 1058}); // back
    ASSERT_TRUE(turnUntil([] { return GlobalMethod::getMainPage() == PageId::USER; }));
    receive(FrameCommand::USER_SET_PASSWORD, FRAME_REPLY, R"({"status":1})");
    open(NORA);
    EXPECT_TRUE(isShown("Old password"));
}

TEST_F(UpdatePasswordTest, RefusesPasswordsThatCannotBeMeant) {
    signIn();
    const struct {
        const char* password;
        const char* confirmation;
        const char* message;
    } cases[] = {
        {"harbour", "harbour",
         "Password must be at least 7 characters, contain at least one letter and one number character."},
        {"harbour22", "harbour23", "The New Passwrd is different with Confirm Password"},
        {"lighthouse7", "lighthouse7", "The new password cann't be same as old password."},
    };
    for (const auto& [password, confirmation, message] : cases) {
        open(NORA);
        type("Old password", "lighthouse7");
        type("New password", password);
        type("Confirm password", confirmation);
        tapText("Submit");
        EXPECT_TRUE(waitForText(message));
        EXPECT_FALSE(isBusy());
        tapText("OK");
    }
}

TEST_F(UpdatePasswordTest, TextsFitInEveryLanguage) {
    openHome();
    account->setLoginUserId(NORA);
    setUser("admin", true);
    for (const int language : {LanguageManager::ENGLISH, LanguageManager::JAPANESE, LanguageManager::CHINESE}) {
        SCOPED_TRACE(language);
        setLaunchValues(language);
        open(NORA);
        EXPECT_EQ(texts().size(), 5U);
        expectTidyTexts();
    }
}

} // namespace
