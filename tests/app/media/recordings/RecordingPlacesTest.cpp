#include "app/foundation/FileSystem.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/media/recordings/KnownRecordings.h"
#include "app/media/recordings/NetCameraEventsV3.h"
#include "app/media/recordings/NetCameraFileV3.h"
#include "app/media/recordings/RangeDownloads.h"
#include "app/media/recordings/RecordingAddress.h"
#include "app/net/EventCustonListenerManager.h"
#include "engine/platform/headless/ManualClock.h"
#include "tests/support/AccountTest.h"
#include "tests/support/RecordingStorage.h"

#include <gmock/gmock.h>

#include <fstream>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using namespace std::chrono_literals;
using Place = RecordingAddress::Place;

namespace {

constexpr int DEVICE = 9;

class RecordingPlacesTest : public AccountTest {
protected:
    RecordingPlacesTest() { account().setServerKey(RECORDING_SERVER_KEY); }

    void open(const std::string& baseUrl, const std::string& path, NetCameraFileV3::Reading reading = {}) {
        reader = createNetCameraFile(baseUrl, path, {downloads, known, RECORDING_FRAME_KEY}, std::move(reading));
    }

    std::vector<std::string> readAll() {
        std::vector<std::string> units;
        for (const auto end = std::chrono::steady_clock::now() + 60s;
             !reader->isExhausted() && std::chrono::steady_clock::now() < end;) {
            downloads.dispatch();
            while (const auto frame = reader->popFrame())
                units.push_back(frame->payload);
        }
        return units;
    }

    // What the device sends

    void reply(const std::string& about, const std::string& data = "", int source = DEVICE, int sequence = 0) {
        EventCustonServerFrame frame(FRAME_PLAIN, sequence, source, 7, FrameCommand::PLAYER_CAMERA_MEDIA, FRAME_REPLY,
                                     static_cast<char>(about.size()) + about + data);
        ovq::EventCustonListenerManager::getInstance()->dispatchFrame(frame);
    }

    void openDevice(NetCameraFileV3::Reading reading = {}) {
        connect();
        open("http://" + LocalStorageHost + ":9", "/a.fm", std::move(reading));
    }

    std::vector<std::string> sentBodies() {
        std::vector<std::string> bodies;
        for (const SentFrame& frame : sentFrames()) {
            if (frame.command != FrameCommand::PLAYER_CAMERA_CHANNEL)
                continue;
            EXPECT_EQ(frame.destination, DEVICE);
            bodies.push_back(frame.body);
        }
        return bodies;
    }

    static constexpr char HEADER_REPLY[] = R"({"command":5,"fileName":"a.fm"})";
    static constexpr char KEY_REPLY[] = R"({"command":4,"fileName":"a.fm","iskey":true})";
    static constexpr char PIECE_REPLY[] = R"({"command":4,"fileName":"a.fm","iskey":false})";
    static constexpr char LAST_REPLY[] = R"({"command":4,"fileName":"a.fm","iskey":false,"playend":1})";

    const std::vector<StreamFrame> frames = {{StreamFrame::KEY_FRAME, 0, "a key frame"},
                                             {StreamFrame::VIDEO, 100, "then a picture"},
                                             {StreamFrame::AUDIO, 200, "sound"},
                                             {StreamFrame::KEY_FRAME, 2000, "another"}};
    const std::string file = writeRecording(StreamHeader(), frames);
    const std::string header = file.substr(0, 708);
    const std::string keyFrame = file.substr(708, 32); // 9 bytes and the text, in whole blocks
    const std::string run = file.substr(740, 48);

