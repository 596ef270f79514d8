#include "tests/support/LogRecorder.h"
#include "tests/support/NetworkNamespace.h"
#include "tests/support/ServiceProcess.h"
#include "tests/support/TestClient.h"

#include "app/foundation/NativeProxy.h"
#include "app/net/account/ServerRequests.h"

#include <gmock/gmock.h>
#include <sys/wait.h>

// The whole way between the client and its servers, as far as it needs no screens.

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using namespace std::chrono_literals;

namespace {

const std::string EMAIL = "nora@lindqvist.example";
const std::string DROP_APPLICATION = R"({"do":"drop","server":"application"})";

/// 300 letters of three alphabets, with the accents and surrogates that encodings stumble over.
std::string longPassword() {
    std::string password;
    for (int i = 0; i < 75; ++i)
        password += "ж漢é𝄞";
    return password;
}

MYJson::Value credentialsStep(const std::string& password) {
    MYJson::Value step;
    step["do"] = "credentials";
    step["email"] = EMAIL;
    step["password"] = password;
    return step;
}

/// With the stored session, at the application server.
std::ptrdiff_t countSignIns(const ServiceProcess& service) {
    return std::ranges::count(service.requests({FrameCommand::USER_RELOGIN}), "application",
                              &std::pair<std::string, FrameCommand>::first);
}

class Network : public NativeProxy {
public:
    std::string getNetworkName() override { return name; }
    std::string name;
};

class ClientTest : public testing::Test {
protected:
    bool isSignedIn() const { return LinuxNetMgr::getInstance()->isLoggedIn(); }

    /// True once the servers have got another sign-in with the stored session and the client goes on with it.
    bool signsInAgain(std::ptrdiff_t before) {
        return m_client.turnUntil([&] { return countSignIns(m_service) > before && isSignedIn(); }, 60s);
    }

