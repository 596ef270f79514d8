#include "engine/core/Scheduler.h"
#include "tests/support/ZWaveTest.h"

using namespace engine;

namespace {

constexpr char OFFLINE[] = "Your Camera/Z-Wave controller may be offline!";
constexpr int WAITS_FOR_BUTTON = 4, HAS_FOUND_DEVICE = 7, HAS_FINISHED = 8;

class ZWaveControllerTest : public ZWaveTest {
protected:
    void openController() {
        signIn();
        LinuxNetMgr::getInstance()->setSocketTimeout(3600); // the server's clock goes on slower than `wait`
        openZWaveControllers();
        host().refresh(2);
        tapText("Hallway");
    }
    void openAction(const std::string& title) {
        ASSERT_TRUE(waitForText(title));
        ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
        tapText(title);
        ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
    }
    void wait(int seconds) {
        for (int i = 0; i < seconds; ++i)
            Director::getInstance()->getScheduler()->update(1);
        host().refresh(2);
    }

    std::size_t countStops() const { return service.frames(FrameCommand::ZWAVE_STOP_PAIRING).size(); }
};

TEST_F(ZWaveControllerTest, ALostHubSaysSoOnce) {
    service.follow(R"({"do":"offline","address":13,"is":true})");
    openController();
    ASSERT_TRUE(waitForText(OFFLINE));
    tapText("OK");
    wait(2);
    EXPECT_FALSE(isShown(OFFLINE));
    EXPECT_FALSE(isShown("Add Device"));
}

TEST_F(ZWaveControllerTest, ResetNeedsTheRightPasswordAndAHubThatHearsOfIt) {
    openController();
    openAction("Reset Controller");
    const auto askForReset = [this](const std::string& password) {
        type(isShown("Please input password") ? "Please input password" : std::string(7, '*'), password);
        tapText("Reset");
        tapText("OK");
    };
    askForReset("harbour");
    ASSERT_TRUE(waitForText("The password is invalid!"));
    tapText("OK");
    EXPECT_TRUE(service.frames(FrameCommand::ZWAVE_RESET).empty());
    // The reply to somebody else's question.
    receive(FrameCommand::USER_CHECK_PASSWORD, FRAME_REPLY, R"({"status":1,"isVerified":true})");
    EXPECT_TRUE(service.frames(FrameCommand::ZWAVE_RESET).empty());
}

TEST_F(ZWaveControllerTest, ResetCountsDownAndLeadsHome) {
    openController();
    openAction("Reset Controller");
    type("Please input password", "lighthouse7");
    tapText("Reset");
    tapText("OK");
    ASSERT_TRUE(waitForText("skip"));
    ASSERT_TRUE(service.waitForFrame(FrameCommand::ZWAVE_RESET));
    wait(60);
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::ZWAVE_CONTROLLER);
    wait(61);
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HOME);
}

TEST_F(ZWaveControllerTest, AResetThatWasNeverSentDoesNotPretend) {
    openController();
    openAction("Reset Controller");
    type("Please input password", "lighthouse7");
    service.follow(answerTo(FrameCommand::USER_CHECK_PASSWORD, R"("silent":true)"));
    tapText("Reset");
    tapText("OK");
    ASSERT_TRUE(service.waitForFrame(FrameCommand::USER_CHECK_PASSWORD));
    service.follow(R"({"do":"behave","server":"application","manner":"refusing"})");
    service.follow(R"({"do":"drop","server":"application"})");
    ASSERT_TRUE(turnUntil([] { return !isConnected(); }));
    receive(FrameCommand::USER_CHECK_PASSWORD, FRAME_REPLY, R"({"status":1,"isVerified":true})",
            jsonInt(service.frames(FrameCommand::USER_CHECK_PASSWORD).back(), "sequence"));
    host().refresh(2);
    EXPECT_TRUE(isShown("Cannot connect to server. Please try again Later!"));
    EXPECT_FALSE(isShown("skip"));
    EXPECT_TRUE(isShown("Reset"));
}

