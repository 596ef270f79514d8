#include "app/foundation/ReturnUrl.h"

#include "app/foundation/GlobalConfiguration.h"

#include <gtest/gtest.h>

namespace {

TEST(ReturnUrl, KeepsTheQueryOfTheProgramsOwnAddresses) {
    const struct {
        const char* url;
        const char* query;
    } cases[] = {
        {"brindlemar://done?code=a%20b&state=1", "code=a%20b&state=1"},
        {"BrindleMar://done/?code=2#top", "code=2"},
        {"brindlemar://camera/", "before"},
        {"https://example.test/?code=3", "before"},
        {"no address?code=4", "before"},
        {"", "before"},
    };
    for (const auto& [url, query] : cases) {
        ReturnUrlQuery = "before";
        takeReturnUrl(url);
        EXPECT_EQ(ReturnUrlQuery, query) << url;
    }
}

TEST(ReturnUrl, LogsNothingOfTheQuery) {
    testing::internal::CaptureStdout();
    takeReturnUrl("brindlemar://done?code=secret");
    EXPECT_EQ(testing::internal::GetCapturedStdout().find("secret"), std::string::npos);
}

} // namespace
