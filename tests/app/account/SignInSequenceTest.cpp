#include "app/account/SignInSequence.h"

#include "app/account/AuthScene.h"
#include "app/account/GenAuthScene.h"
#include "app/foundation/Crypto.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/Md5Hasher.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ClientKeys.h"
#include "engine/platform/UserDefault.h"
#include "tests/support/ScreenTest.h"

#include <gmock/gmock.h>

using namespace engine;
using Outcome = SignInSequence::Outcome;

namespace {

const std::string KEY = "00112233445566778899aabbccddeeff";

class SignInSequenceTest : public ScreenTest {
protected:
    static MYJson::Value reply(const std::string& authKey) {
        MYJson::Value reply;
        reply["mode"] = 1;
        reply["userId"] = 12;
        reply["userInfo"]["id"] = 12;
        reply["userInfo"]["role"] = "user";
        reply["authInfo"]["auth_key"] = authKey;
        return reply;
    }

    /// As the service hands out what this phone has registered.
    static std::string encryptForPhone(const std::string& record) {
        return bytesToHex(EncodeRSA(readClientPublicKey(), record, 128));
    }

    Outcome run(const MYJson::Value& reply) {
        const Outcome outcome = sequence.run(jsonToString(reply));
        host().refresh(2);
        return outcome;
    }

    template <class Page>
    static bool isPage() {
        const Vector<Node*>& children = screen()->getChildren();
        return std::any_of(children.begin(), children.end(), [](Node* child) { return dynamic_cast<Page*>(child); });
    }

    SignInSequence sequence;
};

TEST_F(SignInSequenceTest, OnlyAKeyMadeForThisPhoneOpensTheMainScreen) {
    std::vector<int> opened;
    sequence.openMainScreen = [&opened](int mode) {
        opened.push_back(mode);
        return true;
    };
    int closed = 0;
    sequence.onFailureClosed = [&closed] { ++closed; };

    const std::string record = KEY + md5Hex(KEY);
    const struct {
        std::string key;
        std::string message; // empty for the good ones
    } cases[] = {
        {"", "Auth Code Error: userKey error"},
        {"no key", "Auth Code Error: privateKey.pem error"},
        {encryptForPhone(record.substr(0, 63)), "Auth Code Error: length error"},
        {encryptForPhone(KEY + md5Hex("another key")), "Auth Code Error: md5 error"},
        {encryptForPhone(record), ""},
        {encryptForPhone(record + "more"), ""},
    };
    for (const auto& [key, message] : cases) {
        SCOPED_TRACE(message);
        opened.clear();
        closed = 0;
        AccountData::getInstance()->setStreamKey("");
        const Outcome outcome = run(reply(key));
        if (message.empty()) {
            EXPECT_EQ(outcome, Outcome::LEFT);
            EXPECT_EQ(opened, std::vector{1});
            EXPECT_EQ(AccountData::getInstance()->getStreamKey(), hexToBytes(KEY));
            continue;
        }
        EXPECT_EQ(outcome, Outcome::FAILED);
        EXPECT_TRUE(isShown(message));
        EXPECT_TRUE(opened.empty());
        EXPECT_EQ(AccountData::getInstance()->getStreamKey(), "");
        tapText("OK");
        EXPECT_EQ(closed, 1);
        host().refresh();
    }
}

TEST_F(SignInSequenceTest, APhoneWithoutAKeyIsSentToGetOne) {
    MYJson::Value withCode = reply("");
    withCode["authInfo"] = MYJson::Value();
    withCode["userInfo"]["role"] = "admin";
    withCode["userInfo"]["auth_key"] = "5a";
    EXPECT_EQ(run(withCode), Outcome::LEFT);
    EXPECT_TRUE(isPage<AuthScene>());

    MYJson::Value firstUser = withCode;
    firstUser["userInfo"]["auth_key"] = "";
    EXPECT_EQ(run(firstUser), Outcome::LEFT);
    EXPECT_TRUE(isPage<GenAuthScene>());

    MYJson::Value codeUsed = firstUser;
    codeUsed["userInfo"]["role"] = "user";
    codeUsed["token"] = KEY;
    EXPECT_EQ(run(codeUsed), Outcome::FAILED);
    EXPECT_TRUE(isShown("Authorization code has been used, please contact with the master account user to set your "
                        "authentication code."));
    EXPECT_EQ(UserDefault::getInstance()->getString("Token"), "");
    EXPECT_EQ(AccountData::getInstance()->getToken(), "");
}

TEST_F(SignInSequenceTest, AModeWithoutAScreenChangesNothing) {
    MYJson::Value unknown = reply(encryptForPhone(KEY + md5Hex(KEY)));
    unknown["mode"] = 4;
    EXPECT_EQ(run(unknown), Outcome::STAYED);
    EXPECT_EQ(screen(), scene);
}

} // namespace
