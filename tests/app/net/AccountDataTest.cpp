#include "tests/support/AccountTest.h"

#include "app/foundation/Md5Hasher.h"
#include "app/foundation/NativeProxy.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/ClientKeys.h"
#include "app/net/SecurityData.h"
#include "app/net/account/StoredPassword.h"
#include "engine/platform/headless/ManualClock.h"

#include <gmock/gmock.h>

#include <cstdlib>

using engine::UserDefault;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using namespace std::chrono_literals;

const std::string SIGN_IN_REPLY = R"({
    "status": 1, "socketId": "s1", "mode": 1, "token": "000102030405060708090a0b0c0d0e0f", "userId": 12,
    "ftp_server": "ftp.example", "ftp_port": 2121,
    "accountInfo": {"id": 42, "name": "Lindqvist", "server_key": "0aff", "ftp_password": "gull", "region": "eu",
                    "recording_type": "b2"},
    "userInfo": {"id": 12, "role": "admin", "auth_key": "k", "password": 2},
    "planList": [{"plan_id": "home_const_30", "plan_name": "Month", "plan_period": 720, "billing_circle": "year",
                  "price": 9.99, "amount": 99.9, "currency": "USD"}],
    "panel": {"status": "{\"arm_level\":2,\"arm_status\":0}"},
    "modeInfo": {"cameraList": [{"id": 57, "name": "Door", "addr_id": 9, "parameters": "{\"serial_number\":\"ABC\"}"}],
                 "hubList": [{"id": 13, "name": "Hallway"}]}
})";

MYJson::Value json(const std::string& text) {
    return stringToJson(text);
}

class AccountDataTest : public AccountTest {};

TEST_F(AccountDataTest, SignInFillsTheStore) {
    struct HelpCenter : NativeProxy {
        void initHelpCenter(const std::string& id) override { userIdentifier = id; }
        std::string userIdentifier;
    } proxy;
    NativeProxy::setInstance(&proxy);
    account().parseLoginReply(SIGN_IN_REPLY);
    NativeProxy::setInstance(nullptr);

    EXPECT_EQ(account().getSocketId(), "s1");
    EXPECT_EQ(account().getUserId(), 12);
    EXPECT_EQ(account().getToken(), "000102030405060708090a0b0c0d0e0f");
    EXPECT_EQ(account().getServerKey(), "\x0a\xff");
    EXPECT_EQ(account().getRecordingStorage(), 3);
    EXPECT_TRUE(account().getUserInfo().hasPassword);
    EXPECT_EQ(account().getSecurityData()->getStatusWord(), "armed_stay");
    EXPECT_EQ(account().getCameraById(57).name, "Door");
    EXPECT_EQ(account().getHubById(13).name, "Hallway");
    EXPECT_EQ(account().getCloudPlans().size(), 1u);
    EXPECT_EQ(FtpServerHost, "ftp.example");
    EXPECT_EQ(proxy.userIdentifier, "42_" + md5Hex("42" + HelpCenterSalt));

    UserDefault* settings = UserDefault::getInstance();
    EXPECT_EQ(settings->getInt("Mode"), 1);
    EXPECT_EQ(settings->getInt("UserId"), 12);
    EXPECT_EQ(settings->getString("Token"), account().getToken());
}

TEST_F(AccountDataTest, LaterSignInsReplaceOnlyWhatTheyCarry) {
    account().parseLoginReply(SIGN_IN_REPLY);
    account().parseLoginReply(R"({"userId": 12, "accountInfo": {"id": 42, "recording_type": "tape"}})");
    EXPECT_EQ(account().getRegion(), "");
    EXPECT_EQ(account().getRecordingStorage(), 3);
    EXPECT_EQ(account().getCameraById(57).name, "Door");
    EXPECT_EQ(account().getCloudPlans().size(), 1u);

    account().parseLoginReply("[]");
    EXPECT_EQ(account().getUserId(), 12);
}

TEST_F(AccountDataTest, AsksForTheListsOfTheMode) {
    connect();
    account().parseLoginReply("{}");
    EXPECT_THAT(sentCommands(), ElementsAre(FrameCommand::CLOUD_PLAN_LIST, FrameCommand::SCHEDULE_LIST,
                                            FrameCommand::FIRMWARE_VERSIONS));
    account().setMode(1);
    EXPECT_THAT(sentCommands(), ElementsAre(FrameCommand::CONST_PLAN_LIST, FrameCommand::ZWAVE_CONTROLLER_LIST,
                                            FrameCommand::ZWAVE_DEVICE_LIST));
    for (const int mode : {3, 2}) {
        account().setMode(mode);
        EXPECT_THAT(sentCommands(), ElementsAre(FrameCommand::SUBSCRIPTION_LIST, FrameCommand::CAMERA_LIST));
    }
    account().parseLoginReply(SIGN_IN_REPLY);
    EXPECT_THAT(sentCommands(), ElementsAre(FrameCommand::SCHEDULE_LIST, FrameCommand::FIRMWARE_VERSIONS,
                                            FrameCommand::SUBSCRIPTION_LIST, FrameCommand::CAMERA_LIST));
}