    TemporaryHome m_home;
    ServiceProcess m_service;
    TestClient m_client{m_home, m_service.address()};
};

TEST_F(ClientTest, GoesFromRegistrationToTheFirstLists) {
    LogRecorder log;
    const std::string password = longPassword();
    m_service.follow(jsonToString(credentialsStep(password)));
    ASSERT_TRUE(m_client.signIn(EMAIL, password));
    ASSERT_TRUE(m_client.turnUntil([this] { return m_client.countFrames(FrameCommand::ZWAVE_DEVICE_LIST) > 0; }));

    using enum FrameCommand;
    std::vector<FrameCommand> commands;
    const auto isOnMainConnection = [](const Json::Value& entry) {
        return entry["event"] == "frame" && ServiceProcess::commandOf(entry) != BIND_VIEWER_MEDIA;
    };
    for (const Json::Value& frame : m_service.entries(isOnMainConnection))
        commands.push_back(ServiceProcess::commandOf(frame));
    EXPECT_THAT(commands, ElementsAre(GET_ADDR_ID, FIND_SERVER, SERVER_INFO, USER_LOGIN, SCHEDULE_LIST,
                                      FIRMWARE_VERSIONS, CONST_PLAN_LIST, ZWAVE_CONTROLLER_LIST, ZWAVE_DEVICE_LIST));
    EXPECT_EQ(engine::UserDefault::getInstance()->getInt("SRC"), 4660);
    EXPECT_LT(m_client.longestTurn, 500ms);

    const std::string token = bytesToHex(AccountData::getInstance()->getAESKey());
    EXPECT_THAT(log.read(), Not(HasSubstr(token)));
    EXPECT_THAT(log.read(), Not(HasSubstr(password.substr(0, 12))));
    EXPECT_THAT(log.read(), Not(HasSubstr("BEGIN")));
}

TEST_F(ClientTest, ASignOffReachesTheServerBeforeTheConnectionEnds) {
    ASSERT_TRUE(m_client.signIn(EMAIL, "lighthouse7"));
    LinuxNetMgr::getInstance()->sendFrame(FrameCommand::USER_LOGOUT, FRAME_REQUEST, "{}", FRAME_PLAIN, SERVER_ADDR_ID);
    AccountData::getInstance()->clearSession();
    ServerChangeMgr::getInstance()->resetToGateway();
    ASSERT_TRUE(m_client.turnUntil([] { return ServerChangeMgr::getInstance()->isOnGateway(); }));
    EXPECT_EQ(m_service.frames(FrameCommand::USER_LOGOUT).size(), 1U);
    EXPECT_EQ(countSignIns(m_service), 0);
}

TEST_F(ClientTest, ARepeatedSignInRenewsTheHomePage) {
    ASSERT_TRUE(m_client.signIn(EMAIL, "lighthouse7"));
    AccountData::getInstance()->setDeviceListChanged(false);
    m_client.asked.clear();
    m_service.follow(DROP_APPLICATION);
    ASSERT_TRUE(m_client.turnUntil([] { return AccountData::getInstance()->getDeviceListChanged(); }));
    EXPECT_THAT(m_client.asked, ElementsAre("security", "security", "devices")); // offline, and back again
}

TEST_F(ClientTest, PushesReachTheStoreAndTheScreens) {
    ASSERT_TRUE(m_client.signIn(EMAIL, "lighthouse7"));
    const auto push = [this](const std::string& type, const std::string& info) {
        const std::size_t before = m_client.countFrames(FrameCommand::EVENT_BROADCAST);
        m_service.follow(
            pushOf(FrameCommand::EVENT_BROADCAST, R"("body":{"type":")" + type + R"(","info":)" + info + "}"));
        return m_client.turnUntil([&] { return m_client.countFrames(FrameCommand::EVENT_BROADCAST) > before; });
    };
    const AccountData* account = AccountData::getInstance();
    m_client.asked.clear();

    ASSERT_TRUE(push("camera add", R"({"id":90,"name":"Shed","addr_id":31})"));
    EXPECT_EQ(account->getCameraById(90).name, "Shed");
    ASSERT_TRUE(push("camera edit", R"({"id":90,"name":"Barn","addr_id":31})"));
    EXPECT_EQ(account->getCameraById(90).name, "Barn");
    ASSERT_TRUE(push("camera remove", R"({"id":90})"));
    EXPECT_EQ(account->getCameraById(90).id, 0);
    EXPECT_THAT(m_client.asked, ElementsAre("devices", "devices", "devices"));

    ASSERT_TRUE(push("hub add", R"({"id":91,"name":"Attic","addr_id":32})"));
    EXPECT_EQ(account->getHubById(91).name, "Attic");
    ASSERT_TRUE(push("hub remove", R"({"id":91})"));
    EXPECT_EQ(account->getHubById(91).id, -1);

    ASSERT_TRUE(push("schedule add", R"({"id":92,"name":"Night","schedule_mask":127})"));
    EXPECT_EQ(account->getScheduleById(92).name, "Night");
    ASSERT_TRUE(push("schedule remove", R"({"id":92})"));
    EXPECT_EQ(account->getScheduleById(92).id, -1);
    EXPECT_EQ(m_client.asked.back(), "schedules");
}

TEST_F(ClientTest, AnswersArriveWithinATick) {
    ASSERT_TRUE(m_client.signIn(EMAIL, "lighthouse7"));
    ASSERT_TRUE(m_client.turnUntil([this] { return m_client.countFrames(FrameCommand::CONST_PLAN_LIST) > 0; }));
    std::vector<std::chrono::steady_clock::duration> times;
    for (std::size_t i = 1; i <= 11; ++i) {
        const auto start = std::chrono::steady_clock::now();
        ASSERT_TRUE(LinuxNetMgr::getInstance()->sendFrame(FrameCommand::SECURITY_GET_STATUS, FRAME_REQUEST, "{}",
                                                          FRAME_AES, SERVER_ADDR_ID));
        ASSERT_TRUE(m_client.turnUntil([&] { return m_client.countFrames(FrameCommand::SECURITY_GET_STATUS) == i; }));
        times.push_back(std::chrono::steady_clock::now() - start);
    }
    std::nth_element(times.begin(), times.begin() + 5, times.end());
    EXPECT_LT(times[5], 150ms); // the tick, and the stand-in's own time
}

struct Trouble {
    const char* name;
    std::vector<std::string> steps;
    std::vector<std::string> relief;