/// Whoever leaves ends the hub's waiting, unless the device is already on its way out.
TEST_F(ZWaveControllerTest, BackTellsTheHubInEachState) {
    service.follow(R"({"do":"z-wave hub","address":13,"manner":"alone"})");
    openController();
    const struct {
        const char* action;
        int command;
        std::vector<int> states;
        const char* shown;
        std::size_t stops;
    } cases[] = {
        {"Remove Device", 4, {WAITS_FOR_BUTTON}, "Press the bind button to remove device.", 1},
        {"Remove Device", 4, {HAS_FOUND_DEVICE}, "Device is being removed. Please wait and don't return.", 0},
        {"Remove Device", 4, {HAS_FOUND_DEVICE, HAS_FINISHED}, "The device was removed successfully.", 0},
        {"Add Device", 3, {WAITS_FOR_BUTTON}, "Press the bind button to learn in device.", 1},
        {"Add Device", 3, {HAS_FOUND_DEVICE}, "Device is being added. Please wait and don't return.", 1},
    };
    for (const auto& [action, command, states, shown, stops] : cases) {
        SCOPED_TRACE(shown);
        openAction(action);
        ASSERT_TRUE(service.waitForFrame(command == 3 ? FrameCommand::ZWAVE_START_INCLUSION
                                                      : FrameCommand::ZWAVE_START_EXCLUSION));
        ASSERT_TRUE(waitForText(command == 3 ? cases[3].shown : cases[0].shown));
        for (const int state : states)
            progress(command, state);
        progress(command, HAS_FINISHED, OTHER_HUB);
        progress(7 - command, HAS_FINISHED);
        host().refresh(2);
        EXPECT_TRUE(isShown(shown));
        const std::size_t before = countStops();
        if (states.back() == HAS_FINISHED)
            tapText("OK");
        else
            tapBack();
        ASSERT_TRUE(waitForText("Add Device"));
        EXPECT_EQ(countStops(), before + stops);
    }
}

TEST_F(ZWaveControllerTest, TimeOutsAndFailuresAreTold) {
    service.follow(R"({"do":"z-wave hub","address":13,"manner":"alone"})");
    openController();
    for (const auto& [action, command, timeout] : std::initializer_list<std::tuple<const char*, int, const char*>>{
             {"Remove Device", 4, "Remove device timeout, please try again!"},
             {"Add Device", 3, "Add device timeout, please try again!"}}) {
        SCOPED_TRACE(action);
        openAction(action);
        ASSERT_TRUE(service.waitForFrame(command == 3 ? FrameCommand::ZWAVE_START_INCLUSION
                                                      : FrameCommand::ZWAVE_START_EXCLUSION));
        // What the hub tells by itself comes first.
        ASSERT_TRUE(waitForText(command == 3 ? "Press the bind button to learn in device."
                                             : "Press the bind button to remove device."));
        progress(command, HAS_FOUND_DEVICE);
        wait(20);
        progress(command, HAS_FOUND_DEVICE); // begins anew
        wait(20);
        EXPECT_FALSE(isShown(timeout));
        wait(11);
        EXPECT_TRUE(isShown(timeout));
        tapText("OK");
        tapBack();
    }
    openAction("Add Device");
    progress(3, HAS_FOUND_DEVICE, HUB, 1);
    EXPECT_TRUE(isShown("The device failed to add, please add it again."));
}

TEST_F(ZWaveControllerTest, WhoChoosesNoKindOfDeviceGetsTheFirst) {
    BaseLayout::listenToKeys();
    openController();
    openAction("Add Device");
    ASSERT_TRUE(waitForText("Motion"));
    surface().keyReleased(EventKeyboard::KeyCode::BACK);
    EXPECT_TRUE(waitForText("ADD ZWAVE DEVICE"));
}

TEST_F(ZWaveControllerTest, ItsRecordAloneTellsOfANewDevice) {
    service.follow(R"({"do":"unkind","is":true})");
    openController();
    openAction("Add Device");
    ASSERT_TRUE(waitForText("Garage door")); // as nobody has told its class
    tapText("Motion");
    ASSERT_TRUE(waitForText("ADD ZWAVE DEVICE"));
    EXPECT_TRUE(isShown("Perimeter sensor"));
}

TEST_F(ZWaveControllerTest, ASensorComesAndGoes) {
    openController();
    openAction("Add Device");
    ASSERT_TRUE(waitForText("Motion")); // what it can be
    tapText("Motion");
    ASSERT_TRUE(waitForText("ADD ZWAVE DEVICE"));
    tapText("Done");
    EXPECT_TRUE(isShown("Name can't be empty"));
    tapText("OK");
    tapText("Name");
    ASSERT_TRUE(turnUntil([this] { return surface().getEditedField() != nullptr; }));
    surface().getEditedField()->type("Attic");
    surface().getEditedField()->pressReturn();
    host().refresh(30);
    tapText("Perimeter sensor");
    tapText("Interior sensor");
    host().refresh(30);
    tapText("Done");
    ASSERT_TRUE(waitForText("Saved successfully!"));
    EXPECT_EQ(service.frames(FrameCommand::ZWAVE_EDIT_DEVICE).back()["body"]["customConfig"],
              "{\"icon\":8,\"models\":[],\"sensor_type\":1}\n");
    tapText("OK");
    host().refresh(2);
    tapBack();
    ASSERT_TRUE(waitForText("Attic"));
    EXPECT_EQ(countStops(), 0u);

    openZWaveController(HUB, HOME);
    openAction("Remove Device");
    ASSERT_TRUE(waitForText("The zwave Device(Attic) has been deleted"));
    tapText("OK");
    ASSERT_TRUE(waitForText("Stairs"));
    EXPECT_FALSE(isShown("Attic"));
}

} // namespace
