#include "app/media/hub/CameraInput.h"
#include "app/media/hub/EncryptVideoB2Client.h"
#include "app/media/hub/EncryptVideoClient.h"
#include "app/media/hub/HubKeyFrames.h"
#include "app/media/upload/GoogleDriveStorage.h"
#include "app/net/account/AccountRecords.h"
#include "tests/app/media/serving/PlayingPage.h"
#include "tests/app/media/upload/UploadTest.h"
#include "tests/support/LoopbackServer.h"
#include "tests/support/RtspCamera.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

const std::string PASSWORD = "p/a%s@s:w";

/// The program as a hub and as its own viewer, with an IP camera.
class HubCameraTest : public UploadTest {
protected:
    void SetUp() override {
        signIn();
        AccountData::getInstance()->setStreamKey(STREAM_KEY);
    }

    static int getPort(const RtspCamera& camera) {
        const std::string url = camera.url();
        return std::stoi(url.substr(url.rfind(':') + 1));
    }
    static std::string makeUrl(const RtspCamera& camera) {
        CameraRecord record;
        record.username = "admin";
        record.password = PASSWORD;
        record.ipAddress = "127.0.0.1";
        record.rtspPort = getPort(camera);
        record.parameters.videoAddress = "live";
        return hubCameraUrl(record);
    }

    static int getOwnAddress() { return static_cast<int>(getClientAddrId()); }
};

TEST(HubKeyFramesTest, StandAloneOnceASecond) {
    HubKeyFrames keyFrames;
    const std::pair<std::uint32_t, bool> cases[] = {{0, true},     {500, true},  {1500, true},  {1900, false},
                                                    {2400, false}, {2700, true}, {3700, false}, {4000, true},
                                                    {90, true}}; // the camera's clock was set back
    for (const auto& [time, isAlone] : cases)
        EXPECT_EQ(keyFrames.take({StreamFrame::KEY_FRAME, time, "picture"}), isAlone) << time;
    EXPECT_FALSE(keyFrames.take({StreamFrame::AUDIO, 9000, "sound"}));
}

struct Sound {
    const char* name;
    std::uint32_t sampleRate;
    std::string begin; // of each unit

    friend void PrintTo(const Sound& sound, std::ostream* out) { *out << sound.name; }
};

class RelayedSoundTest : public HubCameraTest, public testing::WithParamInterface<Sound> {};

TEST_P(RelayedSoundTest, ReachesTheViewerWithThePictures) {
    const Sound& sound = GetParam();
    const RtspCamera camera({"any", "admin", PASSWORD, "--sound", sound.name});
    EncryptVideoClient relay(makeUrl(camera), getOwnAddress(), CAMERA);
    PlayingPage page(CAMERA);
    relay.start();
    ASSERT_TRUE(client.turnUntil([&] { return page.getFrames().size() > 80; }));
    ASSERT_TRUE(page.header);
    EXPECT_EQ(page.header->width, 1280);
    EXPECT_EQ(page.header->height, 720);
    EXPECT_EQ(page.header->sampleRate, sound.sampleRate);
    const std::vector<StreamFrame> frames = page.getFrames();
    EXPECT_TRUE(frames[0].isKeyFrame());
    EXPECT_EQ(std::ranges::any_of(frames, &StreamFrame::isAudio), sound.sampleRate > 0);
    for (const StreamFrame& frame : frames)
        if (frame.isAudio())
            EXPECT_TRUE(frame.payload.starts_with(sound.begin));

    // He comes back with a new page.
    page.header.reset();
    relay.setViewerWanted(true);
    EXPECT_TRUE(client.turnUntil([&] { return page.header.has_value(); }));
    relay.setViewerWanted(false);
    EXPECT_TRUE(client.turnUntil([&] { return relay.isFinished(); }, 2s));
}