    friend void PrintTo(const Trouble& trouble, std::ostream* stream) { *stream << trouble.name; }
};

class TroubleTest : public ClientTest, public testing::WithParamInterface<Trouble> {};

TEST_P(TroubleTest, TheClientSignsInAgain) {
    ASSERT_TRUE(m_client.signIn(EMAIL, "lighthouse7"));
    ASSERT_TRUE(m_client.turnUntil([this] { return m_client.countFrames(FrameCommand::CONST_PLAN_LIST) > 0; }));
    const std::ptrdiff_t before = countSignIns(m_service);
    for (const std::string& step : GetParam().steps)
        ASSERT_GE(m_service.follow(step), 0) << step;
    m_client.speed = 8;
    m_client.turnFor(3s);
    for (const std::string& step : GetParam().relief)
        ASSERT_GE(m_service.follow(step), 0) << step;
    m_client.speed = 1;
    EXPECT_TRUE(signsInAgain(before));
    EXPECT_LT(m_client.longestTurn, 500ms);
}

const std::string USUAL_APPLICATION = R"({"do":"behave","server":"application","manner":"usual"})";

INSTANTIATE_TEST_SUITE_P(
    , TroubleTest,
    testing::Values(
        Trouble{"Drop", {DROP_APPLICATION}, {}},
        Trouble{"DropInsideAFrame",
                {pushOf(FrameCommand::EVENT_BROADCAST, R"("damage":"cut","body":{"type":"none","info":{}})")},
                {}},
        Trouble{"Refusal",
                {R"({"do":"behave","server":"application","manner":"refusing"})", DROP_APPLICATION},
                {USUAL_APPLICATION}},
        Trouble{"NewServerKey", {R"({"do":"new key","server":"application"})", DROP_APPLICATION}, {}},
        Trouble{"Silence",
                {R"({"do":"behave","server":"application","manner":"silent"})"},
                {USUAL_APPLICATION, DROP_APPLICATION}},
        Trouble{"Hanging", {R"({"do":"behave","server":"application","manner":"hanging"})"}, {USUAL_APPLICATION}}),
    [](const auto& info) { return info.param.name; });

TEST_F(ClientTest, AnotherNetworkMeansAnotherConnection) {
    Network network;
    NativeProxy::setInstance(&network);
    ASSERT_TRUE(m_client.signIn(EMAIL, "lighthouse7"));
    network.name = "Home"; // the system takes a moment to tell it
    m_client.turnFor(3500ms);
    const std::ptrdiff_t before = countSignIns(m_service);
    EXPECT_EQ(before, 0U);
    network.name = "Summer House";
    EXPECT_TRUE(signsInAgain(before));
    m_client.turnFor(3500ms);
    EXPECT_EQ(countSignIns(m_service), before + 1);
    NativeProxy::setInstance(nullptr);
}

TEST_F(ClientTest, ALongSleepMeansAnotherConnection) {
    ASSERT_TRUE(m_client.signIn(EMAIL, "lighthouse7"));
    m_client.asked.clear();
    const auto wakeUpAfter = [this](std::chrono::seconds sleep) {
        BackgroundTime = engine::Clock::getInstance().steadyNow();
        m_client.skip(sleep);
        LinuxNetMgr::getInstance()->onEnterForeground();
    };
    wakeUpAfter(10s);
    EXPECT_TRUE(m_client.asked.empty());
    EXPECT_EQ(LinuxNetMgr::getInstance()->GetConnectState(), ConnectState::CONNECTED);
    wakeUpAfter(11s);
    EXPECT_THAT(m_client.asked, ElementsAre("awake"));
    EXPECT_TRUE(signsInAgain(0));
}

class CutLineTest : private NetworkNamespace, public ClientTest {
public:
    CutLineTest() { NativeProxy::setInstance(&m_network); }
    ~CutLineTest() override { NativeProxy::setInstance(nullptr); }

    using NetworkNamespace::setLineUp;

    static bool send(const std::string& command) { return requestFromServer(FrameCommand::ZWAVE_SET_VALUE, command); }

    std::vector<std::string> arrived() const {
        std::vector<std::string> commands;
        for (const Json::Value& frame : m_service.frames(FrameCommand::ZWAVE_SET_VALUE))
            commands.push_back(frame["text"].asString());
        return commands;
    }

    // How the client finds out that its line is dead

    void noticeSilence() { m_client.pass(17s); }

    void noticeAnotherNetwork() {
        for (const char* name : {"Home", "Summer House"}) {
            m_network.name = name;
            m_client.pass(4s);
        }
    }

