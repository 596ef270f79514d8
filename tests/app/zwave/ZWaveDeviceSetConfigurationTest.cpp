#include "app/zwave/ZWaveConfigValue.h"
#include "engine/core/Scheduler.h"
#include "engine/platform/FileUtils.h"
#include "tests/support/ZWaveTest.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

using namespace engine;
using testing::ElementsAre;

namespace {

class ZWaveDeviceSetConfigurationTest : public ZWaveTest {
protected:
    void openDimmer() {
        signIn();
        tapText("Dining Table");
        openZWaveDeviceSettings(DIMMER);
        host().refresh(2);
        tapText("Configuration");
        host().refresh(2);
    }

    /// How often the hub was sent that value.
    std::size_t count(const std::string& value) const {
        const std::vector<std::string> values = sentValues();
        return static_cast<std::size_t>(std::count(values.begin(), values.end(), value));
    }

    void edit(const std::string& value, const std::string& text) {
        tapText(value);
        ASSERT_TRUE(turnUntil([this] { return surface().getEditedField() != nullptr; }));
        HeadlessTextField* field = surface().getEditedField();
        field->select(0, static_cast<int>(field->getText().size()));
        field->type(text);
        field->pressReturn();
        host().refresh(30);
    }
};

TEST_F(ZWaveDeviceSetConfigurationTest, EachKindOfRowIsChangedAndReportedBack) {
    openDimmer();
    EXPECT_FALSE(isShown("Firmware")) << "read-only";
    tapText("Gentle");
    tapText("Quick");
    ASSERT_TRUE(waitForValues(1));
    ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
    tapText("Off");
    tapText("On");
    ASSERT_TRUE(waitForValues(2));
    ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
    edit("10", "25");
    ASSERT_TRUE(waitForValues(3));
    ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
    edit("25", "");
    edit("22:30-06:00", "23:00-05:00");
    EXPECT_EQ(sentValues().size(), 3u) << "an empty value, and one that wants to be submitted";
    report(3, 112, 3, "25");
    host().refresh(2);
    tapText("Submit"); // what was typed has waited
    ASSERT_TRUE(waitForValues(4));
    EXPECT_THAT(sentValues(), ElementsAre(R"("Quick")", R"("1")", R"("25")", R"("23:00-05:00")"));

    for (const auto& [index, value, shown] : std::initializer_list<std::tuple<int, const char*, const char*>>{
             {1, R"("At once")", "At once"}, {1, R"("Sudden")", "select"}, {2, "false", "Off"}, {3, "31", "31"}}) {
        report(3, 112, index, value);
        host().refresh(2);
        EXPECT_TRUE(isShown(shown)) << value;
    }
    EXPECT_EQ(sentValues().size(), 4u) << "a report isn't a change of the user's";
}

TEST_F(ZWaveDeviceSetConfigurationTest, RefusedChangeIsTakenBack) {
    openDimmer();
    press(bringToView("Button"));
    lift();
    ASSERT_TRUE(waitForValues(2));
    const auto earlier = service.frames(FrameCommand::ZWAVE_SET_VALUE);
    service.follow(R"({"do":"offline","address":13,"is":true})");
    tapText("Gentle");
    tapText("Quick");
    for (const MYJson::Value& request : earlier) // late answers
        receive(FrameCommand::ZWAVE_SET_VALUE, FRAME_REPLY, R"({"status":1})", jsonInt(request, "sequence"));
    ASSERT_TRUE(turnUntil([this] { return isShown("Your Camera/Z-Wave controller may be offline!"); }));
    host().refresh(2);
    EXPECT_TRUE(isShown("Gentle"));
    EXPECT_FALSE(isShown("Quick"));
}

TEST_F(ZWaveDeviceSetConfigurationTest, LostChangeIsTakenBack) {
    openDimmer();
    const auto changeInVain = [this] {
        tapText("Gentle");
        tapText("Quick");
        ASSERT_TRUE(waitForText("Cannot connect to server. Please try again Later!"));
        tapText("OK");
        host().refresh(2);
        EXPECT_TRUE(isShown("Gentle"));
        EXPECT_FALSE(isShown("Quick"));
    };
    service.follow(R"({"do":"behave","server":"application","manner":"hanging"})");
    LinuxNetMgr::getInstance()->setSocketTimeout(1);
    changeInVain();
    ASSERT_FALSE(isConnected());
    changeInVain();
}

TEST_F(ZWaveDeviceSetConfigurationTest, TakesTheRepliesOfAHubThatCountsForItself) {
    openDimmer();
    service.follow(R"({"do":"z-wave hub","address":13,"manner":"counting"})");
    LinuxNetMgr::getInstance()->setSocketTimeout(3600); // the server's clock goes on slower than the test's
    press(bringToView("Button"));
    lift();
    ASSERT_TRUE(waitForValues(2));
    // The hub answers in order: when it has told of this, it has answered the button.
    service.follow(R"({"do":"push","command":144,"body":{"type":2,"addrId":13,"data":{"homeId":3607101442,)"
                   R"("nodeId":3,"instance":1,"classId":112,"index":3,"value":31}}})");
    ASSERT_TRUE(waitForText("31"));
    for (int second = 0; second < 6; ++second)
        Director::getInstance()->getScheduler()->update(1);

    tapText("Gentle");
    tapText("Quick");
    ASSERT_TRUE(turnUntil([this] { return count(R"("Quick")") == 1; }));
    EXPECT_EQ(count("false"), 1u) << "the release was answered";
    EXPECT_TRUE(turnUntil([] { return !isBusy(); }));
}

class MomentaryButtonTest : public ZWaveDeviceSetConfigurationTest, public testing::WithParamInterface<const char*> {};

TEST_P(MomentaryButtonTest, NeverStaysOn) {
    openDimmer();
    service.follow(GetParam());
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"lifted", [this] { lift(); }},
        {"slid off",
         [this] {
             dragBy({-300, 0}, 3);
             lift();
         }},
        {"scrolled",
         [this] {
             dragBy({0, 60}, 5);
             lift();
         }},
        {"the hub reports meanwhile",
         [this] {
             report(3, 112, 4, "true");
             host().refresh(5);
             lift();
         }},
        {"the connection breaks meanwhile",
         [this] {
             service.follow(R"({"do":"drop","server":"application"})");
             turnUntil([] { return !isConnected(); });
             lift();
         }},
        {"the hub hears of it only the second time",
         [this] {
             service.follow(answerTo(FrameCommand::ZWAVE_SET_VALUE, R"("silent":true,"times":1)"));
             const std::size_t before = count("false");
             lift();
             ASSERT_TRUE(turnUntil([&] { return count("false") == before + 2; }));
         }},
        {"the page is left meanwhile", [this] { goHome(); }},
    };
    std::size_t presses = 0;
    for (const auto& [name, end] : ends) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(turnUntil([] { return LinuxNetMgr::getInstance()->isLoggedIn(); }));
        press(bringToView("Button"));
        ++presses;
        ASSERT_TRUE(turnUntil([&] { return count("true") == presses; }));
        end();
        EXPECT_TRUE(turnUntil([this] { return sentValues().back() == "false"; }));
        host().refresh(30);
        EXPECT_EQ(count("true"), presses);
    }
}

