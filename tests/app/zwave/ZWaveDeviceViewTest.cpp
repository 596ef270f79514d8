#include "engine/core/Scheduler.h"
#include "engine/ui/Slider.h"
#include "tests/support/ZWaveTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

class ZWaveDeviceViewTest : public ZWaveTest {
protected:
    static Color3B lampColor() { return findPicture("zwave_device/zwave_device_light.png")->getColor(); }
    /// The one that can be moved.
    static ui::Slider* findSlider(Node& node) {
        if (auto* slider = dynamic_cast<ui::Slider*>(&node); slider && slider->isTouchEnabled())
            return slider;
        for (Node* child : node.getChildren())
            if (ui::Slider* found = findSlider(*child))
                return found;
        return nullptr;
    }
};

TEST_F(ZWaveDeviceViewTest, ShowsWhatTheHubReportsWhoeverAskedForIt) {
    signIn();
    tapText("Hall Light");
    EXPECT_EQ(lampColor(), Color3B::YELLOW);
    tapText("OFF");
    EXPECT_EQ(lampColor(), Color3B::YELLOW) << "before the hub has answered";
    EXPECT_TRUE(turnUntil([] { return lampColor() == Color3B::WHITE; }));
    report(2, 37, 0, "true"); // another client's doing
    EXPECT_EQ(lampColor(), Color3B::YELLOW);
    report(2, 37, 0, "false", OTHER_HUB);
    report(3, 37, 0, "false");
    EXPECT_EQ(lampColor(), Color3B::YELLOW) << "another device's report";

    tapBack();
    ASSERT_TRUE(waitForText("Garage"));
    tapText("Garage");
    tapText("Open");
    EXPECT_TRUE(turnUntil([] { return findPicture("zwave_device/zwave_device_garage_door_open.png") != nullptr; }));
    EXPECT_EQ(jsonInt(service.frames(FrameCommand::ZWAVE_SET_VALUE).back(), "destination"), SERVER_ADDR_ID);
    EXPECT_THAT(sentValues(), ElementsAre("false", "true"));
}

TEST_F(ZWaveDeviceViewTest, DimmerRemembersItsLevelAndNeverLeavesTheLampOn) {
    signIn();
    tapText("Dining Table"); // at 40
    tapText("OFF");
    ASSERT_TRUE(turnUntil([] { return lampColor() == Color3B::WHITE; }));
    tapText("OFF"); // is off already
    tapText("ON");
    ASSERT_TRUE(turnUntil([] { return lampColor() != Color3B::WHITE; }));

    // The lamp stays on when a command gets lost, and the slider goes back to where it stood.
    ASSERT_EQ(service.follow(R"({"do":"offline","address":13,"is":true})"), 0);
    tapText("OFF");
    ASSERT_TRUE(waitForText("Your Camera/Z-Wave controller may be offline!"));
    EXPECT_EQ(findSlider(*screen())->getPercent(), 59);
    tapText("OK");
    ASSERT_EQ(service.follow(R"({"do":"offline","address":13,"is":false})"), 0);
    tapText("OFF");
    EXPECT_TRUE(turnUntil([] { return lampColor() == Color3B::WHITE; }));
    EXPECT_THAT(sentValues(), ElementsAre("0", "40", "0", "0"));
    report(3, 38, 0, "255");
    EXPECT_EQ(lampColor(), Color3B::YELLOW);
}

TEST_F(ZWaveDeviceViewTest, DimmerCanBeSwitchedOffAfterAReconnection) {
    signIn();
    tapText("Dining Table");
    report(3, 38, 0, "0");
    ASSERT_EQ(lampColor(), Color3B::WHITE);
    service.follow(R"({"do":"drop","server":"application"})"); // the hub knows of 40
    ASSERT_TRUE(turnUntil([] { return lampColor() != Color3B::WHITE; }));
    tapText("OFF");
    EXPECT_TRUE(waitForValues(1));
}

