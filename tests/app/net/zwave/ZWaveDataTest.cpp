#include "app/net/zwave/ZWaveData.h"

#include "tests/support/AccountTest.h"
#include "tests/support/OddJson.h"

namespace {

constexpr char DEVICES[] = R"({"status":1,"list":[
    {"id":5,"addr_id":13,"home_id":3607101442,"node_id":2,"name":"Hatch",
     "custom_config":"{\"icon\":7,\"models\":[7,100],\"sensor_type\":1}",
     "parameters":"{\"classes\":{\"1\":{\"48\":{\"0\":{\"type\":\"bool\",\"value\":true}},\"50\":{\"0\":{\"value\":3}}}}}"},
    {"id":6,"addr_id":20,"home_id":3607101442,"node_id":2,"name":"Barn"}]})";
constexpr char REPORT[] = R"({"type":2,"addrId":13,
    "data":{"homeId":3607101442,"nodeId":2,"instance":2,"classId":37,"index":0,"value":41}})";

class ZWaveDataTest : public AccountTest {
protected:
    static void receive(FrameCommand command, FrameType type, const std::string& body) {
        EventCustonServerFrame frame(FRAME_AES, 1, -1, 7, command, type, body);
        data().onServerFrameEvent(&frame);
    }
    static ZWaveData& data() { return *ZWaveData::getInstance(); }
    static int valueAt(unsigned device, const ZWaveAddress& address) {
        return jsonInt(ZWaveData::getClassValue(data().getDevice(device).parameters, address));
    }

    void SetUp() override { receive(FrameCommand::ZWAVE_DEVICE_LIST, FRAME_REPLY, DEVICES); }
};

TEST_F(ZWaveDataTest, KeepsWhatEachDeviceReports) {
    EXPECT_EQ(data().getDevice(5).models, (std::vector<unsigned>{7, 100}));
    EXPECT_EQ(valueAt(5, {1, 48, 0}), 1);
    EXPECT_EQ(valueAt(5, {1, 50, 0}), 0) << "a value without a type";

    receive(FrameCommand::ZWAVE_NOTICE, FRAME_REQUEST, REPORT);
    EXPECT_EQ(valueAt(5, {2, 37, 0}), 41);
    EXPECT_EQ(valueAt(6, {2, 37, 0}), 0) << "a node of the same number, of another hub";
    EXPECT_TRUE(data().getReport());
    receive(FrameCommand::ZWAVE_DEVICE_LIST, FRAME_REPLY, DEVICES);
    EXPECT_EQ(valueAt(5, {2, 37, 0}), 41) << "the list knows less";
    receive(FrameCommand::USER_RELOGIN, FRAME_REPLY, R"({"status":1})");
    receive(FrameCommand::ZWAVE_DEVICE_LIST, FRAME_REPLY, DEVICES);
    EXPECT_EQ(valueAt(5, {2, 37, 0}), 0) << "a report may have been missed";

    receive(FrameCommand::ZWAVE_NOTICE, FRAME_REQUEST, REPORT);
    receive(FrameCommand::HEART_BEAT, FRAME_REQUEST, "{}");
    EXPECT_FALSE(data().getReport()) << "only while its frame is delivered";

    receive(FrameCommand::ZWAVE_NOTICE, FRAME_REQUEST, R"({"type":5,"deviceId":5,"name":"Hatch"})");
    EXPECT_EQ(data().getDevice(5).id, 0u);
    EXPECT_TRUE(account().getDeviceListChanged());
    account().clearSession();
    EXPECT_TRUE(data().getDevices().empty());
}

TEST_F(ZWaveDataTest, ANewDeviceShowsNothingOfTheOneWhoseNodeItGot) {
    constexpr char NEXT[] = R"({"status":1,"list":[
        {"id":9,"addr_id":13,"home_id":3607101442,"node_id":2,"name":"Gate"}]})";
    const std::tuple<const char*, FrameCommand, FrameType, const char*> ways[] = {
        {"a notice", FrameCommand::ZWAVE_NOTICE, FRAME_REQUEST, R"({"type":5,"deviceId":5,"name":"Hatch"})"},
        {"a list without it", FrameCommand::ZWAVE_DEVICE_LIST, FRAME_REPLY, R"({"status":1,"list":[]})"},
        {"the new one's list", FrameCommand::ZWAVE_DEVICE_LIST, FRAME_REPLY, NEXT}};
    for (const auto& [way, command, type, body] : ways) {
        SCOPED_TRACE(way);
        receive(FrameCommand::ZWAVE_DEVICE_LIST, FRAME_REPLY, DEVICES);
        receive(FrameCommand::ZWAVE_NOTICE, FRAME_REQUEST, REPORT);
        ASSERT_EQ(valueAt(5, {2, 37, 0}), 41);
        receive(command, type, body);
        receive(FrameCommand::ZWAVE_DEVICE_LIST, FRAME_REPLY, NEXT);
        EXPECT_EQ(valueAt(9, {2, 37, 0}), 0);
    }

    receive(FrameCommand::ZWAVE_NOTICE, FRAME_REQUEST, R"({"type":5,"deviceId":9,"name":"Gate"})");
    receive(FrameCommand::ZWAVE_NOTICE, FRAME_REQUEST, REPORT);
    receive(FrameCommand::ZWAVE_DEVICE_LIST, FRAME_REPLY, NEXT);
    EXPECT_EQ(valueAt(9, {2, 37, 0}), 41) << "it may report before the list has it";
}

TEST_F(ZWaveDataTest, OddFramesHarmNothing) {
    for (const auto& [command, type, text] : std::initializer_list<std::tuple<FrameCommand, FrameType, const char*>>{
             {FrameCommand::ZWAVE_DEVICE_LIST, FRAME_REPLY, DEVICES},
             {FrameCommand::ZWAVE_CONTROLLER_LIST, FRAME_REPLY, R"({"status":1,"list":[{"id":1,"hub_name":"Attic"}]})"},
             {FrameCommand::ZWAVE_NOTICE, FRAME_REQUEST, REPORT}}) {
        visitOddVariants(stringToJson(text), [&, command = command, type = type](const MYJson::Value& odd) {
            receive(command, type, jsonToString(odd));
            receive(FrameCommand::ZWAVE_NOTICE, FRAME_REQUEST, REPORT);
        });
    }
}

} // namespace