INSTANTIATE_TEST_SUITE_P(, MomentaryButtonTest,
                         testing::Values(R"({"do":"unkind","is":false})", R"({"do":"unkind","is":true})"),
                         [](const auto& info) { return info.index == 0 ? "Usual" : "ServiceThatCountsForItself"; });

TEST_F(ZWaveDeviceSetConfigurationTest, ReadsDescriptions) {
    const std::string folder = WritablePath + "zwave_device/config/";
    std::filesystem::create_directories(folder);
    std::ofstream(folder + "manufacturer_specific.xml") << R"(<m>
        <maker id="0x0086"><p type="0002" id="0x0001" name="" config="a.xml"/><p type="2" id="1" name=""/>
            <p type="2" id="1" name="" config="missing.xml"/><p type="2" id="1" name="" config="b.xml"/></maker>
        <maker/></m>)";
    std::ofstream(folder + "a.xml") << R"(<p><class id="0x70"><value label="no"><help/></value></class>
        <class id="112"><value label="help only" index="3"><help>One
            line</help></value><value label="nothing"/></class></p>)";
    std::ofstream(folder + "b.xml") << R"(<p><class id="112"><value label="items only" read_only="true">
        <item label="first"/><item label="second" value="2"/></value></class></p>)";
    FileUtils::getInstance()->setSearchPaths({WritablePath});

    const auto values = readZWaveConfigValues(0x86, 2, 1);
    ASSERT_TRUE(values);
    ASSERT_EQ(values->size(), 2u);
    EXPECT_EQ(values->front().help, "One line");
    EXPECT_EQ(values->back().label, "items only");
    EXPECT_THAT(values->back().items, ElementsAre(std::pair<std::string, std::string>("second", "2")));
    EXPECT_TRUE(readZWaveConfigValues(0x86, 2, 7)->empty());

    std::ofstream(folder + "manufacturer_specific.xml") << "<m><maker";
    EXPECT_FALSE(readZWaveConfigValues(0x86, 2, 1));
}

} // namespace