TEST_F(ZWaveDeviceViewTest, AReportLeavesTheThumbToTheFinger) {
    signIn();
    tapText("Dining Table");
    ui::Slider* slider = findSlider(*screen());
    ASSERT_TRUE(slider);
    press(slider->convertToWorldSpace(slider->getThumbPoint()));
    dragBy({-30, 0}, 3);
    host().refresh();
    const int chosen = slider->getPercent();
    ASSERT_NE(chosen, 59);
    report(3, 38, 0, "7");
    lift();
    host().refresh();
    ASSERT_TRUE(waitForValues(1));
    EXPECT_THAT(sentValues(), ElementsAre(std::to_string(99 - chosen)));
    EXPECT_TRUE(turnUntil([slider, chosen] { return slider->getPercent() == chosen; }));
    report(3, 38, 0, "7");
    EXPECT_EQ(slider->getPercent(), 92);
}

TEST_F(ZWaveDeviceViewTest, SaysOnceThatACommandWasRefused) {
    signIn();
    tapText("Garage");
    service.follow(answerTo(FrameCommand::ZWAVE_SET_VALUE, R"("silent":true,"times":1)"));
    tapText("Open");
    ASSERT_TRUE(waitForValues(1));
    const int earlier = jsonInt(service.frames(FrameCommand::ZWAVE_SET_VALUE).back(), "sequence");
    tapBack();
    ASSERT_TRUE(waitForText("Hall Light"));
    tapText("Hall Light");
    ASSERT_EQ(service.follow(answerTo(FrameCommand::ZWAVE_SET_VALUE, R"("refuse":{})")), 0);
    constexpr char REFUSAL[] = "Your Camera/Z-Wave controller may be offline!";
    tapText("OFF");
    receive(FrameCommand::ZWAVE_SET_VALUE, FRAME_REPLY, R"({"status":1})", earlier); // the garage's late answer
    ASSERT_TRUE(waitForText(REFUSAL));
    tapText("OK");
    host().refresh(60);
    EXPECT_FALSE(isShown(REFUSAL));
    receive(FrameCommand::ZWAVE_SET_VALUE, FRAME_REPLY, R"({"status":0})"); // of something that another page asked
    EXPECT_FALSE(isShown(REFUSAL));
    EXPECT_EQ(lampColor(), Color3B::YELLOW);
}

TEST_F(ZWaveDeviceViewTest, SaysThatACommandWasLostWithTheConnection) {
    constexpr char LOST[] = "Cannot connect to server. Please try again Later!";
    const auto breakConnection = [this] {
        service.follow(R"({"do":"drop","server":"application"})");
        ASSERT_TRUE(turnUntil([] { return !LinuxNetMgr::getInstance()->isLoggedIn(); }));
        host().refresh(2);
    };
    signIn();
    tapText("Hall Light");
    service.follow(answerTo(FrameCommand::ZWAVE_SET_VALUE, R"("silent":true)"));
    tapText("OFF");
    ASSERT_TRUE(turnUntil([] { return lampColor() == Color3B::WHITE; })); // as the lamp has reported
    breakConnection();
    EXPECT_FALSE(isShown(LOST)) << "the lamp is off";
    ASSERT_TRUE(turnUntil([] { return LinuxNetMgr::getInstance()->isLoggedIn(); }));

    ASSERT_EQ(service.follow(R"({"do":"offline","address":13,"is":true})"), 0);
    tapText("OFF");
    ASSERT_TRUE(waitForValues(2));
    report(2, 37, 0, "true"); // from before the command
    breakConnection();
    EXPECT_TRUE(isShown(LOST));
    tapText("OK");
    ASSERT_TRUE(turnUntil([] { return LinuxNetMgr::getInstance()->isLoggedIn(); }));
    host().refresh(60);
    EXPECT_FALSE(isShown(LOST)) << "it has been said";
}

TEST_F(ZWaveDeviceViewTest, HearsTheRefusalOfAHubThatCountsForItself) {
    signIn();
    service.follow(R"({"do":"z-wave hub","address":13,"manner":"counting"})");
    service.follow(answerTo(FrameCommand::ZWAVE_SET_VALUE, R"("refuse":{},"times":1)"));
    constexpr char REFUSAL[] = "Your Camera/Z-Wave controller may be offline!";
    tapText("Hall Light");
    tapText("OFF");
    ASSERT_TRUE(waitForText(REFUSAL));
    tapText("OK");
    host().refresh(60);

    // Sooner or later its count comes to a number that a request has had.
    const std::string earlier = jsonText(service.frames(FrameCommand::ZWAVE_SET_VALUE).back(), "sequence");
    service.follow(answerTo(FrameCommand::ZWAVE_SET_VALUE, R"("silent":true)"));
    tapText("OFF");
    ASSERT_TRUE(waitForValues(2));
    ASSERT_FALSE(isShown(REFUSAL));
    service.follow(pushOf(FrameCommand::ZWAVE_SET_VALUE, R"("type":1,"body":{"status":0},"sequence":)" + earlier));
    EXPECT_TRUE(waitForText(REFUSAL));
}

