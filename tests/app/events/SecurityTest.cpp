#include "app/events/SecurityLayer.h"
#include "app/foundation/NativeProxy.h"
#include "app/net/DeviceMode.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/SecurityData.h"
#include "app/ui/Alarm.h"
#include "app/ui/Pages.h"
#include "app/ui/SecurityLook.h"
#include "tests/support/HomeTest.h"

#include <gmock/gmock.h>

using namespace engine;

namespace {

constexpr int RINGING = 9;
constexpr char NO_SERVER[] = "Cannot connect to server. Please try again Later!";

class SecurityTest : public HomeTest {
protected:
    void open() {
        openSecurity();
        host().refresh();
    }
};

TEST_F(SecurityTest, EachStateHasItsTitleAndIcon) {
    const struct {
        std::string word;
        std::string title;
        std::string icon;
    } cases[] = {
        {"armed_stay_protest", "ARMED STAY", "main-arm-stay-icon.png"},
        {"armed_night", "Armed Night", "main-arm-away-icon.png"},
        {"exit_delay_away", "EXIT DELAY", "main-exit-delay.png"},
        {"exit_delay_stay", "EXIT DELAY", "main-entry-delay.png"},
        {"entry_delay", "ENTRY DELAY", "main-entry-alarm.png"},
        {"arming_protest", "", "main-arm-disarm-icon.png"},
        {"offline", "OFFLINE", "main-arm-disarm-icon.png"},
        {"all_off", "", ""},
        {"", "", ""},
    };
    for (const auto& [word, title, icon] : cases) {
        EXPECT_EQ(getSecurityLook(word).title, title) << word;
        EXPECT_EQ(getSecurityLook(word).icon, icon) << word;
    }
}

TEST_F(SecurityTest, TheServerAloneChangesTheState) {
    signIn();
    open();
    ASSERT_TRUE(waitForText("DISARMED"));
    press(bringToView("Arm Away"));
    dragBy({60, 5}, 3); // as people do to go back
    lift();
    EXPECT_FALSE(isBusy());
    const struct {
        std::string button;
        FrameCommand command;
        std::string state;
    } cases[] = {{"Arm Away", FrameCommand::SECURITY_AWAY, "ARMED AWAY"},
                 {"Arm Stay", FrameCommand::SECURITY_STAY, "ARMED STAY"},
                 {"Disarm", FrameCommand::SECURITY_DISARM, "DISARMED"}};
    std::size_t questions = service.frames(FrameCommand::SECURITY_GET_STATUS).size();
    for (const auto& [button, command, state] : cases) {
        tapText(button);
        EXPECT_FALSE(isShown(state));
        EXPECT_TRUE(isBusy());
        ASSERT_TRUE(waitForText(state));
        ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
        EXPECT_EQ(service.frames(command).size(), 1U);
        // The service needn't tell who has changed it.
        EXPECT_TRUE(service.waitForFrame(FrameCommand::SECURITY_GET_STATUS, ++questions, [this] { host().refresh(); }));
    }

    service.follow(answerTo(FrameCommand::SECURITY_AWAY, R"("refuse":{"message":"A window is open."})"));
    tapText("Arm Away");
    ASSERT_TRUE(waitForText("A window is open."));
    EXPECT_FALSE(isBusy());
    EXPECT_TRUE(isShown("DISARMED"));
}

TEST_F(SecurityTest, AnAlarmIsShownOnce) {
    openHome();
    pushSecurity(1, RINGING);
    EXPECT_TRUE(AlarmShown);
    host().refresh();
    tapText("OK");
    EXPECT_FALSE(AlarmShown);
    pushSecurity(2, RINGING); // the same alarm
    goHome();
    host().refresh(8);
    EXPECT_FALSE(AlarmShown);

    pushSecurity(1, 0);
    pushSecurity(1, RINGING);
    EXPECT_TRUE(AlarmShown);
    pushSecurity(1, 0);
    EXPECT_FALSE(AlarmShown);

    // The back key goes no further than the alarm.
    pushSecurity(1, RINGING);
    const RefPtr<BaseLayout> page = SecurityLayer::create(VisibleSize);
    page->backView();
    EXPECT_FALSE(AlarmShown);
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HOME);
    EXPECT_FALSE(isShown("Are you sure to exit the app?"));
}