    void wakeUp() {
        BackgroundTime = engine::Clock::getInstance().steadyNow();
        m_client.skip(11s);
        LinuxNetMgr::getInstance()->onEnterForeground();
    }

    void fillSocket() {
        LinuxNetMgr::getInstance()->setSocketTimeout(1);
        requestFromServer(FrameCommand::CAMERA_ACTIVITY, std::string(4'000'000, ' '));
        while (LinuxNetMgr::getInstance()->GetConnectState() == ConnectState::CONNECTED)
            std::this_thread::sleep_for(10ms);
    }

private:
    Network m_network;
};

struct Discovery {
    const char* name;
    void (CutLineTest::*make)();

    friend void PrintTo(const Discovery& discovery, std::ostream* stream) { *stream << discovery.name; }
};

class GivenUpLineTest : public CutLineTest, public testing::WithParamInterface<Discovery> {};

TEST_P(GivenUpLineTest, NothingArrivesOnItLater) {
    ASSERT_TRUE(m_client.signIn(EMAIL, "lighthouse7"));
    setLineUp(false);
    ASSERT_TRUE(send("open the door"));
    m_client.turnFor(100ms);
    (this->*GetParam().make)();
    EXPECT_FALSE(send("without a connection"));
    setLineUp(true);
    ASSERT_TRUE(signsInAgain(0));
    ASSERT_TRUE(send("close the door"));
    m_client.turnFor(3s); // in which the system would try the old connection again
    EXPECT_THAT(arrived(), ElementsAre("close the door"));
}

INSTANTIATE_TEST_SUITE_P(, GivenUpLineTest,
                         testing::Values(Discovery{"Silence", &CutLineTest::noticeSilence},
                                         Discovery{"AnotherNetwork", &CutLineTest::noticeAnotherNetwork},
                                         Discovery{"LongSleep", &CutLineTest::wakeUp},
                                         Discovery{"FullSocket", &CutLineTest::fillSocket}),
                         [](const auto& info) { return info.param.name; });

TEST_F(ClientTest, WhatWaitedWhileTheMachineSleptIsNotDoneLater) {
    ASSERT_TRUE(m_client.signIn(EMAIL, "lighthouse7"));
    LinuxNetMgr::getInstance()->requestReconnect();
    queueForServer(FrameCommand::ZWAVE_SET_VALUE, "open the door");
    m_client.skip(8h);
    ASSERT_TRUE(signsInAgain(0));
    m_client.turnFor(500ms);
    EXPECT_TRUE(m_service.frames(FrameCommand::ZWAVE_SET_VALUE).empty());
}

TEST_F(ClientTest, RefusesFramesThatCanNotLeave) {
    LinuxNetMgr* connection = LinuxNetMgr::getInstance();
    const auto send = [connection](FrameCommand command, FrameEncryption encryption) {
        return connection->sendFrame(command, FRAME_REQUEST, "{}", encryption, SERVER_ADDR_ID);
    };
    EXPECT_FALSE(send(FrameCommand::SCHEDULE_LIST, FRAME_PLAIN)); // no address yet
    EXPECT_FALSE(send(FrameCommand::RELAY_MEDIA, FRAME_PLAIN));   // no media connection
    ASSERT_TRUE(m_client.signIn(EMAIL, "lighthouse7"));
    EXPECT_TRUE(send(FrameCommand::PLAYER_SOUND, FRAME_AES));

    int first = 0;
    int second = 0;
    EXPECT_TRUE(connection->sendFrame(FrameCommand::PLAYER_CAMERA_CHANNEL, FRAME_REQUEST, "{}", FRAME_AES,
                                      SERVER_ADDR_ID, &first));
    EXPECT_TRUE(
        connection->sendFrame(FrameCommand::EVENT_GET_LIST, FRAME_REQUEST, "{}", FRAME_AES, SERVER_ADDR_ID, &second));
    EXPECT_EQ(second, first + 1);
    ASSERT_TRUE(m_service.waitForFrame(FrameCommand::EVENT_GET_LIST));
    EXPECT_EQ(m_service.frames(FrameCommand::EVENT_GET_LIST).front()["sequence"], second);

    AccountData::getInstance()->setAESKey("");
    EXPECT_FALSE(send(FrameCommand::SCHEDULE_LIST, FRAME_AES));
    connection->requestReconnect();
    EXPECT_FALSE(send(FrameCommand::SCHEDULE_LIST, FRAME_PLAIN));
}

TEST_F(ClientTest, DropsNoticesThatAreNoJson) {
    ASSERT_TRUE(m_client.signIn(EMAIL, "lighthouse7"));
    m_service.follow(pushOf(FrameCommand::NET_ERROR, R"("text":"not JSON")"));
    m_service.follow(pushOf(FrameCommand::NET_ERROR, R"("body":{"code":9})"));
    ASSERT_TRUE(m_client.turnUntil([this] { return m_client.countFrames(FrameCommand::NET_ERROR) > 0; }));
    EXPECT_EQ(m_client.countFrames(FrameCommand::NET_ERROR), 1U);
}

/// Runs `life` in a process of its own, as the program's singletons live as long as their process.
class EarlierLife {
public:
    /// Before this process has started any thread.
    explicit EarlierLife(const std::function<bool(const std::string& gateway)>& life) {
        int ends[2];
        EXPECT_EQ(::pipe(ends), 0);
        m_process = ::fork();
        if (m_process == 0) {
            char gateway[64] = {};
            const bool ready = ::read(ends[0], gateway, sizeof gateway - 1) > 0;
            std::exit(ready && life(gateway) ? 0 : 1);
        }
        ::close(ends[0]);
        m_gateway = ends[1];
    }

