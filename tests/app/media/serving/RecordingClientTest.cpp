#include "app/media/serving/RecordingClient.h"

#include "app/media/serving/ConstRecordingClient.h"
#include "app/media/serving/LocalRecordingClient.h"
#include "app/media/upload/GoogleDriveStorage.h"
#include "app/net/P2PClient.h"
#include "tests/app/media/serving/OwnCamera.h"
#include "tests/app/media/serving/PlayingPage.h"
#include "tests/app/media/upload/UploadTest.h"
#include "tests/support/AccountTest.h"
#include "tests/support/NetworkNamespace.h"
#include "tests/support/PeerLine.h"

#include <fstream>
#include <iterator>

using namespace std::chrono_literals;

namespace {

constexpr int CAMERA = 57;
constexpr std::size_t ENOUGH = 80; // units: more than a second, with several key frames

/// The program as a camera and as its own viewer: what it sends to itself comes back through the service.
class RelayTest : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(m_client.signIn("nora@lindqvist.example", "lighthouse7"));
        AccountData::getInstance()->setStreamKey(STREAM_KEY);
        m_relay.emplace(static_cast<int>(getClientAddrId()), CAMERA);
    }

    bool endsSoon() {
        return m_client.turnUntil([this] { return m_relay->isFinished(); }, 10s);
    }

    TemporaryHome m_home;
    ServiceProcess m_service;
    TestClient m_client{m_home, m_service.address()};
    std::optional<RecordingClient> m_relay;
};

TEST_F(RelayTest, TheProgramsOwnViewerPlaysTheStream) {
    const OwnCamera camera;
    PlayingPage page(CAMERA);
    ASSERT_TRUE(m_client.turnUntil([] { return LinuxNetMgr::getInstance()->isNetConnectReady(); }));
    LinuxNetMgr::getInstance()->closeNetConnect(); // as after a viewer who has vanished
    m_relay->start();
    ASSERT_TRUE(m_client.turnUntil([&] { return page.getFrames().size() > ENOUGH; }));
    ASSERT_TRUE(page.header);
    EXPECT_EQ(page.header->videoExtradata, OwnCamera::getExtradata());
    EXPECT_TRUE(page.getFrames()[0].isKeyFrame());
    EXPECT_TRUE(OwnCamera::isWhole(page.getFrames()));

    m_relay->stop();
    m_relay->stop();
    EXPECT_TRUE(endsSoon());
    ASSERT_TRUE(m_service.waitForFrame(FrameCommand::RELAY_CONTROL));
    m_client.turnFor(100ms);
    ASSERT_EQ(m_service.frames(FrameCommand::RELAY_CONTROL).size(), 1U);
    EXPECT_EQ(jsonToString(m_service.frames(FrameCommand::RELAY_CONTROL)[0]["body"]),
              "{\"cameraId\":57,\"signal\":1}\n");
}

TEST_F(RelayTest, AVanishedViewerCostsNothingAfterTwentySeconds) {
    const OwnCamera camera;
    m_relay->start();
    ASSERT_TRUE(m_service.waitForFrame(FrameCommand::RELAY_MEDIA, 5, [this] { m_client.turn(); }));
    m_relay->update(19);
    m_relay->keepAlive();
    m_relay->update(20);
    EXPECT_TRUE(m_relay->isRunning());
    m_relay->update(0.1F);
    EXPECT_FALSE(m_relay->isRunning());
    EXPECT_TRUE(endsSoon());
    EXPECT_FALSE(LinuxNetMgr::getInstance()->isNetConnectConnected());
}

TEST_F(RelayTest, EndsWithTheMediaConnection) {
    const OwnCamera camera;
    m_relay->start();
    ASSERT_TRUE(m_service.waitForFrame(FrameCommand::RELAY_MEDIA, 5, [this] { m_client.turn(); }));
    LinuxNetMgr::getInstance()->closeNetConnect();
    EXPECT_TRUE(endsSoon());
}

struct OwnNetwork {
    const NetworkNamespace network;
};