TEST_F(SecurityTest, AnAlarmWaitsForAPageThatShowsIt) {
    account->setMode(0);
    pushSecurity(1, RINGING);
    EXPECT_FALSE(AlarmShown);
    account->setMode(1);
    openHome();
    EXPECT_TRUE(AlarmShown);

    // Another scene takes the place of this one before anybody has seen the alarm.
    openMainScreen(VIEWER_MODE);
    host().refresh();
    EXPECT_FALSE(AlarmShown);
    host().refresh(8);
    EXPECT_TRUE(AlarmShown);

    account->clearSession();
    EXPECT_FALSE(AlarmShown);
    openHome();
    EXPECT_FALSE(AlarmShown);
}

TEST_F(SecurityTest, WithoutAServerTheStateIsUnknownAndTheButtonsSaySoAtOnce) {
    signIn();
    open();
    ASSERT_TRUE(waitForText("DISARMED"));
    // A request that nobody answers doesn't lock the page for longer than the connection lasts.
    service.follow(answerTo(FrameCommand::SECURITY_AWAY, R"("silent":true)"));
    tapText("Arm Away");
    EXPECT_TRUE(isBusy());
    service.follow(R"({"do":"behave","server":"application","manner":"refusing"})");
    LinuxNetMgr::getInstance()->requestReconnect();
    ASSERT_TRUE(waitForText("OFFLINE"));
    EXPECT_FALSE(isBusy());
    EXPECT_TRUE(isShown(NO_SERVER));
    tapText("OK");
    EXPECT_FALSE(isShown(NO_SERVER));

    tapText("Arm Stay");
    EXPECT_TRUE(isShown(NO_SERVER));
    EXPECT_FALSE(isBusy());
    tapText("OK");
    goHome();
    host().refresh(8);
    EXPECT_TRUE(isShown("OFFLINE"));

    service.follow(R"({"do":"behave","server":"application","manner":"usual"})");
    EXPECT_TRUE(waitForText("ARMED AWAY")); // which it was asked for, but didn't answer
    EXPECT_TRUE(service.frames(FrameCommand::SECURITY_STAY).empty());
}

TEST_F(SecurityTest, WhatFailedWithoutAServerIsNotDoneLater) {
    signIn();
    open();
    ASSERT_TRUE(waitForText("DISARMED"));
    account->getSecurityData()->reset(); // as before the server has told the state
    service.follow(R"({"do":"behave","server":"application","manner":"refusing"})");
    LinuxNetMgr::getInstance()->requestReconnect();
    tapText("Arm Away");
    ASSERT_TRUE(waitForText(NO_SERVER));
    tapText("OK");
    service.follow(R"({"do":"behave","server":"application","manner":"usual"})");
    ASSERT_TRUE(turnUntil([] { return LinuxNetMgr::getInstance()->isLoggedIn(); }));
    host().refresh(30);
    EXPECT_TRUE(service.frames(FrameCommand::SECURITY_AWAY).empty());
    EXPECT_FALSE(isBusy());
}

TEST_F(SecurityTest, TheDesktopTellsOfAnAlarmUntilItEndsOrIsSeen) {
    struct Desktop : NativeProxy {
        ~Desktop() override { setInstance(nullptr); }
        void showAlarmNotification(const std::string& title) override { shown = title; }
        void hideAlarmNotification() override { shown.clear(); }
        std::string shown;
    } desktop;
    NativeProxy::setInstance(&desktop);
    openHome();
    pushSecurity(1, RINGING);
    EXPECT_EQ(desktop.shown, "ALARM");
    pushSecurity(1, 0);
    EXPECT_EQ(desktop.shown, "");
    pushSecurity(1, RINGING);
    EXPECT_EQ(desktop.shown, "ALARM");
    host().refresh();
    tapText("OK");
    EXPECT_EQ(desktop.shown, "");
}

TEST_F(SecurityTest, AStatusWithoutALevelDisarmsNothing) {
    pushSecurity(1, 0);
    receive(FrameCommand::SECURITY_STATUS_BROADCAST, FRAME_REQUEST, R"({"arm_status":0})");
    EXPECT_EQ(account->getSecurityData()->getStatusWord(), "armed_away");
}

} // namespace