TEST_F(AccountDataTest, SignOutForgetsTheSessionButNotTheUserName) {
    makeClientKeys();
    account().parseLoginReply(SIGN_IN_REPLY);
    account().saveCredentials("nora", "lighthouse7");
    account().parseSchedules(R"({"status": 1, "data": [{"id": 5, "camera_id": 57}]})");
    account().addConstPlan(json(R"({"DID": "a"})"));
    account().setCloudBucket("clips");
    account().setOwnCameraInfo(R"({"cameraInfo": {"id": 57}})");
    account().setOwnHubInfo(R"({"hubInfo": {"id": 13}})");
    account().setMode(1);
    account().clearSession();

    EXPECT_EQ(account().getMode(), 0);
    EXPECT_EQ(account().getUserId(), -1);
    EXPECT_EQ(account().getAESKey() + account().getToken() + account().getStreamKey() + account().getFtpPassword(), "");
    EXPECT_THAT(account().getCameraList(), IsEmpty());
    EXPECT_THAT(account().getHubList(), IsEmpty());
    EXPECT_FALSE(account().hasSchedule(57));
    EXPECT_EQ(account().getSecurityData()->getStatusWord(), "");
    EXPECT_EQ(account().getAccountId(), 0);
    EXPECT_FALSE(account().getUserInfo().isAdmin());
    EXPECT_EQ(account().getServerKey() + account().getRegion() + account().getCloudBucket(), "");
    EXPECT_THAT(account().getConstPlans(), IsEmpty());
    EXPECT_EQ(account().getOwnCamera().id, 0);
    EXPECT_EQ(account().getHubData()->getRecord().id, 0);
    EXPECT_EQ(FtpServerHost + AccountIdText, "");

    UserDefault* settings = UserDefault::getInstance();
    EXPECT_EQ(settings->getInt("Mode", -1), 0);
    EXPECT_EQ(settings->getString("Token", "?"), "");
    EXPECT_EQ(settings->getString("Username"), "nora");
    EXPECT_EQ(settings->getString("Password", "?"), "");
}

TEST_F(AccountDataTest, StartsWithWhatTheLastRunLeft) {
    makeClientKeys();
    UserDefault* settings = UserDefault::getInstance();
    settings->setString("Username", "nora");
    settings->setString("Password", sealPassword("lighthouse7"));

    EXPECT_EQ(account().getUsername(), "nora");
    EXPECT_EQ(account().getPassword(), "lighthouse7");
    EXPECT_EQ(account().getAESKey(), FrameKey);
}

TEST_F(AccountDataTest, KeysOfUsersBelongToTheirAccount) {
    account().setAccountId(12);
    account().saveUserAuthKey(7, "secret");
    EXPECT_EQ(UserDefault::getInstance()->getString("12-7"), "secret");
    EXPECT_EQ(account().loadUserAuthKey(7), "secret");
    account().setAccountId(13);
    EXPECT_EQ(account().loadUserAuthKey(7), "");
}

// ---- Cameras and hubs

TEST_F(AccountDataTest, DevicesChangeOneByOne) {
    account().upsertCamera(json(R"({"id": 1, "name": "Shed"})"));
    account().upsertCamera(json(R"({"id": 2, "name": "Barn", "addr_id": 9})"));
    account().upsertCamera(json(R"({"id": 1, "name": "Attic"})"));
    account().removeCamera(3);
    ASSERT_EQ(account().getCameraList().size(), 2u);
    EXPECT_EQ(account().getCameraList()[0].name, "Attic");
    EXPECT_FALSE(account().isCameraAddrIdFree(9));
    account().removeCamera(1);
    EXPECT_EQ(account().getCameraById(1).id, 0);

    account().upsertHub(json(R"({"id": 0, "hubId": 12, "name": "Hallway"})"));
    account().upsertHub(json(R"({"id": 12, "name": "Cellar"})"));
    ASSERT_EQ(account().getHubList().size(), 1u);
    EXPECT_EQ(account().getHubById(12).name, "Cellar");
    EXPECT_EQ(account().getHubById(13).id, -1);

    account().parseCameras(json("{}"));
    EXPECT_EQ(account().getCameraList().size(), 1u);
    account().parseCameras(json("[]"));
    EXPECT_THAT(account().getCameraList(), IsEmpty());
}