    RangeDownloads downloads{1};
    KnownRecordings known;
    std::unique_ptr<NetCameraFileV3> reader;
};

TEST_F(RecordingPlacesTest, AreKnownByTheAddress) {
    const std::string own = "http://" + LocalStorageHost + ":7/x/b.fm";
    const std::string other = "http://" + LocalStorageHost + ":9/b.fm?x=/c";
    const struct {
        std::string url;
        std::optional<Place> place;
        std::string fileName;
    } cases[] = {
        {"https://storage.example/x/12_17.fm", Place::WEB, "12_17.fm"},
        {"http://storage.example:8080/b.fm;x", Place::WEB, "b.fm"},
        {own, Place::THIS_DEVICE, "b.fm"},
        {other, Place::OTHER_DEVICE, "b.fm"},
        {"http://" + LocalStorageHost + "/b.fm", Place::WEB, "b.fm"},
        {"file:///etc/passwd", std::nullopt, ""},
        {"storage.example/b.fm", std::nullopt, ""},
        {"http://storage.example", std::nullopt, ""},
        {"http:///b.fm", std::nullopt, ""},
        {"http://storage.example:/b.fm", std::nullopt, ""},
        {"http://storage.example:99999999999/b.fm", std::nullopt, ""},
        {"", std::nullopt, ""},
    };
    for (const auto& test : cases) {
        const auto address = RecordingAddress::parse(test.url);
        EXPECT_EQ(address ? std::optional(address->place) : std::nullopt, test.place) << test.url;
        if (address)
            EXPECT_EQ(address->fileName, test.fileName);
    }
}

TEST_F(RecordingPlacesTest, OwnFilesComeFromTheFolder) {
    makeDirectory(WritablePath + "storage");
    std::ofstream(WritablePath + "storage/a.fm", std::ios::binary) << file;
    open("http://" + LocalStorageHost + ":7", "/a.fm");
    EXPECT_THAT(readAll(), SizeIs(4));
    for (const char* path : {"/none.fm", "/", "/.."}) {
        open("http://" + LocalStorageHost + ":7", path);
        EXPECT_THAT(readAll(), IsEmpty());
    }
}

TEST_F(RecordingPlacesTest, ALineThatDropsMayComeBackWithinAMinute) {
    const struct {
        const char* name;
        int firstFailure;
        int failures;
        std::chrono::seconds time; // of each
        bool isSilent;
        std::size_t frames;
    } cases[] = {
        {"silent for 58 s", 1, 2, 29s, true, 4},
        {"silent for 87 s", 0, 3, 29s, true, 0},
        {"unreachable for 56 s", 1, 4, 14s, false, 4},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        engine::ManualClock clock(engine::Clock::getInstance().now());
        RecordingStorage storage;
        storage.add("/a.fm", file);
        storage.setFault("/a.fm", [&](int request) {
            if (request < test.firstFailure || request >= test.firstFailure + test.failures)
                return "";
            clock.advance(test.time);
            std::this_thread::sleep_for(test.isSilent ? 3s : 0s); // the reader waits for one
            return " ";
        });
        open(storage.url(), "/a.fm");
        EXPECT_THAT(readAll(), SizeIs(test.frames));
        EXPECT_TRUE(reader->isExhausted());
        reader.reset();
    }
}

TEST_F(RecordingPlacesTest, WhoeverGivesUpAFileLeavesItsWorkerToOthers) {
    RecordingStorage storage;
    storage.add("/a.fm", file);
    storage.setFault("/silent", [](int) {
        std::this_thread::sleep_for(3s);
        return " ";
    });
    for (int i = 0; i < 6; ++i) {
        open(storage.url(), "/silent");
        std::this_thread::sleep_for(5ms);
    }
    const auto turn = std::chrono::steady_clock::now();
    open(storage.url(), "/a.fm");
    EXPECT_THAT(readAll(), SizeIs(4));
    EXPECT_LT(std::chrono::steady_clock::now() - turn, 2500ms);
}

TEST_F(RecordingPlacesTest, OtherDevicesSendTheirFiles) {
    openDevice({.second = 5, .fastStep = 0, .onPicture = nullptr});
    EXPECT_THAT(sentBodies(),
                ElementsAre("{\"command\":1,\"fastSec\":0,\"fileName\":\"a.fm\",\"isp2p\":false,\"offset\":5}\n"));
    reply(KEY_REPLY, keyFrame);
    EXPECT_FALSE(reader->popFrame()) << "nobody could decode it yet";
    EXPECT_THAT(sentBodies(), ElementsAre("{\"command\":9,\"fileName\":\"a.fm\",\"isp2p\":false}\n",
                                          "{\"command\":7,\"fileName\":\"a.fm\",\"isp2p\":false}\n"));
    reply(HEADER_REPLY, header);
    for (std::size_t start = 0; start < run.size(); start += 7)
        reply(PIECE_REPLY, run.substr(start, 7));
    reply(R"({"command":4,"fileName":"b.fm","iskey":true})", keyFrame);
    reply(KEY_REPLY, keyFrame, DEVICE + 1);
    EXPECT_TRUE(reader->isReading());
    reply(LAST_REPLY);
    EXPECT_FALSE(reader->isReading());
    EXPECT_THAT(readAll(), ElementsAre("a key frame", "then a picture", "sound"));
    EXPECT_THAT(sentBodies(), IsEmpty()) << "one sign of life each two seconds";
    reader.reset();
    EXPECT_THAT(sentBodies(), ElementsAre("{\"command\":2,\"fileName\":\"a.fm\",\"isp2p\":false}\n"));
}

TEST_F(RecordingPlacesTest, AbsentDevicesAndDamagedRepliesEndTheReading) {
    openDevice();
    reply("{}", "", SERVER_ADDR_ID, 1'000'000);
    EXPECT_TRUE(reader->isReading()) << "meant for another request";
    reply(HEADER_REPLY, std::string(708, 'x'));
    EXPECT_FALSE(reader->isReading());

    int sequence = 0;
    LinuxNetMgr::getInstance()->sendFrame(FrameCommand::HEART_BEAT, FRAME_REQUEST, "{}", FRAME_PLAIN, -1, &sequence);
    open("http://" + LocalStorageHost + ":9", "/a.fm");
    reply("{}", "", SERVER_ADDR_ID, sequence + 1);
    EXPECT_FALSE(reader->isReading());
}

TEST_F(RecordingPlacesTest, ARefusalWithoutTheRequestsNumberEndsOnlyTheOldestThatWaits) {
    openDevice();
    const auto playing = std::move(reader);
    reply(HEADER_REPLY, header);
    open("http://" + LocalStorageHost + ":9", "/b.fm");
    const auto next = std::move(reader);
    open("http://" + LocalStorageHost + ":9", "/c.fm");
    const auto refuse = [this](const NetCameraFileV3& refused) {
        AccountTest::reply(FrameCommand::PLAYER_CAMERA_CHANNEL, 1'000'000, "{}");
        for (int i = 0; i < 5000 && refused.isReading(); ++i) {
            std::this_thread::sleep_for(1ms);
            ovq::EventCustonListenerManager::getInstance()->updateData(0);
        }
        EXPECT_FALSE(refused.isReading());
    };
    refuse(*next);
    EXPECT_TRUE(reader->isReading());
    refuse(*reader);
    EXPECT_TRUE(playing->isReading());
}

TEST_F(RecordingPlacesTest, SilentDevicesAreAskedOnceMore) {
    openDevice();
    reply(HEADER_REPLY, header);
    reply(KEY_REPLY, keyFrame);
    reply(KEY_REPLY, file.substr(788));
    sentBodies();
    account().update(31);
    EXPECT_THAT(sentBodies(),
                ElementsAre("{\"command\":1,\"fastSec\":0,\"fileName\":\"a.fm\",\"isp2p\":false,\"offset\":2}\n"));
    account().update(31);
    EXPECT_FALSE(reader->isReading());
}

TEST_F(RecordingPlacesTest, OtherDevicesAreAskedForTheNextFileShortlyBeforeTheEnd) {
    connect();
    RecordingFileData first;
    first.end = 7000;
    first.baseUrl = "http://" + LocalStorageHost + ":9";
    first.filePath = "/a.fm";
    first.storageType = "localStrage";
    RecordingFileData next = first;
    next.filePath = "/b.fm";
    next.start = 7000;
    next.end = 14'000;
    NetCameraEventsV3& recordings = *NetCameraEventsV3::getInstance();
    recordings.setFrameKey(RECORDING_FRAME_KEY);
    recordings.play(std::make_shared<const RecordingList>(RecordingList{first, next}), 0, 0);
    reply(HEADER_REPLY, header);
    sentBodies();
    StreamFrame frame;
    const auto askedAfter = [&](const std::string& unit) {
        reply(KEY_REPLY, unit);
        EXPECT_LT(recordings.readFrame(frame), NetCameraEventsV3::ReadResult::WAITING);
        recordings.dispatchFinishedRequests();
        return sentBodies();
    };
    EXPECT_THAT(askedAfter(keyFrame), IsEmpty()) << "7 seconds are left";
    EXPECT_THAT(askedAfter(file.substr(788)),
                ElementsAre("{\"command\":1,\"fastSec\":0,\"fileName\":\"b.fm\",\"isp2p\":false,\"offset\":0}\n"));
    recordings.releaseAll();
}

TEST_F(RecordingPlacesTest, OtherDevicesSendPictures) {
    std::vector<std::string> pictures;
    const auto note = [&pictures](const auto& picture) {
        pictures.push_back(picture ? picture->frame.payload : "none");
    };
    openDevice({.second = 2, .fastStep = 0, .onPicture = note});
    EXPECT_THAT(sentBodies(),
                ElementsAre("{\"command\":8,\"fastSec\":90,\"fileName\":\"a.fm\",\"isp2p\":false,\"offset\":2}\n"));
    reply(R"({"command":6,"fileName":"a.fm","iskey":true})", keyFrame);
    open("http://" + LocalStorageHost + ":9", "/a.fm", {.second = 3, .fastStep = 0, .onPicture = note});
    reply(R"({"command":2,"fileName":"a.fm","bGetMotion":1})");
    EXPECT_FALSE(reader->isReading());
    EXPECT_THAT(pictures, ElementsAre("a key frame", "none"));
}

} // namespace
