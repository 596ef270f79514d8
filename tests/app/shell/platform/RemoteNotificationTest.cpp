#include "app/shell/platform/RemoteNotification.h"

#include <gtest/gtest.h>

namespace {

TEST(RemoteNotification, FindsTheTextToShow) {
    const struct {
        const char* payload;
        std::optional<std::string> text;
    } cases[] = {
        {R"({"aps": {"alert": "Motion"}})", "Motion"},
        {R"({"aps": {"alert": {"title": "Porch", "body": "Motion"}}})", "Motion"},
        {R"({"aps": {"alert": {"body": ["Motion"]}}})", ""},
        {R"({"aps": {"alert": 5}})", ""},
        {R"({"aps": {}})", ""},
        {R"({"aps": "Motion"})", std::nullopt},
        {R"(["Motion"])", std::nullopt},
        {"{\"aps\"", std::nullopt},
    };
    for (const auto& [payload, text] : cases)
        EXPECT_EQ(readNotificationText(payload), text) << payload;
}

} // namespace