TEST_F(ZWaveDeviceViewTest, ContactFollowsEveryKindOfSensor) {
    struct Report {
        int classId;
        int index;
        const char* value;
        const char* shown;
    };
    const struct {
        const char* classes;
        const char* before;
        std::vector<Report> reports;
    } cases[] = {
        {R"({"32":{"0":{"type":"byte","value":255}}})", "Open", {{32, 0, "0", "Close"}, {32, 0, "7", "Close"}}},
        {R"({"48":{"0":{"type":"bool","value":false}},"32":{"0":{"type":"byte","value":255}}})",
         "Close",
         {{48, 0, "true", "Open"}}},
        // A notification counts after a type and a level of 0 only, and each change wants them anew.
        {R"({"113":{"9":{"type":"byte","value":22}}})",
         "Open",
         {{113, 9, "23", "Open"},
          {113, 0, "0", "Open"},
          {113, 1, "0", "Open"},
          {113, 9, "23", "Close"},
          {113, 9, "22", "Close"},
          {113, 0, "6", "Close"},
          {113, 1, "255", "Open"}}},
        {"{}", "Close", {}},
    };
    openHome();
    for (const auto& [classes, before, reports] : cases) {
        SCOPED_TRACE(classes);
        setDevice(R"({"icon":7,"models":[7,1234]})", classes);
        openZWaveDevice(5);
        host().refresh(2);
        EXPECT_TRUE(isShown(before));
        for (const Report& each : reports) {
            report(2, each.classId, each.index, each.value);
            EXPECT_TRUE(isShown(each.shown)) << each.index << ": " << each.value;
        }
    }
}

TEST_F(ZWaveDeviceViewTest, HomePageShowsWhereSomethingMoves) {
    const auto moves = [] { return findPicture("main_icon/main_icon_motion.png") != nullptr; };
    openHome();
    setDevice(R"({"icon":8})", R"({"48":{"0":{"type":"bool","value":true}}})");
    host().refresh(2);
    EXPECT_TRUE(moves());
    report(2, 48, 0, "0");
    EXPECT_FALSE(moves());

    setDevice(R"({"icon":8})", R"({"113":{"0":{"type":"byte","value":0},"1":{"type":"byte","value":0}}})");
    host().refresh(2);
    report(2, 113, 10, "8");
    EXPECT_FALSE(moves());
    report(2, 113, 0, "0");
    report(2, 113, 1, "0");
    report(2, 113, 10, "254");
    report(2, 113, 9, "22"); // a door
    EXPECT_FALSE(moves());
    report(2, 113, 10, "8");
    EXPECT_TRUE(moves());
}

TEST_F(ZWaveDeviceViewTest, HomePageGetsWhatSomebodyElseHasNamed) {
    signIn();
    ASSERT_TRUE(waitForText("Hall Light"));
    service.follow(answerTo(FrameCommand::ZWAVE_DEVICE_LIST,
                            R"("change":{"list":[{"id":5,"name":"Hatch","custom_config":)"
                            R"("{\"icon\":3,\"models\":[3]}","parameters":"{}"}]})"));
    LinuxNetMgr::getInstance()->setSocketTimeout(3600); // the server's clock goes on slower
    Director::getInstance()->getScheduler()->update(61);
    EXPECT_TRUE(waitForText("Hatch"));
}

TEST_F(ZWaveDeviceViewTest, HomePageAsksASensorOnceForEachVisit) {
    signIn();
    ASSERT_TRUE(service.waitForFrame(FrameCommand::ZWAVE_GET_VALUE, 1, [this] { host().refresh(); }));
    push("camera add", R"({"id":1,"name":"Porch"})"); // makes the tiles anew
    ASSERT_TRUE(waitForText("Porch"));
    tapText("Garage");
    tapText("Open");
    ASSERT_TRUE(waitForValues(1));
    EXPECT_EQ(service.frames(FrameCommand::ZWAVE_GET_VALUE).size(), 1u);
}

} // namespace