TEST_F(AccountDataTest, FindsCamerasByTheirParameters) {
    account().parseCameraList(R"({"list": [
        {"id": 1, "parameters": "broken"},
        {"id": 2, "parameters": "{\"serial_number\":\"abc\"}"},
        {"id": 3, "parameters": "{\"serial_number\":\"ABC\",\"cameraIP\":\"10.0.0.3\",\"recording_type\":1}"}]})");
    EXPECT_EQ(account().findCameraBySerial("ABC").id, 3);
    EXPECT_EQ(account().findCameraBySerial("").id, 0);
    EXPECT_TRUE(account().hasCameraAtAddress("10.0.0.3"));
    EXPECT_FALSE(account().hasCameraAtAddress(""));

    EXPECT_TRUE(account().isCloudRecordingEnabled(3));
    EXPECT_FALSE(account().isCloudRecordingEnabled(2));
    // A subscription decides alone.
    account().upsertSubscription(json(R"({"id": 5, "camera_id": 3, "plan": "motion_7"})"));
    EXPECT_FALSE(account().isCloudRecordingEnabled(3));
}

TEST_F(AccountDataTest, ComparesFirmware) {
    EXPECT_EQ(account().isFirmwareUpdateAvailable("1.2.3", "X1"), 0);
    FirmwareVersionTable = json(R"({"X1": "1.2.4", "X2": "2.0.0", "X3": "1.3", "X4": "1.3.3", "X5": "1.2.3beta",)"
                                R"( "X6": "1.1.9", "X7": "0.9.4", "X8": "1.2.2"})");
    const struct {
        const char* version;
        const char* type;
        int result;
    } cases[] = {{"1.2.3", "X1", 3}, {"1.2.3", "X2", 1}, {"1.2.3", "X3", 0}, {"1.2.3", "X4", 2}, {"1.2.3", "X5", 0},
                 {"1.2.3", "X6", 0}, {"1.2.3", "X7", 0}, {"1.2.3", "X8", 0}, {"", "X1", 0},      {"1.2.3", "Z9", 0}};
    for (const auto& each : cases)
        EXPECT_EQ(account().isFirmwareUpdateAvailable(each.version, each.type), each.result) << each.type;
}

// ---- Cloud storage

TEST_F(AccountDataTest, SubscriptionsShowTheirPlans) {
    account().parseCloudPlans(R"({"status": 1, "list": [
        {"plan_id": "x_const_30", "plan_name": "Month", "plan_period": 720, "price": 9.99, "amount": 99.9,
         "currency": "USD", "billing_circle": "year"},
        {"plan_id": "short", "plan_period": 12}, {"plan_id": "day", "plan_period": 47}]})");
    account().parseCloudPlans(R"({"status": 1, "list": []})");
    account().parseSubscriptions(R"({"billingCycle": "month", "list": [
        {"id": 1, "camera_id": 57, "plan": "x_const_30", "group_id": "A", "product_id": "p", "subscription_id": "s"},
        {"id": 2, "plan": "short", "group_id": "B", "subscription_id": "s"},
        {"id": 3, "plan": "day", "group_id": "D"},
        {"id": 4, "plan": "const_30", "product_id": "p", "subscription_id": "s"}]})");

    const Subscription month = account().getSubscriptionByCameraId(57);
    EXPECT_TRUE(month.continuous);
    EXPECT_EQ(month.productId, "p");
    EXPECT_EQ(month.planName, "Month");
    EXPECT_EQ(month.storageLabel, "30d/");
    EXPECT_EQ(month.priceLabel, "USD9.99/Camera/Month");
    EXPECT_EQ(month.amountLabel, "USD99.90");
    EXPECT_EQ(account().getSubscriptionById(2).storageLabel, "4h/");
    EXPECT_EQ(account().getSubscriptionById(3).storageLabel, "1d/");
    const Subscription unknown = account().getSubscriptionById(4);
    EXPECT_FALSE(unknown.continuous);
    EXPECT_EQ(unknown.productId, "s");
    EXPECT_EQ(unknown.storageLabel, "");

    // The plans may come later, and change.
    account().parseCloudPlans(R"({"status": 1, "list": [
        {"plan_id": "const_30", "plan_period": 720}, {"plan_id": "short", "plan_period": 24}, {"plan_id": "day"}]})");
    EXPECT_EQ(account().getSubscriptionById(4).storageLabel, "30d/");
    EXPECT_EQ(account().getSubscriptionById(2).storageLabel, "1d/");
    EXPECT_EQ(account().getSubscriptionByCameraId(57).storageLabel, "30d/") << "which is no longer offered";

    EXPECT_EQ(account().countGroupedSubscriptions(), 3);
    EXPECT_EQ(account().nextFreeGroupLetter(), "C");
    account().upsertSubscription(json(R"({"id": 4, "group_id": "C"})"));
    EXPECT_EQ(account().nextFreeGroupLetter(), "");
    EXPECT_EQ(account().getSubscriptions().size(), 4u);
}

