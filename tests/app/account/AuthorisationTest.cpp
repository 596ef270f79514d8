#include "app/account/AuthScene.h"
#include "app/account/GenAuthScene.h"
#include "app/account/KeyRecord.h"
#include "app/foundation/Crypto.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ClientKeys.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/ServerChangeMgr.h"
#include "app/net/account/ServerRequests.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/Pages.h"
#include "engine/platform/UserDefault.h"
#include "tests/support/ScreenTest.h"

#include <algorithm>

using namespace engine;

namespace {

TEST(KeyRecordTest, OpensWithTheCodeAlone) {
    const std::string key = hexToBytes("00112233445566778899aabbccddeeff");
    const std::string encrypted =
        "ea8ae12fd376b0a33e17cbbd2e7944abdedb530a3e4fc9712ed80c77c882c136b9d7378d23562096be5742472f"
        "e94f8041d391e7ba9cc6044ed9f76b1c8a4a099ef6cbb4537a91e186418fa31a266d93";
    EXPECT_EQ(encryptKeyForUser(key, "Kx7mTq29BzWp"), encrypted);
    EXPECT_EQ(decryptKeyOfUser(encrypted, "Kx7mTq29BzWp"), key);
    for (const std::string code : {"", "Kx7mTq29BzWq", "kx7mTq29BzWp"})
        EXPECT_EQ(decryptKeyOfUser(encrypted, code), "");
    EXPECT_EQ(decryptKeyOfUser("no record", "Kx7mTq29BzWp"), "");
}

class AuthorisationTest : public ScreenTest {
protected:
    /// On a phone that the server has no key for.
    void signIn() {
        service.follow(R"({"do":"device keys","made":false})");
        UserDefault* settings = UserDefault::getInstance();
        settings->setInt("Mode", 1);
        settings->setInt("UserId", 12);
        settings->setString("Token", "00112233445566778899aabbccddeeff");
        ServerChangeMgr::getInstance();
        autoLoginOrLogin();
    }

    /// What the server keeps for this phone, opened as at the next sign-in.
    std::string registeredKey() const {
        const std::string encrypted =
            hexToBytes(service.frames(FrameCommand::USER_ADD_DEVICE).back()["body"]["deviceKey"].asString());
        return readKeyRecord(DecodeRSA(readClientPrivateKey(), encrypted, 128));
    }

