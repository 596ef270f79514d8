#include "app/net/LinuxNetConnect.h"

#include "app/net/ClientKeys.h"
#include "tests/support/AccountTest.h"
#include "tests/support/ServiceProcess.h"
#include "tests/support/TestClient.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using namespace std::chrono_literals;

namespace {

std::string mediaBody(char kind, int cameraId, const std::string& rest) {
    return std::string{kind, 0, 0, 0, static_cast<char>(cameraId)} + rest;
}

struct Received {
    RelayPage::StreamData kind;
    std::string data;

    bool operator==(const Received& other) const = default;
    friend void PrintTo(const Received& received, std::ostream* stream) {
        *stream << (received.kind == RelayPage::StreamData::PIECE ? "piece " : "unit ") << received.data.substr(0, 40);
    }
};

/// Plays camera 57.
class Page : public RelayPage {
public:
    int getCameraId() const override { return 57; }
    void decryptStreamData(std::string_view data, StreamData kind) override {
        received.push_back({kind, std::string(data)});
    }
    void expectStream() override { received.push_back({RelayPage::StreamData::WHOLE_UNIT, "begins"}); }
    void onStreamHeader(const std::string& /*header*/) override {}
    void resumePlayByService() override {}

    std::vector<Received> received;
};

/// A signed-in viewer with a page that plays.
class ViewerTest : public testing::Test {
protected:
    ViewerTest() { m_connection->getRelayPage().set(&m_page); }
    ~ViewerTest() override { m_connection->getRelayPage().set(nullptr); }

    void SetUp() override { ASSERT_TRUE(m_client.signIn("nora@lindqvist.example", "lighthouse7")); }

    bool isReadySoon() {
        return m_client.turnUntil([this] { return m_connection->isNetConnectReady(); });
    }

    std::vector<Received> received() {
        std::vector<Received> result;
        m_connection->getRelayPage().call([&](RelayPage&) { result = m_page.received; });
        return result;
    }

    void push(const std::string& body) {
        m_service.follow(pushOf(FrameCommand::RELAY_MEDIA, R"("media":true,"hex":")" + bytesToHex(body) + "\""));
    }

    TemporaryHome m_home;
    ServiceProcess m_service;
    TestClient m_client{m_home, m_service.address()};
    LinuxNetMgr* m_connection = LinuxNetMgr::getInstance();
    Page m_page;
};

TEST_F(ViewerTest, BindsToTheSessionWithASequenceOfItsOwn) {
    ASSERT_TRUE(isReadySoon());
    ASSERT_TRUE(m_service.waitForFrame(FrameCommand::BIND_VIEWER_MEDIA, 1));
    const Json::Value frame = m_service.frames(FrameCommand::BIND_VIEWER_MEDIA)[0];
    EXPECT_EQ(frame["sequence"], 1);
    EXPECT_EQ(frame["encryption"], FRAME_RSA);
    EXPECT_EQ(frame["body"]["socketType"], 3);

    EXPECT_TRUE(m_connection->sendFrame(FrameCommand::RELAY_MEDIA, FRAME_REQUEST, "first", FRAME_PLAIN, 9));
    int sequence = 0;
    EXPECT_TRUE(m_connection->sendFrame(FrameCommand::RELAY_MEDIA, FRAME_REQUEST, "second", FRAME_PLAIN, 9, &sequence));
    ASSERT_TRUE(m_service.waitForFrame(FrameCommand::RELAY_MEDIA, 2));
    EXPECT_EQ(m_service.frames(FrameCommand::RELAY_MEDIA)[0]["sequence"], 2);
    EXPECT_EQ(m_service.frames(FrameCommand::RELAY_MEDIA)[1]["sequence"], 3);
}

TEST_F(ViewerTest, HandsEachKindOfMediaToItsOperation) {
    ASSERT_TRUE(isReadySoon());
    push(mediaBody(3, 57, "piece"));
    push(mediaBody(2, 57, "sizeunit"));
    push(mediaBody(2, 58, "sizeanother camera"));
    push(mediaBody(2, 57, "siz"));
    push(mediaBody(4, 57, "unknown"));
    push("\3\0\0");
    push(mediaBody(1, 58, "another header"));
    push(mediaBody(1, 57, "header"));
    ASSERT_TRUE(m_client.turnUntil([this] { return m_client.countFrames(FrameCommand::RELAY_MEDIA) > 0; }));
    EXPECT_EQ(m_client.countFrames(FrameCommand::RELAY_MEDIA), 1U);
    EXPECT_EQ(m_client.bodies[FrameCommand::RELAY_MEDIA], mediaBody(1, 57, "header"));
    EXPECT_THAT(received(), ElementsAre(Received{RelayPage::StreamData::PIECE, "piece"},
                                        Received{RelayPage::StreamData::WHOLE_UNIT, "unit"},
                                        Received{RelayPage::StreamData::WHOLE_UNIT, "begins"}));

    m_connection->getRelayPage().set(nullptr);
    push(mediaBody(1, 57, "header"));
    m_client.turnFor(300ms);
    EXPECT_EQ(m_client.countFrames(FrameCommand::RELAY_MEDIA), 1U);
}

