#include "app/net/account/StoredPassword.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/net/ClientKeys.h"
#include "tests/support/TemporaryHome.h"

namespace {

std::string repeat(const std::string& text, int count) {
    std::string result;
    for (int i = 0; i < count; ++i)
        result += text;
    return result;
}

class StoredPasswordTest : public testing::Test {
protected:
    void SetUp() override {
        WritablePath = m_home.path();
        ASSERT_TRUE(makeClientKeys());
    }

    TemporaryHome m_home;
};

TEST_F(StoredPasswordTest, ComesBackExactly) {
    const std::string passwords[] = {
        "",
        "lighthouse7",
        repeat("a", 127),
        repeat("a", 128),
        repeat("a", 129),
        repeat("\xf0\x9d\x84\x9e", 1), // first bytes that no key takes as they are
        repeat("\xf0\x9d\x84\x9e", 300),
        repeat("a", 127) + repeat("\xf4\x8f\xbf\xbf", 99),
    };
    for (const std::string& password : passwords) {
        const std::string stored = sealPassword(password);
        EXPECT_EQ(stored.empty(), password.empty());
        EXPECT_EQ(openPassword(stored), password) << password.size();
    }
}

TEST_F(StoredPasswordTest, MayHaveBeenStoredInTheClear) {
    // The last two are Base64, but not of whole blocks.
    for (const std::string password : {"lighthouse7", "p\xc3\xa4ss w\xc3\xb6rd!", "bGlnaHRob3VzZQ==", "abcd"})
        EXPECT_EQ(openPassword(password), password);
}

} // namespace
