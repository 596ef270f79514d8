#include "app/net/ServerChangeMgr.h"

#include "engine/platform/Application.h"
#include "engine/platform/headless/HeadlessHost.h"
#include "tests/support/LoopbackServer.h"
#include "tests/support/ServiceProcess.h"
#include "tests/support/TestClient.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using namespace std::chrono_literals;

namespace {

class SilentApplication : public engine::Application {
public:
    bool applicationDidFinishLaunching() override { return true; }
    void applicationDidEnterBackground() override {}
    void applicationWillEnterForeground() override {}
};

class ServerChangeMgrTest : public testing::Test {
protected:
    std::string change(FrameCommand command, const std::string& members, const std::string& rest = "") {
        return answerTo(command, R"("change":)" + members + rest);
    }

    bool waitForFrame(FrameCommand command, std::size_t count = 1) {
        return m_service.waitForFrame(command, count, [this] { m_client.turn(); });
    }

    bool reachApplicationServer() {
        if (!m_client.turnUntil([this] { return m_client.countFrames(FrameCommand::GET_ADDR_ID) > 0; }))
            return false;
        m_manager->switchServer(m_service.address(), ServiceProcess::APPLICATION_PORT);
        return m_client.turnUntil([this] { return m_client.countFrames(FrameCommand::SERVER_INFO) > 0; });
    }

