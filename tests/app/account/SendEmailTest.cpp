#include "app/account/SendEmail.h"

#include "app/net/ConnectionValues.h"
#include "app/net/ServerChangeMgr.h"
#include "tests/support/ScreenTest.h"

using namespace engine;

namespace {

using SendEmailTest = ScreenTest;

TEST_F(SendEmailTest, LeadsBackToTheLoginOnceTheMailIsSent) {
    ServerChangeMgr::getInstance();
    show(SendEmail::createScene());
    ASSERT_TRUE(turnUntil([] { return !getServerPublicKey().empty(); }));

    type("Account email address", "nobody@lindqvist.example");
    tapText("Submit");
    EXPECT_TRUE(isBusy());
    ASSERT_TRUE(waitForText("There is no account with this e-mail address."));
    EXPECT_FALSE(isBusy());
    tapText("OK");

    type("nobody@lindqvist.example", "nora@lindqvist.example");
    tapText("Submit");
    ASSERT_TRUE(waitForText("Please login to your mail box and reset your password."));
    EXPECT_EQ(service.frames(FrameCommand::USER_FORGOT_PASSWORD).back()["body"]["email"], "nora@lindqvist.example");
    EXPECT_TRUE(isShown("PASSWORD"));
    tapText("OK");
    EXPECT_TRUE(waitForText("LOGIN"));
}

TEST_F(SendEmailTest, SaysAtOnceThatThereIsNoServer) {
    service.follow(R"({"do":"behave","server":"gateway","manner":"refusing"})");
    show(SendEmail::createScene());
    tapText("Submit");
    EXPECT_TRUE(isShown("Oops! Please Try Again."));
    EXPECT_FALSE(isBusy());
}

} // namespace
