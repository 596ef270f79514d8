#include "app/shell/GlobalMethod.h"

#include <gtest/gtest.h>

namespace {

struct Case {
    std::string text;
    bool isValid;
};

} // namespace

TEST(GlobalMethodTest, MailAddresses) {
    const Case CASES[] = {
        {"anna@example.com", true},
        {"anna.b-c_d+e@my-home.example.org", true},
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