INSTANTIATE_TEST_SUITE_P(Cameras, RelayedSoundTest,
                         testing::Values(Sound{"alaw", 8000, ""}, Sound{"aac", 8000, "\xff\xf1"}, Sound{"none", 0, ""}),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_F(HubCameraTest, TheViewerSeesTheFirstPicture) {
    const RtspCamera camera({"any", "admin", PASSWORD, "--pictures", "40"}); // the next key frame would be the 51st
    EncryptVideoClient relay(makeUrl(camera), getOwnAddress(), CAMERA);
    PlayingPage page(CAMERA);
    relay.start();
    const auto getPictures = [&page] {
        std::vector<StreamFrame> frames = page.getFrames();
        std::erase_if(frames, std::mem_fn(&StreamFrame::isAudio));
        return frames;
    };
    ASSERT_TRUE(client.turnUntil([&] { return getPictures().size() > 1; }));
    EXPECT_EQ(getPictures()[1].timestamp - getPictures()[0].timestamp, 40U);
}

TEST_F(HubCameraTest, TheViewerHearsOfACameraThatStalls) {
    const RtspCamera camera({"any", "admin", PASSWORD});
    EncryptVideoClient relay(makeUrl(camera), getOwnAddress(), CAMERA);
    relay.start();
    ASSERT_TRUE(waitForFrame(FrameCommand::RELAY_MEDIA, 10));
    camera.freeze();
    ASSERT_TRUE(client.turnUntil([&] {
        relay.update(0);
        return !relay.isRunning();
    }));
    ASSERT_TRUE(waitForFrame(FrameCommand::RELAY_CONTROL));
    EXPECT_EQ(jsonToString(service.frames(FrameCommand::RELAY_CONTROL)[0]["body"]), "{\"cameraId\":57,\"signal\":1}\n");
}

TEST_F(HubCameraTest, ACameraThatStaysConnectedWithoutPicturesIsConnectedAnew) {
    GoogleDriveStorage::getInstance()->setStreamKeys(AccountData::getInstance()->getServerKey(), STREAM_KEY);
    const RtspCamera withSound({"any", "admin", PASSWORD, "--pictures", "75"});
    const RtspCamera mute({"any", "admin", PASSWORD, "--pictures", "75", "--sound", "none"});
    EncryptVideoB2Client recorder(makeUrl(withSound), CAMERA, RecordingTarget::Place::GOOGLE_DRIVE);
    EncryptVideoClient relay(makeUrl(mute), getOwnAddress(), CAMERA);
    recorder.start();
    relay.start();
    ASSERT_TRUE(client.turnUntil([&] { return recorder.isScheduled(); }));
    ASSERT_TRUE(client.turnUntil([&] { return !recorder.isScheduled(); }, 40s));
    EXPECT_TRUE(client.turnUntil([&] { return recorder.isScheduled(); }));
    EXPECT_TRUE(client.turnUntil([&] {
        relay.update(0);
        return !relay.isRunning();
    }));
}

TEST_F(HubCameraTest, TimeGoesOnForACameraWithoutAClock) {
    const RtspCamera camera({"any", "admin", PASSWORD, "--no-clock"});
    EncryptVideoClient relay(makeUrl(camera), getOwnAddress(), CAMERA);
    PlayingPage page(CAMERA);
    relay.start();
    ASSERT_TRUE(client.turnUntil([&] { return !page.getFrames().empty(); }));
    client.turnFor(13s); // a few reports
    EXPECT_GT(page.getFrames().back().timestamp, 11'000U);
}

TEST_F(HubCameraTest, ACameraWithSoundAloneDoesNotCountAsRecording) {
    AccountData::getInstance()->setRecordingStorage(2);
    subscribe("home_30_const");
    const RtspCamera camera({"any", "admin", PASSWORD, "--pictures", "2"}); // too few for one to be read
    EncryptVideoB2Client recorder(makeUrl(camera), CAMERA, RecordingTarget::Place::CLOUD_STORAGE);
    recorder.start();
    ASSERT_TRUE(waitForFrame(FrameCommand::CAMERA_ACTIVITY));
    EXPECT_FALSE(client.turnUntil([&] { return recorder.isScheduled(); }, 1s));
}

TEST_F(HubCameraTest, RecordingsCanBePlayed) {
    AccountData::getInstance()->setRecordingStorage(2);
    subscribe("home_30_const");
    const RtspCamera camera({"any", "admin", PASSWORD, "--sound", "aac", "--snow"});
    EncryptVideoB2Client recorder(makeUrl(camera), CAMERA, RecordingTarget::Place::CLOUD_STORAGE);
    recorder.start();
    ASSERT_TRUE(client.turnUntil([this] { return !stored().empty(); }, 60s));
    EXPECT_TRUE(recorder.isScheduled());

    std::ifstream stream(stored()[0]["file"].asString(), std::ios::binary);
    const std::string file{std::istreambuf_iterator<char>(stream), {}};
    const auto header = StreamHeader::decryptFileBlock(file, AccountData::getInstance()->getServerKey());
    ASSERT_TRUE(header);
    EXPECT_EQ(header->width, 1280);
    const RecordingLayout layout(*header, file.size());
    const RecordingLayout::Range all = layout.getRange(0, StreamHeader::INDEX_SIZE);
    const std::vector<StreamFrame> frames = layout.decrypt(all, std::string_view(file).substr(all.begin), STREAM_KEY);
    EXPECT_GT(frames.size(), 50U);
    EXPECT_TRUE(std::ranges::any_of(frames, &StreamFrame::isAudio));
}

TEST_F(HubCameraTest, ARecorderLeavesACameraWhoseAddressWasWrong) {
    AccountData::getInstance()->setRecordingStorage(2);
    subscribe("home_30_const");
    const RtspCamera wrong({"any", "admin", PASSWORD});
    LoopbackServer right;
    const auto edit = [](const std::string& name, int port) {
        MYJson::Value camera;
        camera["id"] = CAMERA;
        camera["name"] = name;
        camera["username"] = "admin";
        camera["password"] = PASSWORD;
        camera["ip_address"] = "127.0.0.1";
        camera["rtsp_port"] = port;
        camera["parameters"] = R"({"cameraHubId":12,"videoAddress":"live"})";
        AccountData::getInstance()->upsertCamera(camera);
    };
    edit("Porch", getPort(wrong));
    EncryptVideoB2Client recorder(makeUrl(wrong), CAMERA, RecordingTarget::Place::CLOUD_STORAGE);
    recorder.start();
    ASSERT_TRUE(client.turnUntil([&] { return recorder.isScheduled(); }));
    edit("Barn", getPort(wrong));
    EXPECT_FALSE(client.turnUntil([&] { return !recorder.isScheduled(); }, 5s)) << "for another name";
    edit("Barn", right.port());
    EXPECT_TRUE(client.turnUntil([&] { return right.accept(0); }));
}

TEST_F(HubCameraTest, WhatIsCompleteArrivesThoughSomebodyPullsThePlug) {
    AccountData::getInstance()->setRecordingStorage(2);
    subscribe("home_30_const");
    service.follow(R"({"do":"stores","refuse":[503]})");
    std::optional<RtspCamera> camera(std::in_place, std::vector<std::string>{"any", "admin", PASSWORD, "--snow"});
    EncryptVideoB2Client recorder(makeUrl(*camera), CAMERA, RecordingTarget::Place::CLOUD_STORAGE);
    recorder.start();
    ASSERT_TRUE(client.turnUntil([this] { return !service.entries(isEvent("store")).empty(); }, 60s));
    camera.reset();
    EXPECT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE));
}