TEST_F(ViewerTest, ARefusalIsReportedAndTheNextAttemptBinds) {
    ASSERT_TRUE(isReadySoon());
    m_service.follow(
        answerTo(FrameCommand::BIND_VIEWER_MEDIA, R"("times":1,"body":{"status":2,"message":"Too many viewers"})"));
    m_connection->closeNetConnect();
    EXPECT_FALSE(m_connection->isNetConnectReady());
    m_connection->startNetConnect();
    ASSERT_TRUE(m_client.turnUntil([this] { return m_client.countFrames(FrameCommand::RELAY_CONTROL) > 0; }));
    EXPECT_EQ(jsonText(stringToJson(m_client.bodies[FrameCommand::RELAY_CONTROL]), "message"), "Too many viewers");
    EXPECT_FALSE(m_connection->isNetConnectConnected());
    m_client.turnFor(1500ms);
    EXPECT_EQ(m_service.frames(FrameCommand::BIND_VIEWER_MEDIA).size(), 2U); // paused

    m_connection->startNetConnect();
    EXPECT_TRUE(isReadySoon());
    EXPECT_EQ(m_connection->GetConnectState(), ConnectState::CONNECTED);
}

TEST_F(ViewerTest, MediaSurvivesADropOfEitherConnection) {
    ASSERT_TRUE(isReadySoon());
    m_service.follow(R"({"do":"drop","server":"application","media":true})");
    ASSERT_TRUE(m_client.turnUntil([this] { return !m_connection->isNetConnectConnected(); }));
    EXPECT_TRUE(m_connection->isLoggedIn());
    m_connection->startNetConnect();
    ASSERT_TRUE(isReadySoon());

    const std::size_t before = m_service.frames(FrameCommand::BIND_VIEWER_MEDIA).size();
    m_connection->requestReconnect();
    EXPECT_TRUE(m_client.turnUntil([&] { return m_service.frames(FrameCommand::BIND_VIEWER_MEDIA).size() > before; }));
    EXPECT_TRUE(isReadySoon());
}

TEST_F(ViewerTest, AStreamFromThisPhoneArrivesWholeThroughASlowServer) {
    constexpr int COUNT = 60;
    constexpr std::size_t SIZE = 50'000;
    ASSERT_TRUE(isReadySoon());
    m_service.follow(R"({"do":"behave","server":"application","manner":"slow","bytesPerSecond":3000000})");
    const auto destination = static_cast<int>(getClientAddrId());
    std::thread phone([&] {
        for (int i = 0; i < COUNT; ++i) {
            const std::string body = mediaBody(3, 57, std::string(SIZE, static_cast<char>('0' + i)));
            EXPECT_TRUE(
                m_connection->sendFrame(FrameCommand::RELAY_MEDIA, FRAME_REQUEST, body, FRAME_PLAIN, destination));
        }
    });
    EXPECT_TRUE(m_client.turnUntil([this] { return received().size() == COUNT; }, 60s));
    phone.join();
    const std::vector<Received> media = received();
    for (std::size_t i = 0; i < media.size(); ++i)
        EXPECT_TRUE(media[i].data == std::string(SIZE, static_cast<char>('0' + i))) << i;
    EXPECT_LT(m_client.longestTurn, 500ms);
}

/// The connection by itself, with the session of a hub and a server that the test plays.
class LinuxNetConnectTest : public AccountTest {
protected:
    LinuxNetConnectTest() {
        makeClientKeys();
        setServerPublicKey(readClientPublicKey());
        setCurrentServer({"127.0.0.1", m_mainServer.port()});
        account().setMode(3);
        while (LinuxNetMgr::getInstance()->GetConnectState() != ConnectState::CONNECTED)
            std::this_thread::sleep_for(1ms);
        setCurrentServer({"127.0.0.1", m_server.port()});
        account().setToken("00");
    }

    bool becomes(LinuxNetConnect::State state) const {
        for (int i = 0; i < 5000 && m_connection.getState() != state; ++i)
            std::this_thread::sleep_for(1ms);
        return m_connection.getState() == state;
    }