    std::size_t countUserKeys() const { return service.frames(FrameCommand::USER_SET_KEY).size(); }
    /// What another phone sends, and hears the reply to.
    void finishElsewhere(const std::string& key, const std::string& code) {
        const std::size_t count = countUserKeys();
        MYJson::Value body;
        body["userId"] = 12;
        body["userAuthKey"] = encryptKeyForUser(key, code);
        service.follow(answerTo(FrameCommand::USER_SET_KEY, R"("silent":true,"times":1)"));
        requestFromServer(FrameCommand::USER_SET_KEY, jsonToString(body));
        ASSERT_TRUE(turnUntil([&] { return countUserKeys() > count; }));
    }
};

TEST_F(AuthorisationTest, TheFirstPhoneMakesTheKeyAndTheNextOneOpensItWithTheCode) {
    signIn();
    ASSERT_TRUE(waitForText("Finish"));
    const std::vector<std::string> shown = texts();
    const auto code = std::find_if(shown.begin(), shown.end(), [](const std::string& text) {
        return text.size() == 12 && std::all_of(text.begin(), text.end(), ::isalnum);
    });
    ASSERT_NE(code, shown.end());

    service.follow(answerTo(FrameCommand::USER_SET_KEY, R"("refuse":{"message":"Not now."},"times":1)"));
    tapText("Finish");
    EXPECT_TRUE(isBusy());
    ASSERT_TRUE(waitForText("Not now."));
    tapText("OK");
    tapText("Finish");
    ASSERT_TRUE(waitForText("Front Door"));
    const std::string key = AccountData::getInstance()->getStreamKey();
    EXPECT_EQ(key.size(), 16U);
    EXPECT_EQ(registeredKey(), key);
    EXPECT_EQ(AccountData::getInstance()->loadUserAuthKey(12), *code);

    AccountData::getInstance()->setStreamKey("");
    show(AuthScene::create(12, "admin", R"({"mode":1})"));
    type("Auth Code", "wrong");
    tapText("Submit");
    ASSERT_TRUE(waitForText("Auth Code Error"));
    tapText("OK");
    EXPECT_EQ(AccountData::getInstance()->getStreamKey(), "");
    type("wrong", " " + *code + " ");
    tapText("Submit");
    ASSERT_TRUE(waitForText("Front Door"));
    EXPECT_EQ(AccountData::getInstance()->getStreamKey(), key);
    EXPECT_EQ(registeredKey(), key);
}

TEST_F(AuthorisationTest, OfTwoPhonesSideBySideTheFirstToFinishMakesTheKey) {
    const std::string code = "Kx7mTq29BzWp";
    const std::string key = "0123456789abcdef";
    signIn();
    ASSERT_TRUE(waitForText("Finish"));
    finishElsewhere(key, code);
    tapText("Finish");
    ASSERT_TRUE(waitForText("Auth Code"));
    EXPECT_TRUE(isShown("Forget Security Code"));
    type("Auth Code", code);
    tapText("Submit");
    ASSERT_TRUE(waitForText("Front Door"));
    EXPECT_EQ(countUserKeys(), 1U);
    EXPECT_EQ(AccountData::getInstance()->getStreamKey(), key);
    EXPECT_EQ(AccountData::getInstance()->getAuthKey(), encryptKeyForUser(key, code));
    EXPECT_EQ(registeredKey(), key);
}

TEST_F(AuthorisationTest, OfTwoPhonesAtTheSameMomentTheLastToFinishMakesTheKey) {
    signIn();
    ASSERT_TRUE(waitForText("Finish"));
    service.follow(answerTo(FrameCommand::USER_SET_KEY, R"("delay":1,"times":1)"));
    tapText("Finish");
    ASSERT_TRUE(turnUntil([this] { return countUserKeys() == 1; }));
    finishElsewhere("0123456789abcdef", "Kx7mTq29BzWp");
    ASSERT_TRUE(waitForText("Auth Code"));
    EXPECT_TRUE(service.frames(FrameCommand::USER_ADD_DEVICE).empty());
    EXPECT_EQ(AccountData::getInstance()->loadUserAuthKey(12), "");
}

TEST_F(AuthorisationTest, AKeyWhoseReplyWasLostIsThePhonesOwn) {
    signIn();
    ASSERT_TRUE(waitForText("Finish"));
    service.follow(answerTo(FrameCommand::USER_SET_KEY, R"("silent":true,"times":1)"));
    tapText("Finish");
    ASSERT_TRUE(turnUntil([this] { return !service.frames(FrameCommand::USER_SET_KEY).empty(); }));
    service.follow(R"({"do":"drop","server":"application"})"); // the renewed sign-in tells of the key
    ASSERT_TRUE(turnUntil([] { return !LinuxNetMgr::getInstance()->isLoggedIn(); }));
    ASSERT_TRUE(turnUntil([] { return LinuxNetMgr::getInstance()->isLoggedIn() && !isBusy(); }));
    if (isShown("OK"))
        tapText("OK");
    tapText("Finish");
    ASSERT_TRUE(waitForText("Front Door"));
    EXPECT_EQ(registeredKey(), AccountData::getInstance()->getStreamKey());
}

TEST_F(AuthorisationTest, AUsedCodeEndsTheSession) {
    signIn();
    ASSERT_TRUE(waitForText("Finish"));
    show(AuthScene::create(12, "user", R"({"mode":1})"));
    EXPECT_FALSE(isShown("Forget Security Code"));
    type("Auth Code", "Kx7mTq29BzWp");
    tapText("Submit");
    ASSERT_TRUE(waitForText("Authorization code has been used, please contact with the master account user to set your "
                            "authentication code."));
    EXPECT_TRUE(service.waitForFrame(FrameCommand::USER_LOGOUT, 1, [this] { host().refresh(); }));
    tapText("OK");
    EXPECT_TRUE(waitForText("LOGIN"));
}

TEST_F(AuthorisationTest, TheFirstUserCanAskForANewCode) {
    signIn();
    ASSERT_TRUE(waitForText("Finish"));
    show(AuthScene::create(12, "admin", R"({"mode":1})"));
    tapText("Forget Security Code");
    ASSERT_TRUE(waitForText("Please check your email to find out how to reset your security code."));
    tapText("OK");
    EXPECT_TRUE(waitForText("LOGIN"));
}

TEST_F(AuthorisationTest, ACodeWhoseResetFailedStaysValid) {
    signIn();
    ASSERT_TRUE(waitForText("Finish"));
    show(AuthScene::create(12, "admin", R"({"mode":1})"));
    service.follow(R"({"do":"behave","server":"application","manner":"refusing"})");
    service.follow(R"({"do":"drop","server":"application"})");
    const LinuxNetMgr* network = LinuxNetMgr::getInstance();
    ASSERT_TRUE(turnUntil([&] { return !network->isLoggedIn(); }));
    tapText("Forget Security Code");
    ASSERT_TRUE(waitForText("Cannot connect to server. Please try again Later!"));
    service.follow(R"({"do":"behave","server":"application","manner":"usual"})");
    ASSERT_TRUE(turnUntil([&] { return network->isLoggedIn(); }));
    queueForServer(FrameCommand::USER_GET_LIST);
    ASSERT_TRUE(service.waitForFrame(FrameCommand::USER_GET_LIST, 1, [this] { host().refresh(); }));
    EXPECT_TRUE(service.frames(FrameCommand::USER_RESET_CODE).empty());
}

TEST_F(AuthorisationTest, TextsFitInEveryLanguageAndOnShortPhones) {
    onEveryPhone([this] {
        show(AuthScene::create(12, "admin", ""));
        EXPECT_EQ(texts().size(), 5U); // none is missing
        expectTidyTexts();
        show(AuthScene::create(12, "user", ""));
        expectTidyTexts();
    });
}

} // namespace
