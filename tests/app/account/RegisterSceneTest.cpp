#include "app/account/RegisterScene.h"

#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/net/ConnectionValues.h"
#include "app/net/ServerChangeMgr.h"
#include "engine/platform/UserDefault.h"
#include "tests/support/ScreenTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::Pair;

namespace {

const std::string EMAIL = "freya@lindqvist.example";
const std::string PASSWORD = "harbour9";

class RegisterSceneTest : public ScreenTest {
protected:
    RegisterSceneTest() {
        SelectedMode = 1;
        ServerChangeMgr::getInstance();
        show(RegisterScene::createScene());
    }

    void enter(const std::string& email, const std::string& password) {
        type("Email", email);
        type("Password", password);
        tapText("Next");
    }

    void confirm(const std::string& email) {
        type("Account email address", email);
        tapText("Submit");
    }

    void tapOK() {
        tapText("OK");
        host().refresh(2);
    }

    /// Those of the registration, with the servers that got them.
    auto requests() const {
        return service.requests({FrameCommand::REGISTER, FrameCommand::FIND_SERVER, FrameCommand::USER_LOGIN});
    }
};

TEST_F(RegisterSceneTest, ANewAccountIsSignedInAtOnce) {
    service.follow(R"({"do":"device keys","made":false})");
    service.follow(answerTo(FrameCommand::USER_LOGIN, R"("change":{"userInfo":{"auth_key":"5a"}})"));
    enter(" " + EMAIL + "  ", PASSWORD);
    confirm(EMAIL);
    EXPECT_TRUE(isBusy());
    ASSERT_TRUE(waitForText("Registration successful"));
    EXPECT_FALSE(isBusy());
    tapOK();
    EXPECT_TRUE(isBusy());
    // Its first user makes the account's key, whatever the server says of a code.
    ASSERT_TRUE(waitForText("Finish"));
    tapText("Finish");
    EXPECT_TRUE(waitForText("Add Camera"));

    EXPECT_THAT(requests(),
                ElementsAre(Pair("gateway", FrameCommand::REGISTER), Pair("gateway", FrameCommand::FIND_SERVER),
                            Pair("application", FrameCommand::USER_LOGIN)));
    EXPECT_EQ(service.frames(FrameCommand::REGISTER).front()["body"]["email"], EMAIL);
    EXPECT_TRUE(service.frames(FrameCommand::REGISTER).front()["body"].isMember("timezone"));
    const Json::Value signIn = service.frames(FrameCommand::USER_LOGIN).front();
    EXPECT_EQ(signIn["encryption"], 255);
    EXPECT_EQ(signIn["body"].getMemberNames(),
              (std::vector<std::string>{"email", "mode", "password", "publicKey", "token"}));
    EXPECT_EQ(UserDefault::getInstance()->getString("Username"), EMAIL);
}

TEST_F(RegisterSceneTest, SaysWhatIsWrongWithTheInput) {
    const struct {
        std::string email;
        std::string password;
        std::string message;
    } cases[] = {
        {EMAIL, "", "Incomplete information"},
        {"freya@lindqvist", PASSWORD, "Mailbox format error"},
        {EMAIL, "harbour",
         "Password must be at least 7 characters, contain at least one letter and one number character."},
    };
    for (const auto& [email, password, message] : cases) {
        show(RegisterScene::createScene());
        type("Email", email);
        if (!password.empty())
            type("Password", password);
        tapText("Next");
        EXPECT_TRUE(isShown(message)) << testing::PrintToString(texts());
        tapOK();
        EXPECT_TRUE(isShown("Next"));
    }
    show(RegisterScene::createScene());
    enter(EMAIL, PASSWORD);
    confirm("Freya@lindqvist.example");
    EXPECT_TRUE(isShown("Email does not match"));
    EXPECT_FALSE(isBusy());
}

TEST_F(RegisterSceneTest, TheWayBackKeepsTheAddressAlone) {
    const auto goBack = [this] {
        dynamic_cast<RegisterScene*>(screen()->getChildren().back())->backView();
        host().refresh(2);
    };
    enter(EMAIL, PASSWORD);
    EXPECT_FALSE(isShown("Password"));
    goBack();
    EXPECT_TRUE(isShown(EMAIL));
    EXPECT_TRUE(isShown("Password"));
    goBack();
    EXPECT_TRUE(isShown("LOGIN"));
}

TEST_F(RegisterSceneTest, ARefusedRegistrationStartsAgain) {
    enter("nora@lindqvist.example", PASSWORD);
    confirm("nora@lindqvist.example");
    ASSERT_TRUE(waitForText("There is an account with this e-mail address already."));
    tapOK();
    EXPECT_TRUE(isShown("nora@lindqvist.example"));
    EXPECT_TRUE(isShown("Password"));
    EXPECT_TRUE(isShown("Next"));
}

TEST_F(RegisterSceneTest, ARefusedSignInLeadsToTheLogin) {
    service.follow(answerTo(FrameCommand::FIND_SERVER, R"("refuse":{"message":"Come back later."},"times":1)"));
    service.follow(answerTo(FrameCommand::USER_LOGIN, R"("refuse":{"message":"Too many phones."})"));
    enter(EMAIL, PASSWORD);
    confirm(EMAIL);
    ASSERT_TRUE(waitForText("Registration successful"));
    tapOK();
    ASSERT_TRUE(waitForText("Come back later."));
    EXPECT_FALSE(isBusy());
    tapOK();
    EXPECT_TRUE(isShown("Submit"));

    service.follow(answerTo(FrameCommand::REGISTER, R"("body":{"status":1})"));
    tapText("Submit");
    ASSERT_TRUE(waitForText("Registration successful"));
    tapOK();
    EXPECT_TRUE(waitForText("LOGIN"));
}

TEST_F(RegisterSceneTest, AMissingKeyLeadsToTheLogin) {
    service.follow(answerTo(FrameCommand::USER_LOGIN, R"("change":{"authInfo":{"auth_key":""}})"));
    enter(EMAIL, PASSWORD);
    confirm(EMAIL);
    ASSERT_TRUE(waitForText("Registration successful"));
    tapOK();
    ASSERT_TRUE(waitForText("Auth Code Error: userKey error"));
    tapOK();
    EXPECT_TRUE(isShown("LOGIN"));
}

TEST_F(RegisterSceneTest, AnAccountThatCannotHaveAKeyIsSignedOffWhenTheUserHasReadSo) {
    service.follow(answerTo(FrameCommand::USER_LOGIN, R"("change":{"authInfo":null,"userInfo":{"role":"user"}})"));
    enter(EMAIL, PASSWORD);
    confirm(EMAIL);
    ASSERT_TRUE(waitForText("Registration successful"));
    tapOK();
    ASSERT_TRUE(waitForText("Authorization code has been used, please contact with the master account user to set "
                            "your authentication code."));
    EXPECT_NE(AccountData::getInstance()->getToken(), "");
    tapOK();
    EXPECT_TRUE(isShown("LOGIN"));
    EXPECT_EQ(AccountData::getInstance()->getToken(), "");
    EXPECT_TRUE(turnUntil([this] { return !service.frames(FrameCommand::USER_LOGOUT).empty(); }));
}

TEST_F(RegisterSceneTest, TextsFitInEveryLanguageAndOnShortPhones) {
    onEveryPhone([this] {
        show(RegisterScene::createScene());
        expectTidyTexts();
        type(getLangText(TextId::EMAIL), EMAIL);
        type(getLangText(TextId::PASSWORD), PASSWORD);
        tapText(getLangText(TextId::NEXT));
        host().refresh(2);
        expectTidyTexts();
    });
}

} // namespace