TEST_F(AccountDataTest, AnAccountWithoutPlansIsNotAskedAllTheTime) {
    engine::ManualClock clock(engine::Clock::getInstance().now());
    connect();
    const std::string noPlans = R"({"status": 1, "list": []})";
    for (int i = 0; i < 3; ++i) {
        account().getCloudPlanByProductId("home");
        account().parseCloudPlans(noPlans);
    }
    EXPECT_THAT(sentCommands(), ElementsAre(FrameCommand::CLOUD_PLAN_LIST));
    clock.advance(6s);
    account().getCloudPlanByProductId("home");
    EXPECT_THAT(sentCommands(), ElementsAre(FrameCommand::CLOUD_PLAN_LIST));
}

TEST_F(AccountDataTest, EachDeviceKeepsItsFirstStoragePlan) {
    account().parseConstPlans(R"({"info": [{"DID": "a", "const_start": 1677974400}]})");
    account().addConstPlan(json(R"({"DID": "a", "const_start": 5})"));
    account().addConstPlan(json(R"({"DID": "b", "end": 7})"));
    EXPECT_EQ(account().getConstPlanByDid("a").constStart, 1'677'974'400u);
    EXPECT_EQ(account().getConstPlanByDid("b").end, 7u);
    account().parseConstPlans(R"({"info": {}})");
    EXPECT_EQ(account().getConstPlans().size(), 2u);
}

// ---- Schedules

TEST_F(AccountDataTest, SchedulesAreReplacedAndChanged) {
    account().parseSchedules(R"({"status": 1, "data": [{"id": 5, "camera_id": 57, "name": "Work"}]})");
    account().parseSchedules(R"({"status": 0, "data": []})");
    account().parseSchedules(R"({"status": 1})");
    EXPECT_EQ(account().getScheduleById(5).name, "Work");

    account().upsertSchedule(json(R"({"id": 5, "cameraId": 58, "schedule_mask": 1})"));
    account().upsertSchedule(json(R"({"id": 6, "camera_id": 59})"));
    EXPECT_TRUE(account().hasSchedule(58));
    EXPECT_FALSE(account().hasSchedule(57));
    EXPECT_FALSE(account().hasSchedule(59));
    account().removeSchedule(5);
    EXPECT_EQ(account().getScheduleById(5).id, -1);
}

TEST_F(AccountDataTest, CamerasRecordInsideTheirSchedules) {
    ::setenv("TZ", "UTC", 1);
    ::tzset();
    account().parseSchedules(R"({"status": 1, "data": [
        {"id": 1, "camera_id": 57, "from": "0800", "to": "1800", "schedule_mask": 31},
        {"id": 2, "camera_id": 57, "from": "2300", "to": "2359", "schedule_mask": 64},
        {"id": 3, "camera_id": 58, "from": "2200", "to": "0600", "schedule_mask": 127},
        {"id": 4, "camera_id": 59, "from": "", "to": "630", "schedule_mask": 127}]})");

    constexpr auto MONDAY = 1'683'504'000s; // 8 May 2023
    const struct {
        int camera;
        int day; // 0 Monday
        std::chrono::minutes time;
        bool inside;
    } cases[] = {
        {57, 2, 18h, true},        {57, 2, 18h + 1min, false}, {57, 2, 8h, true},   {57, 2, 7h + 59min, false},
        {57, 5, 12h, false},       {57, 6, 23h + 30min, true}, {58, 1, 23h, false}, // over midnight: never
        {59, 0, 6h + 30min, true}, {59, 0, 6h + 31min, false}, {60, 3, 3h, true},   // without a schedule: always
    };
    for (const auto& each : cases) {
        const engine::ManualClock clock(engine::Clock::TimePoint(MONDAY + each.day * 24h + each.time));
        EXPECT_EQ(account().isInSchedule(each.camera), each.inside)
            << each.camera << " on day " << each.day << " at " << each.time.count();
    }
}

} // namespace