    bool run(const std::string& gateway) const {
        EXPECT_GT(::write(m_gateway, gateway.data(), gateway.size()), 0);
        ::close(m_gateway);
        int status = -1;
        ::waitpid(m_process, &status, 0);
        return status == 0;
    }

private:
    pid_t m_process = -1;
    int m_gateway = -1;
};

TEST(ClientRestartTest, TheKnownDeviceGoesOnWhereItWas) {
    const TemporaryHome home;
    const std::string password = longPassword();
    const EarlierLife earlier([&](const std::string& gateway) {
        TestClient client(home, gateway);
        const bool signedIn = client.signIn(EMAIL, password);
        AccountData::getInstance()->saveCredentials(EMAIL, password);
        return signedIn;
    });
    ServiceProcess service;
    service.follow(jsonToString(credentialsStep(password)));
    ASSERT_TRUE(earlier.run(service.address()));

    const std::size_t framesBefore =
        service.entries([](const Json::Value& entry) { return entry["event"] == "frame"; }).size();
    TestClient client(home, service.address());
    EXPECT_EQ(AccountData::getInstance()->getUsername(), EMAIL);
    EXPECT_EQ(AccountData::getInstance()->getPassword(), password);
    ASSERT_TRUE(client.turnUntil([&] { return client.countFrames(FrameCommand::CONST_PLAN_LIST) > 0; }));

    ServiceProcess::Entries frames =
        service.entries([](const Json::Value& entry) { return entry["event"] == "frame"; });
    frames.erase(frames.begin(), frames.begin() + static_cast<std::ptrdiff_t>(framesBefore));
    ASSERT_GE(frames.size(), 2U);
    EXPECT_EQ(ServiceProcess::commandOf(frames[0]), FrameCommand::SERVER_INFO);
    EXPECT_EQ(ServiceProcess::commandOf(frames[1]), FrameCommand::USER_RELOGIN);
    for (const Json::Value& frame : frames) {
        EXPECT_EQ(frame["server"], "application");
        EXPECT_EQ(frame["source"], 4660);
    }
}

TEST(ClientRestartTest, SignsInHoweverLateTheServiceComes) {
    const TemporaryHome home;
    const EarlierLife earlier(
        [&](const std::string& gateway) { return TestClient(home, gateway).signIn(EMAIL, "lighthouse7"); });
    ServiceProcess service;
    ASSERT_TRUE(earlier.run(service.address()));
    for (const std::string server : {"gateway", "application"})
        service.follow(R"({"do":"behave","manner":"refusing","server":")" + server + "\"}");

    TestClient client(home, service.address());
    client.setTimeOfDay(std::chrono::hours(400'000));
    client.pass(400s);
    for (const std::string server : {"gateway", "application"})
        service.follow(R"({"do":"behave","manner":"usual","server":")" + server + "\"}");
    EXPECT_TRUE(client.turnUntil([] { return AccountData::getInstance()->getMode() == 1; }));
    EXPECT_TRUE(LinuxNetMgr::getInstance()->isLoggedIn());
}

} // namespace