TEST_F(HubCameraTest, TheServiceLearnsWhichCamerasWork) {
    GoogleDriveStorage::getInstance()->setStreamKeys(AccountData::getInstance()->getServerKey(), STREAM_KEY);
    std::optional<RtspCamera> camera(std::in_place, std::vector<std::string>{"any", "admin", PASSWORD});
    EncryptVideoB2Client recorder(makeUrl(*camera), CAMERA, RecordingTarget::Place::GOOGLE_DRIVE);
    recorder.start();
    ASSERT_TRUE(waitForFrame(FrameCommand::CAMERA_ACTIVITY));
    EXPECT_EQ(jsonToString(service.frames(FrameCommand::CAMERA_ACTIVITY)[0]["body"]),
              "[{\"camera_activity\":57,\"camera_id\":57,\"info\":\"{}\"}]\n");
    EXPECT_TRUE(client.turnUntil([&] { return recorder.isScheduled(); }));

    camera.reset();
    EXPECT_TRUE(client.turnUntil([&] { return !recorder.isScheduled(); }));
    client.turnFor(5s); // a few attempts
    EXPECT_EQ(service.frames(FrameCommand::CAMERA_ACTIVITY).size(), 1U);
    EXPECT_TRUE(waitForFrame(FrameCommand::CAMERA_ACTIVITY, 2));
}

} // namespace