TEST_F(RelayTest, OnlyKeyFramesTravelOnASlowWay) {
    const auto kinds = [this] {
        std::string text;
        for (const Json::Value& frame : m_service.frames(FrameCommand::RELAY_MEDIA))
            text += frame["hex"].asString()[1];
        return text;
    };
    m_service.follow(R"({"do":"behave","server":"application","manner":"slow","bytesPerSecond":190000})");
    const OwnCamera camera(700'000);
    m_relay->start();
    ASSERT_TRUE(m_client.turnUntil([&] { return kinds().ends_with("22"); }, 60s)) << kinds();
    m_service.follow(R"({"do":"behave","server":"application","manner":"usual"})");
    EXPECT_TRUE(m_client.turnUntil([&] { return kinds().ends_with("3333"); })) << kinds();
}

class DirectViewerTest : OwnNetwork, public AccountTest {
protected:
    /// A process in camera mode takes no stream, so the ends of the line have changed their roles.
    static constexpr int SENDER_ID = PeerLine::VIEWER_ID;

    DirectViewerTest() {
        GatewayAddress = PeerLine::HOST;
        account().setStreamKey(STREAM_KEY);
    }

    static bool waitUntil(const std::function<bool()>& condition) {
        for (int i = 0; i < 10'000 && !condition(); ++i)
            std::this_thread::sleep_for(1ms);
        return condition();
    }

    const PeerLine m_line{{}};
};

TEST_F(DirectViewerTest, GetsTheStreamWheneverItComes) {
    connect();
    const OwnCamera camera;
    LocalRecordingClient sender(CAMERA);
    std::unique_ptr<PlayingPage> page;
    std::mutex mutex;
    P2PClient viewer(PeerLine::HOST, PeerLine::PORT, P2PClient::Role::CAMERA, [&](std::string_view unit) {
        const std::lock_guard lock(mutex);
        const auto kind = static_cast<RelayPage::StreamData>(unit[0]);
        const std::string_view data = unit.substr(P2PInputBuffer::LIVE_HEADER_SIZE);
        if (kind != RelayPage::StreamData::HEADER) {
            page->decryptStreamData(data, kind);
        } else if (!page->header) {
            page->expectStream();
            page->onStreamHeader(std::string(data));
        }
    });
    ASSERT_TRUE(waitUntil([&] {
        const P2PClient* client = LinuxNetMgr::getInstance()->getPeerClient();
        return viewer.isRegistered() && client && client->isRegistered();
    }));
    viewer.connectToPeer(SENDER_ID);
    ASSERT_TRUE(waitUntil([&] { return viewer.getPeerState(SENDER_ID) == P2PClient::PeerState::HEARD; }));

    for (int cookie = 1; cookie <= 2; ++cookie) { // the second comes while the camera sends
        {
            const std::lock_guard lock(mutex);
            page = std::make_unique<PlayingPage>(CAMERA);
        }
        viewer.sendDataRequest(SENDER_ID, P2PInputBuffer::LIVE_STREAM, cookie);
        std::this_thread::sleep_for(100ms);
        sender.start();
        ASSERT_TRUE(waitUntil([&] { return page->getFrames().size() > ENOUGH; })) << cookie;
        EXPECT_TRUE(page->getFrames()[0].isKeyFrame());
        EXPECT_TRUE(OwnCamera::isWhole(page->getFrames()));
    }
    viewer.sendStop(SENDER_ID, 1);
    viewer.sendStop(SENDER_ID, 2);
    EXPECT_TRUE(waitUntil([&] { return !sender.isRunning(); }));
}

/// Recordings end by their size here: nobody wants to wait for a minute.
class RecorderTest : public UploadTest {};

TEST_F(RecorderTest, WhatItUploadsCanBePlayed) {
    signIn();
    AccountData::getInstance()->setStreamKey(STREAM_KEY);
    AccountData::getInstance()->setRecordingStorage(2);
    subscribe("home_30_const");
    const OwnCamera camera(700'000);
    ConstRecordingClient recorder(CAMERA, RecordingTarget::Place::CLOUD_STORAGE);
    recorder.start();
    ASSERT_TRUE(client.turnUntil([this] { return !stored().empty(); }, 40s));
    recorder.stop();
    EXPECT_FALSE(recorder.isRunning());

    std::ifstream stream(stored()[0]["file"].asString(), std::ios::binary);
    const std::string file{std::istreambuf_iterator<char>(stream), {}};
    const auto header = StreamHeader::decryptFileBlock(file, AccountData::getInstance()->getServerKey());
    ASSERT_TRUE(header);
    EXPECT_EQ(header->videoExtradata, OwnCamera::getExtradata());
    const RecordingLayout layout(*header, file.size());
    const RecordingLayout::Range all = layout.getRange(0, StreamHeader::INDEX_SIZE);
    const std::vector<StreamFrame> frames =
        layout.decrypt(all, std::string_view(file).substr(all.begin), AccountData::getInstance()->getStreamKey());
    EXPECT_GT(frames.size(), ENOUGH);
    EXPECT_TRUE(OwnCamera::isWhole(frames));
}

TEST_F(RecorderTest, WhatIsCompleteArrivesThoughTheCameraIsSwitchedOff) {
    signIn();
    AccountData::getInstance()->setStreamKey(STREAM_KEY);
    AccountData::getInstance()->setRecordingStorage(2);
    subscribe("home_30_const");
    service.follow(R"({"do":"stores","refuse":[503]})");
    const OwnCamera camera(700'000);
    ConstRecordingClient recorder(CAMERA, RecordingTarget::Place::CLOUD_STORAGE);
    recorder.start();
    ASSERT_TRUE(client.turnUntil([this] { return !service.entries(isEvent("store")).empty(); }, 40s));
    CameraServer::getInstance()->reset();
    EXPECT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE));
}

TEST_F(RecorderTest, GoogleDriveTakesThePlaceOfTheStorage) {
    signIn();
    AccountData::getInstance()->setStreamKey(STREAM_KEY);
    GoogleDriveStorage::getInstance()->setStreamKeys(AccountData::getInstance()->getServerKey(), STREAM_KEY);
    const OwnCamera camera;
    ConstRecordingClient recorder(CAMERA, RecordingTarget::Place::GOOGLE_DRIVE);
    for (int run = 0; run < 2; ++run) {
        EXPECT_FALSE(recorder.isScheduled());
        recorder.start();
        EXPECT_TRUE(client.turnUntil([&] { return recorder.isScheduled(); })) << run;
        recorder.stop();
    }
}

} // namespace