    TemporaryHome m_home;
    ServiceProcess m_service;
    TestClient m_client{m_home, m_service.address()};
    ServerChangeMgr* m_manager = ServerChangeMgr::getInstance();
};

TEST_F(ServerChangeMgrTest, RegistersUntilTheGatewayGivesAnAddress) {
    m_service.follow(change(FrameCommand::GET_ADDR_ID, R"({"status":0})", R"(,"times":1)"));
    ASSERT_TRUE(waitForFrame(FrameCommand::GET_ADDR_ID));
    LinuxNetMgr::getInstance()->setSocketTimeout(1000); // no time passes at the server
    m_client.pass(13s);
    m_client.turnFor(300ms);
    EXPECT_EQ(m_service.frames(FrameCommand::GET_ADDR_ID).size(), 1U);
    m_client.pass(3s);
    ASSERT_TRUE(waitForFrame(FrameCommand::GET_ADDR_ID, 2));
    ASSERT_TRUE(m_client.turnUntil([] { return getClientAddrId() != 0; }));
    EXPECT_TRUE(m_manager->isOnGateway());

    const Json::Value registration = m_service.frames(FrameCommand::GET_ADDR_ID).front();
    EXPECT_EQ(registration["source"], 0);
    EXPECT_EQ(registration["encryption"], FRAME_PLAIN);
    EXPECT_EQ(stringToJson(registration["body"]["extra"].asString())["version_0"], "1000000");
}

TEST(GatewayTest, HasAnAddressForWhenItsNameFails) {
    const TemporaryHome home;
    const ServiceProcess service;
    // Nobody listens there.
    TestClient client(home, service.address(), "127.63.0.1");
    EXPECT_TRUE(client.turnUntil([] { return getClientAddrId() != 0; }));
    EXPECT_TRUE(ServerChangeMgr::getInstance()->isOnGateway());
}

TEST(GatewayTest, IsSoughtByItsNameAgainWhenItsAddressHadFailedToo) {
    const TemporaryHome home;
    ServiceProcess service;
    service.follow(R"({"do":"behave","server":"gateway","manner":"refusing"})");
    TestClient client(home, "127.63.0.1", service.address());
    client.turnFor(300ms);
    ASSERT_EQ(LinuxNetMgr::getInstance()->GetConnectState(), ConnectState::BROKEN);
    service.follow(R"({"do":"behave","server":"gateway","manner":"usual"})");
    EXPECT_TRUE(client.signIn("nora@lindqvist.example", "lighthouse7"));
}

TEST(GatewayTest, IsSoughtByItsNameAgainWhenItsAddressFailsLater) {
    const TemporaryHome home;
    ServiceProcess service;
    std::string name = service.address();
    name.replace(0, name.find('.', 4), "127.62"); // where nobody listens yet
    TestClient client(home, service.address(), name);
    ASSERT_TRUE(client.turnUntil([] { return getClientAddrId() != 0; }));

    service.follow(R"({"do":"behave","server":"gateway","manner":"refusing"})");
    service.follow(R"({"do":"drop","server":"gateway"})");
    LoopbackServer movedGateway(name, DEFAULT_SERVER_PORT);
    EXPECT_TRUE(client.turnUntil([&] { return movedGateway.accept(0); }));
}

TEST_F(ServerChangeMgrTest, HoldsRequestsBackUntilTheSignIn) {
    ASSERT_TRUE(reachApplicationServer());
    m_client.request(FrameCommand::USER_SET_MODE, MYJson::objectValue, FRAME_PLAIN);
    m_client.request(FrameCommand::USER_FORGOT_PASSWORD, MYJson::objectValue, FRAME_PLAIN);
    m_client.setTimeOfDay(1000h);
    m_client.skip(59s);
    m_client.turnFor(300ms);
    EXPECT_TRUE(m_service.frames(FrameCommand::USER_FORGOT_PASSWORD).empty());
    m_client.skip(2s);
    EXPECT_TRUE(waitForFrame(FrameCommand::USER_FORGOT_PASSWORD));
    EXPECT_TRUE(m_service.frames(FrameCommand::USER_SET_MODE).empty());
}

TEST_F(ServerChangeMgrTest, AsksForTheServersKeyUntilItComes) {
    m_service.follow(change(FrameCommand::SERVER_INFO, R"({"info":null})", R"(,"times":1)"));
    m_service.follow(change(FrameCommand::SERVER_INFO, R"({"status":0})", R"(,"times":1)"));
    ASSERT_TRUE(reachApplicationServer());
    m_client.speed = 5;
    ASSERT_TRUE(waitForFrame(FrameCommand::SERVER_INFO, 3));
    EXPECT_TRUE(m_client.turnUntil([] { return !getServerPublicKey().empty(); }));
    EXPECT_TRUE(m_manager->isCurrentServer(m_service.address(), ServiceProcess::APPLICATION_PORT));
}

TEST_F(ServerChangeMgrTest, SelectingTheServerInUseChangesNothing) {
    ASSERT_TRUE(m_client.turnUntil([this] { return m_client.countFrames(FrameCommand::GET_ADDR_ID) > 0; }));
    m_client.request(FrameCommand::USER_FORGOT_PASSWORD, MYJson::objectValue, FRAME_PLAIN);
    const std::string key = getServerPublicKey();
    m_manager->resetToGateway();
    m_manager->switchServer(m_service.address(), DEFAULT_SERVER_PORT);
    EXPECT_EQ(getServerPublicKey(), key);
    EXPECT_TRUE(waitForFrame(FrameCommand::USER_FORGOT_PASSWORD));
}

TEST_F(ServerChangeMgrTest, ASwitchDuringAConnectStillArrives) {
    ASSERT_TRUE(m_client.turnUntil([this] { return m_client.countFrames(FrameCommand::GET_ADDR_ID) > 0; }));
    LoopbackServer busy;
    busy.refuseToAnswer();
    m_manager->switchServer("127.0.0.1", busy.port());
    ASSERT_TRUE(m_client.turnUntil([&] {
        return LinuxNetMgr::getInstance()->getLiveServer() == ServerAddress{"127.0.0.1", busy.port()};
    }));
    m_client.turnFor(200ms);
    ASSERT_EQ(LinuxNetMgr::getInstance()->GetConnectState(), ConnectState::CONNECTING);
    m_manager->switchServer(m_service.address(), ServiceProcess::APPLICATION_PORT);
    busy.answerAgain();
    EXPECT_TRUE(m_client.turnUntil(
        [this] { return m_manager->isCurrentServer(m_service.address(), ServiceProcess::APPLICATION_PORT); }));
}

TEST_F(ServerChangeMgrTest, TakesOnlyTimeoutsOfASecondAndMore) {
    m_service.follow(change(FrameCommand::SERVER_INFO, R"({"socketTimeout":999,"heartBeatTimeout":30999})"));
    ASSERT_TRUE(reachApplicationServer());
    EXPECT_EQ(LinuxNetMgr::getInstance()->getSocketTimeout(), 15);
    EXPECT_EQ(LinuxNetMgr::getInstance()->getHeartBeatTimeout(), 30);
}

TEST_F(ServerChangeMgrTest, OffersANewerVersionOnceAndGoesOn) {
    m_service.follow(change(FrameCommand::GET_ADDR_ID,
                            R"({"versionInfo":{"ios":{"ios_current_version_number":1000001},)"
                            R"("app_upgrade_url":"https://apps.example/b"}})"));
    m_service.follow(change(FrameCommand::SERVER_INFO,
                            R"({"versionInfo":{"ios":{"ios_current_version_number":1000001},)"
                            R"("app_upgrade_url":"https://apps.example/b"}})"));
    ASSERT_TRUE(m_client.signIn("nora@lindqvist.example", "lighthouse7"));
    m_service.follow(R"({"do":"drop","server":"application"})");
    ASSERT_TRUE(waitForFrame(FrameCommand::USER_RELOGIN));
    EXPECT_EQ(std::count(m_client.asked.begin(), m_client.asked.end(), "upgrade"), 1);

    engine::HeadlessHost host;
    SilentApplication application;
    m_client.answerUpgrade(true);
    EXPECT_THAT(host.getOpenedURLs(),
                ElementsAre("https://apps.example/b?device_type=ios&version_0=1000000&version_1=0&version_2=0"));
}

TEST_F(ServerChangeMgrTest, OddRepliesHarmNothing) {
    ASSERT_TRUE(m_client.signIn("nora@lindqvist.example", "lighthouse7"));
    std::string deep(5000, '[');
    const std::string members[] = {"info",     "type",     "list",       "data",     "versions",   "versionInfo",
                                   "userInfo", "panel",    "serverInfo", "modeInfo", "regionName", "accountInfo",
                                   "addrId",   "authInfo", "planList",   "token",    "publicKey",  "socketTimeout"};
    std::vector<std::string> bodies = {
        "", "null", "5", "\"x\"", "[]", "[[1]]", "{", "{}", deep, R"({"status":"1"})", R"({"status":{}})"};
    for (const std::string value : {"null", "-1", "1e300", "3000000000", "\"x\"", "[]", "{}", "[null,1,\"x\",[],{}]",
                                    R"({"id":{},"list":5,"parameters":[],"cameraList":[3],"hubList":{"a":1}})"}) {
        std::string body = R"({"status":1)";
        for (const std::string& member : members)
            body += ",\"" + member + "\":" + value;
        bodies.push_back(body + "}");
    }
    for (const char* type : {"camera add", "hub edit", "schedule add", "billing edit", "Add E2EE_Plan", "hub remove"})
        for (const char* info : {"5", "[1]", "{}", R"({"id":"x","parameters":7,"schedule_mask":[],"DID":{}})"})
            bodies.push_back(std::string(R"({"type":")") + type + R"(","info":)" + info + "}");

    auto* deliveries = ovq::EventCustonListenerManager::getInstance();
    using enum FrameCommand;
    for (const FrameCommand command :
         {NET_ERROR, GET_ADDR_ID, SERVER_INFO, FIRMWARE_VERSIONS, USER_RELOGIN, CAMERA_LIST, SECURITY_GET_STATUS,
          EVENT_BROADCAST, SCHEDULE_LIST, SUBSCRIPTION_LIST, CLOUD_PLAN_LIST, DRIVE_ACCESS, IAM_GET_KEY,
          CONST_PLAN_LIST}) {
        for (const std::string& body : bodies)
            deliveries->postServerFrame(FRAME_AES, 1, -1, 4660, command, FRAME_REPLY, body);
        deliveries->updateData(0);
    }
    // The receive thread reads some bodies too.
    for (const FrameCommand command : {NET_ERROR, OAUTH_LOGIN, USER_LOGIN, USER_RELOGIN, RECORDED_FILE})
        for (const std::string body : {"[]", "5", "{}", R"({\"code\":[],\"status\":\"1\"})"})
            m_service.follow(pushOf(command, R"("type":1,"text":")" + body + "\""));
    m_client.turnFor(300ms);
}

} // namespace
