#include "tests/support/AccountTest.h"
#include "tests/support/OddJson.h"

#include "app/net/ClientKeys.h"
#include "app/net/EventCustonServerFrame.h"
#include "app/net/SecurityData.h"
#include "app/net/ServerChangeMgr.h"

namespace {

/// What the program takes in as a whole, each with the command that carries it.
const std::pair<FrameCommand, std::string> REPLIES[] = {
    {FrameCommand::NET_ERROR, R"({"code": 2})"},
    {FrameCommand::GET_ADDR_ID,
     R"({"status": 1, "addrId": 4660, "publicKey": "PEM", "web_protocol": "http", "web_domain": "127.0.0.1",
            "versionInfo": {"ios": {"ios_current_version_number": 1}, "android": {"android_current_version_number": 1},
                            "app_upgrade_url": ""}})"},
    {FrameCommand::SERVER_INFO,
     R"({"status": 1, "info": {"public_key": "PEM"}, "regionName": [{"region": "us", "name": "USA"}],
            "socketTimeout": 15000, "heartBeatTimeout": 5000, "versionInfo": {"ios": {}}})"},
    {FrameCommand::FIND_SERVER, R"({"status": 1, "serverInfo": {"server_ip": "127.0.0.1", "server_port": 18005}})"},
    {FrameCommand::FIRMWARE_VERSIONS,
     R"({"status": 1, "type": "", "versions": [{"type": "X1", "version_number": "1.2.4"}]})"},
    {FrameCommand::CAMERA_LIST, R"({"status": 1, "list": [{"id": 57, "name": "Door", "addr_id": 9,
             "parameters": "{\"serial_number\":\"ABC\",\"e2ee_storage\":true,\"recording_type\":1}"}]})"},
    {FrameCommand::SECURITY_STATUS_BROADCAST, R"({"arm_level": 1, "arm_status": 9})"},
    {FrameCommand::SECURITY_GET_STATUS, R"({"status": 1, "arm_level": 0, "arm_status": 0})"},
    {FrameCommand::EVENT_BROADCAST,
     R"({"type": "camera add", "info": {"id": 58, "name": "Shed", "parameters": "{}"}})"},
    {FrameCommand::EVENT_BROADCAST, R"({"type": "hub edit", "info": {"id": 13, "name": "Hallway"}})"},
    {FrameCommand::EVENT_BROADCAST,
     R"({"type": "schedule add", "info": {"id": 6, "camera_id": 57, "schedule_mask": 127}})"},
    {FrameCommand::EVENT_BROADCAST,
     R"({"type": "billing edit", "info": {"id": 2, "camera_id": 58, "plan": "home", "group_id": "B"}})"},
    {FrameCommand::EVENT_BROADCAST, R"({"type": "Add E2EE_Plan", "info": {"DID": "b", "const_start": 5}})"},
    {FrameCommand::SCHEDULE_LIST,
     R"({"status": 1, "data": [{"id": 5, "camera_id": 57, "from": "0000", "to": "2359", "schedule_mask": 127}]})"},
    {FrameCommand::SUBSCRIPTION_LIST,
     R"({"status": 1, "billingCycle": "month", "list": [{"id": 1, "camera_id": 57, "plan": "home"}]})"},
    {FrameCommand::CLOUD_PLAN_LIST,
     R"({"status": 1, "list": [{"plan_id": "home", "plan_period": 720, "price": 9.99, "amount": 9.99}]})"},
    {FrameCommand::DRIVE_ACCESS, R"({"status": 1, "accessToken": "a", "refreshToken": "r", "folderId": "f"})"},
    {FrameCommand::IAM_GET_KEY,
     R"({"status": 1, "SecretAccessKey": "s", "AccessKeyId": "a", "UserName": "u", "region": "r", "bucket": "b"})"},
    {FrameCommand::CONST_PLAN_LIST,
     R"({"status": 1, "info": [{"accountId": 42, "DID": "a", "const_start": 1, "motion_start": 2, "end": 3}]})"},
    {FrameCommand::USER_RELOGIN,
     R"({"status": 1, "socketId": "s1", "mode": 1, "token": "0001", "userId": 12, "ftp_port": 21,
             "accountInfo": {"id": 42, "server_key": "0aff", "recording_type": "b2"},
             "userInfo": {"id": 12, "password": 1},
             "planList": [{"plan_id": "home", "plan_period": 720}],
             "panel": {"status": "{\"arm_level\":0,\"arm_status\":0}"},
             "modeInfo": {"cameraInfo": {"id": 1, "parameters": "{\"is_live\":1}"},
                          "hubInfo": {"id": 2, "parameters": "{\"siren\":1}"},
                          "cameraList": [{"id": 57}], "hubList": [{"id": 13}]}})"},
};

class OddRepliesTest : public AccountTest {
protected:
    void SetUp() override {
        // Nobody answers there: what matters is what comes in.
        setCurrentServer({"127.0.0.1", 1});
        GatewayHost = GatewayAddress = "127.0.0.1";
        makeClientKeys();
        ServerChangeMgr::getInstance();
        account().setMode(1);
    }

    static void receive(FrameCommand command, const std::string& body) {
        EventCustonServerFrame frame(FRAME_AES, 1, -1, 7, command, FRAME_REPLY, body);
        ovq::EventCustonListenerManager::getInstance()->dispatchFrame(frame);
    }

    /// Asks for all that is worked out from what was received.
    static void readStore() {
        account().findCameraBySerial("ABC");
        account().hasCameraAtAddress("10.0.0.1");
        account().isCloudRecordingEnabled(57);
        account().isFirmwareUpdateAvailable("1.2.3", "X1");
        account().isInSchedule(57);
        account().nextFreeGroupLetter();
        account().getCameraData()->getAlarmMode();
        account().getCameraData()->setUseBackCamera(true);
        account().update(1.1F);
    }
};

TEST_F(OddRepliesTest, HarmNothing) {
    for (const auto& [command, text] : REPLIES) {
        const MYJson::Value reply = stringToJson(text);
        ASSERT_TRUE(reply.isObject()) << text;
        SCOPED_TRACE(frameCmdName(command));
        visitOddVariants(reply, [command = command](const MYJson::Value& odd) {
            receive(command, jsonToString(odd));
            readStore();
        });
    }
    for (const char* text : {"", "{", "\xff\xfe", "nonsense"})
        for (const auto& reply : REPLIES)
            receive(reply.first, text);

    // Sound replies find a sound store.
    account().setMode(1);
    for (const auto& [command, text] : REPLIES)
        receive(command, text);
    EXPECT_EQ(account().getUserId(), 12);
    EXPECT_EQ(account().getCameraById(57).id, 57);
    EXPECT_EQ(account().getScheduleById(5).cameraId, 57);
    EXPECT_EQ(account().getSubscriptionByCameraId(57).storageLabel, "30d/");
    EXPECT_EQ(account().getConstPlanByDid("a").end, 3u);
    EXPECT_EQ(account().isFirmwareUpdateAvailable("1.2.3", "X1"), 3);
}

} // namespace