    bool sendMedia() {
        return m_connection.sendFrame(FrameCommand::RELAY_MEDIA, FRAME_REQUEST, "media", FRAME_PLAIN, 9);
    }

    LoopbackServer m_mainServer; // where the program's main connection is out of the way
    RelayPageHolder m_relayPage;
    LinuxNetConnect m_connection{[] { return 15; }, m_relayPage};
};

TEST_F(LinuxNetConnectTest, WaitsForItsStartAndForASession) {
    EXPECT_FALSE(m_server.accept(200));
    EXPECT_FALSE(sendMedia());

    m_connection.resume();
    ASSERT_TRUE(m_server.accept());
    ASSERT_TRUE(becomes(LinuxNetConnect::State::CONNECTED));
    m_connection.update(0.1F);
    EXPECT_EQ(m_server.read(16, 200), "");

    account().setSocketId("s1");
    m_connection.update(0.1F);
    const std::string binding = m_server.read();
    ASSERT_GT(binding.size(), 2U);
    EXPECT_EQ(static_cast<unsigned char>(binding[1]), FRAME_RSA);
    m_connection.update(0.1F);
    EXPECT_EQ(m_server.read(16, 200), "");

    m_server.write(buildFrame({.command = FrameCommand::BIND_CAMERA_MEDIA, .type = FRAME_REPLY}, R"({"status":1})",
                              FRAME_PLAIN, ""));
    for (int i = 0; i < 5000 && !m_connection.isBound(); ++i)
        std::this_thread::sleep_for(1ms);
    EXPECT_TRUE(m_connection.isBound());
    m_server.write(buildFrame({.command = FrameCommand::BIND_CAMERA_MEDIA, .type = FRAME_REPLY}, R"({"status":[]})",
                              FRAME_PLAIN, ""));
    EXPECT_TRUE(becomes(LinuxNetConnect::State::CLOSED));
    EXPECT_FALSE(m_connection.isBound());
    EXPECT_TRUE(m_connection.isPaused());
}

TEST_F(LinuxNetConnectTest, KeepsAliveAndGivesUpByItsClocks) {
    m_connection.resume();
    ASSERT_TRUE(m_server.accept());
    ASSERT_TRUE(becomes(LinuxNetConnect::State::CONNECTED));
    m_connection.update(3.9F);
    EXPECT_TRUE(sendMedia()); // which doesn't count
    EXPECT_GT(m_server.read().size(), 1U);
    m_connection.update(0.2F);
    EXPECT_EQ(m_server.read(), "\xFE");

    m_connection.update(16.8F);
    EXPECT_EQ(m_connection.getState(), LinuxNetConnect::State::CONNECTED);
    m_connection.update(0.2F);
    EXPECT_EQ(m_connection.getState(), LinuxNetConnect::State::CLOSED);
    EXPECT_FALSE(sendMedia());
}

TEST_F(LinuxNetConnectTest, TriesEachAddressOfAHost) {
    setCurrentServer({"localhost", m_server.port()}); // whose first address may be IPv6, where nobody listens
    m_connection.resume();
    ASSERT_TRUE(m_server.accept());
    ASSERT_TRUE(becomes(LinuxNetConnect::State::CONNECTED));
    EXPECT_FALSE(m_connection.isPaused());
}

TEST_F(LinuxNetConnectTest, PausesWhenNobodyAnswers) {
    setCurrentServer({"127.0.0.1", 1});
    m_connection.resume();
    ASSERT_TRUE(becomes(LinuxNetConnect::State::CLOSED));
    EXPECT_TRUE(m_connection.isPaused());
    setCurrentServer({"127.0.0.1", m_server.port()});
    EXPECT_FALSE(m_server.accept(200));
    m_connection.resume();
    EXPECT_TRUE(m_server.accept());
}

TEST_F(LinuxNetConnectTest, MayCloseWhileOthersSend) {
    std::atomic<bool> over = false;
    std::vector<std::thread> senders;
    for (int i = 0; i < 3; ++i) {
        senders.emplace_back([&] {
            while (!over)
                sendMedia();
        });
    }
    for (int i = 0; i < 20; ++i) {
        m_connection.resume();
        ASSERT_TRUE(m_server.accept());
        ASSERT_TRUE(becomes(LinuxNetConnect::State::CONNECTED));
        EXPECT_EQ(m_server.read(1), "\xFF");
        m_connection.close();
        EXPECT_EQ(m_connection.getState(), LinuxNetConnect::State::CLOSED);
    }
    over = true;
    for (std::thread& sender : senders)
        sender.join();
}

} // namespace
