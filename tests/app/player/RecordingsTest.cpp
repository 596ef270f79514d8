#include "app/foundation/FileSystem.h"
#include "app/foundation/NativeProxy.h"
#include "app/foundation/SGTime.h"
#include "app/net/ConnectionValues.h"
#include "app/player/timeline/ScrollCell.h"
#include "app/player/timeline/SegmentWindow.h"
#include "app/ui/BaseLayout.h"
#include "app/ui/Pages.h"
#include "engine/core/DesktopKeys.h"
#include "tests/support/CameraStream.h"
#include "tests/support/HomeTest.h"
#include "tests/support/RecordingStorage.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <fstream>

using namespace engine;
using namespace std::chrono_literals;

namespace {

constexpr int FRONT_DOOR = 57;
constexpr int DRIVEWAY = 60;

/// Somebody looks through what the front door's camera recorded.
class RecordingsTest : public HomeTest {
protected:
    RecordingsTest() {
        host().clock().set(std::chrono::time_point_cast<std::chrono::microseconds>(std::chrono::system_clock::now()));
        service.follow(R"({"do":"mark recordings"})");
    }

    static std::int64_t now() { return nowMillis() / 1000; }

    /// The moment that a recorded picture stands for: a cell for each bit along its lower edge. 0 for live pictures.
    std::int64_t getPictureTime() {
        const std::vector<Color4B> screen = surface().readPicture();
        std::int64_t second = 0;
        for (int cell = 0; cell < 32; ++cell) {
            const Color4B color = screen[466 * 640 + 20 * cell + 10];
            if (std::abs(color.r - color.g) > 40 || (color.r > 60 && color.r < 190))
                return 0;
            second = 2 * second + (color.r >= 190 ? 1 : 0);
        }
        return second;
    }
    /// 0 for another text.
    static std::int64_t toTime(const std::string& text) {
        std::tm time{};
        const char* end = strptime(text.c_str(), "%m/%d/%y %H:%M:%S", &time);
        time.tm_isdst = -1;
        return end && *end == 0 ? std::mktime(&time) : 0;
    }
    /// Over the picture.
    static std::int64_t getShownTime() {
        for (const std::string& text : texts())
            if (const std::int64_t time = toTime(text))
                return time;
        return 0;
    }
    /// What plays is what the page says.
    bool plays(std::int64_t from, std::int64_t to) {
        return turnUntil(
            [&] {
                const std::int64_t second = getPictureTime();
                return second >= from && second <= to && std::abs(getShownTime() - second) <= 1;
            },
            100s);
    }
    void open(std::int64_t second, int camera = FRONT_DOOR) {
        openRecording(account->getCameraById(camera), second * 1000);
    }
    void answer(FrameCommand command, const std::string& change) {
        service.follow(answerTo(command, R"("change":{)" + change + "}"));
    }
    /// In place of what the service has noticed, which at night is little.
    void listEvent(std::int64_t second) {
        answer(FrameCommand::EVENT_GET_LIST,
               R"("eventList":[{"id":1,"name":"motion","unixTimeStamp":)" + std::to_string(second) + "}]");
    }
    /// Makes a recording with a key frame a second; gives the name of its file.
    std::string keep(int width, int seconds) {
        const CameraStream stream(
            {.width = width, .pictures = 5 * seconds, .picturesPerSecond = 5, .keyFrameDistance = 5, .sampleRate = 0});
        const std::string name = std::to_string(width);
        makeDirectory(WritablePath + "storage");
        std::ofstream(WritablePath + "storage/" + name, std::ios::binary)
            << writeRecording(stream.header, stream.frames, account->getServerKey(), account->getStreamKey());
        return name;
    }
    /// In place of what the camera recorded. This device keeps the files.
    struct OwnRecording {
        std::int64_t start = 0; // in seconds, like the next
        std::int64_t end = 0;
        std::string file;
        std::int64_t expiry = 0; // in seconds; 0 where it isn't known
    };
    static MYJson::Value describe(const OwnRecording& recording) {
        MYJson::Value item;
        item["start_time"] = static_cast<MYJson::Int64>(recording.start * 1000);
        item["end_time"] = static_cast<MYJson::Int64>(recording.end * 1000);
        item["expired_time"] = static_cast<MYJson::Int64>(recording.expiry * 1000);
        item["storage_type"] = "localStrage";
        item["bucket"] = "devices.localhost:" + std::to_string(getClientAddrId());
        item["filename"] = recording.file;
        return item;
    }
    void list(const std::vector<OwnRecording>& recordings) {
        MYJson::Value items(MYJson::arrayValue);
        for (const OwnRecording& recording : recordings)
            items.append(describe(recording));
        answer(FrameCommand::RECORDING_LIST, R"("data":{"Items":)" + jsonToString(items) + "}");
    }
};

/// A camera that records now and then. The test itself lists its recordings for the page, when it likes.
class FewRecordingsTest : public RecordingsTest {
protected:
    FewRecordingsTest() { service.follow(answerTo(FrameCommand::RECORDING_LIST, R"("silent":true)")); }

    void answerLists() {
        const ServiceProcess::Entries requests = service.frames(FrameCommand::RECORDING_LIST);
        for (; answered < requests.size(); ++answered) {
            MYJson::Value reply = requests[answered]["body"];
            MYJson::Value& items = reply["data"]["Items"] = MYJson::arrayValue;
            for (const OwnRecording& recording : recordings)
                if (recording.start * 1000 >= jsonInt64(reply, "start") &&
                    recording.start * 1000 <= jsonInt64(reply, "end") && items.size() < jsonUint(reply, "Limit"))
                    items.append(describe(recording));
            reply["status"] = 1;
            receive(FrameCommand::RECORDING_LIST, FRAME_REPLY, jsonToString(reply));
        }
    }
    bool waitFor(const std::function<bool()>& condition) {
        return turnUntil([&] {
            answerLists();
            return condition();
        });
    }
    /// More than its first moment, which the page names before it has a picture.
    bool shows(const OwnRecording& recording) {
        return waitFor([&] { return getShownTime() > recording.start && getShownTime() <= recording.end; });
    }
    bool returnsToLive() {
        return waitFor([] { return now() - getShownTime() < 5 && !isShown("Standby"); });
    }
    static bool isWaiting(const Node& node) {
        return node.getChildByName(LoadingLayer::NAME) ||
               std::ranges::any_of(node.getChildren(), [](const Node* child) { return isWaiting(*child); });
    }
    void pass(int seconds) {
        for (int i = 0; i < seconds; i += 5) {
            host().clock().advance(5s);
            host().refresh();
        }
    }
    /// The beginning of the shown one.
    void pickHour() {
        tap({224, 35});
        host().refresh();
        tapText("DONE");
    }
    /// Nothing runs out meanwhile.
    void moveClock(std::chrono::seconds time) { host().clock().set(host().clock().now() + time); }

    std::vector<OwnRecording> recordings; // the earliest first
    std::size_t answered = 0;
};

} // namespace

TEST_F(RecordingsTest, EventLeadsToItsMoment) {
    signIn();
    openCameraEvents(account->getCameraById(FRONT_DOOR));
    // The recordings of the last minutes may still be on their way.
    const auto findEvent = [] {
        const std::vector<std::string> shown = texts();
        const auto isRecorded = [](const std::string& text) { return toTime(text) > 0 && toTime(text) < now() - 180; };
        const auto event = std::ranges::find_if(shown, isRecorded);
        return event == shown.end() ? "" : *event;
    };
    ASSERT_TRUE(turnUntil([&] { return !findEvent().empty(); }));
    const std::string shown = findEvent();
    const std::int64_t event = toTime(shown);
    tapText(shown);
    EXPECT_TRUE(plays(event, event + 20));
}

TEST_F(RecordingsTest, WhatHappensNowIsShownOnceItIsRecorded) {
    signIn();
    // It isn't listed when the page first asks, for the earliest recording and for the latest ones.
    const std::int64_t event = now() - 65;
    service.follow(answerTo(FrameCommand::RECORDING_LIST, R"("change":{"data":{"Items":[]}},"times":2)"));
    open(event);
    EXPECT_TRUE(waitForText("Recording"));
    EXPECT_TRUE(plays(event, event + 20));
    EXPECT_FALSE(isShown("Recording"));

    answer(FrameCommand::RECORDING_LIST, R"("data":{"Items":[]})");
    open(now() - 5, DRIVEWAY);
    ASSERT_TRUE(waitForText("Recording"));
    for (int i = 0; i < 24; ++i) {
        host().clock().advance(5s);
        host().refresh();
    }
    EXPECT_TRUE(waitForText("Standby")); // it never came
}

TEST_F(RecordingsTest, WaitsForTheRestOfWhatHappensNow) {
    signIn();
    // The camera has just ended one recording and begun another.
    const std::int64_t event = now() - 20;
    list({{event - 9, event + 1, "none"}});
    open(event);
    ASSERT_TRUE(waitForText("Recording"));
    host().refresh(30);
    EXPECT_TRUE(isShown("Recording"));
    list({{event - 9, event + 1, "none"}, {event + 1, event + 17, "none"}});
    EXPECT_TRUE(turnUntil([] { return !isShown("Recording"); }));

    // Whoever comes there in another way waits as well.
    const std::int64_t next = now() - 5;
    listEvent(next);
    list({{next - 9, next + 1, keep(320, 10)}});
    open(next - 5, DRIVEWAY);
    EXPECT_TRUE(waitForText("Recording"));
}

TEST_F(RecordingsTest, AClipEndsWhereThePicturesChangeTheirSize) {
    struct Album : NativeProxy {
        Album() { setInstance(this); }
        ~Album() override { setInstance(nullptr); }
        void saveToPhotoAlbum(const std::string& /*path*/) override { hasClip = true; }
        bool hasClip = false;
    } album;
    signIn();
    const std::string small = keep(320, 60);
    const std::string large = keep(640, 60);
    const std::int64_t start = now() - 3600;
    std::vector<OwnRecording> recordings;
    for (int minute = 0; minute < 40; ++minute)
        recordings.push_back({start + minute * 60, start + minute * 60 + 60, minute < 5 ? small : large});
    list(recordings);
    open(start);
    // Until then the page shows the present time.
    ASSERT_TRUE(turnUntil([&] { return getShownTime() > start && getShownTime() < start + 60; }));
    tap({310, 35});
    host().refresh();
    tapText("10 seconds");
    ASSERT_TRUE(turnUntil([&] { return getShownTime() > start + 40; }));
    tap({416, 35});
    host().refresh();
    tapText("OK");
    ASSERT_TRUE(turnUntil([&album] { return album.hasClip; }));
    EXPECT_LT(getShownTime(), start + 400);
}

TEST_F(RecordingsTest, TimeLineTurnsThePicturesOfACameraThatHangsUpsideDown) {
    const std::function<bool(const Node&)> hasTurnedPicture = [&](const Node& node) {
        return (dynamic_cast<const ScrollCell*>(node.getParent()) && node.getRotation() == 180) ||
               std::ranges::any_of(node.getChildren(), [&](const Node* child) { return hasTurnedPicture(*child); });
    };
    signIn();
    CameraRecord camera = account->getCameraById(FRONT_DOOR);
    camera.parameters.isFlipped = true;
    listEvent(now() - 600);
    openLiveView(camera);
    EXPECT_TRUE(turnUntil([&] { return hasTurnedPicture(*screen()); }));
    receive(FrameCommand::CAMERA_CHANGED, FRAME_REQUEST, R"({"id":57,"parameters":"{\"is_live\":1}"})");
    host().refresh(2);
    EXPECT_FALSE(hasTurnedPicture(*screen()));
}

TEST_F(RecordingsTest, TimeLineLeadsToOtherMoments) {
    signIn();
    const std::int64_t start = now() - 3600;
    open(start);
    ASSERT_TRUE(plays(start, start + 20));

    press({200, 300});
    dragBy({0, 30}, 10);
    host().refresh(40);
    dragBy({});
    EXPECT_TRUE(plays(start - 2020, start - 1980)); // the picture of the moment
    lift();
    EXPECT_TRUE(plays(start - 1979, start - 1900));
}

TEST_F(RecordingsTest, GoesOnWhenTheLiveStreamHasEnded) {
    signIn();
    const std::int64_t start = now() - 3600;
    open(start);
    ASSERT_TRUE(plays(start, start + 20));
    service.follow(pushOf(FrameCommand::RELAY_CONTROL, R"("body":{"cameraId":57,"signal":1})"));
    EXPECT_TRUE(plays(getShownTime() + 3, start + 60));
}

// The page asks for two hours at a time; of recordings of a minute, one reaches from each two hours into the next.

TEST_F(RecordingsTest, PlaysTheMomentWhereAListBegins) {
    signIn();
    const std::int64_t start = (now() - 86'400) / 60 * 60 + 44; // its recording began five seconds before
    open(start);
    EXPECT_TRUE(plays(start, start + 20));
}

TEST_F(RecordingsTest, GoesOnWithTheNextList) {
    signIn();
    const std::int64_t end = now() - 7200; // of a list
    open(end - 100);
    ASSERT_TRUE(plays(end - 100, end));
    tap({310, 35});
    host().refresh();
    tapText("10 seconds");
    ASSERT_TRUE(turnUntil([&] { return getShownTime() > end + 60; }, 60s));
    EXPECT_LT(getShownTime(), end + 600);
}

TEST_F(RecordingsTest, TimeLineEndsWithTheLivePicture) {
    signIn();
    open(now() - 3600);
    ASSERT_TRUE(turnUntil([this] { return getPictureTime() > 0; }));
    press({200, 600});
    dragBy({0, -60}, 20);
    lift();
    // Already before there is a picture.
    ASSERT_TRUE(waitForText("Connecting..."));
    EXPECT_LT(now() - getShownTime(), 5);
    EXPECT_TRUE(turnUntil([this] { return getPictureTime() == 0 && now() - getShownTime() < 5; }));
}

TEST_F(RecordingsTest, PlaysWhatHasJustHappenedOnceItIsListed) {
    signIn();
    const std::string file = keep(320, 60);
    const auto pass = [this](int seconds) { // with the page's requests, and the answers to them
        for (int i = 0; i < seconds; i += 5) {
            host().clock().advance(5s);
            const auto end = std::chrono::steady_clock::now() + 50ms;
            turnUntil([&end] { return std::chrono::steady_clock::now() > end; });
        }
    };
    const struct {
        int camera;
        int watched;                               // seconds: a later moment belongs to another list
        std::vector<std::pair<int, int>> recorded; // from the moment on that the user looks for
        bool plays;
    } cases[] = {
        {FRONT_DOOR, 5, {{-20, 40}}, true},
        {DRIVEWAY, 105, {{-20, 40}}, true},
        {FRONT_DOOR, 5, {{-80, -20}, {40, 100}}, false}, // before and after it
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(&test - cases);
        list({});
        openLiveView(account->getCameraById(test.camera));
        pass(test.watched);
        press({200, 300});
        dragBy({0, 9}); // a minute
        host().refresh(40);
        dragBy({});
        lift();
        ASSERT_TRUE(waitForText("Standby"));
        const std::int64_t moment = getShownTime();
        EXPECT_NEAR(moment, now() - 60, 5);

        std::vector<OwnRecording> recordings;
        for (const auto& [start, end] : test.recorded)
            recordings.push_back({moment + start, moment + end, file});
        list(recordings);
        pass(150);
        const std::int64_t shown = getShownTime();
        EXPECT_EQ(turnUntil([shown] { return getShownTime() > shown; }, 3s), test.plays);
        EXPECT_EQ(isShown("Standby"), !test.plays);
    }
}

TEST_F(RecordingsTest, SaysWhyThereIsNoPicture) {
    signIn();
    const std::int64_t moment = now() - 7200;
    const std::string second = std::to_string(moment);
    answer(FrameCommand::EVENT_GET_LIST, R"("eventList":[])");
    answer(FrameCommand::RECORDING_LIST, R"("data":{"Items":[]})");
    open(moment);
    EXPECT_TRUE(waitForText("Standby"));

    answer(FrameCommand::EVENT_GET_LIST,
           R"("eventList":[{"id":1,"name":"camera offline","unixTimeStamp":)" + second + "}]");
    open(moment + 60, DRIVEWAY); // to which no late answer for the other belongs
    EXPECT_TRUE(waitForText("Offline"));

    answer(FrameCommand::RECORDING_LIST, R"("data":{"Items":[{"start_time":)" + second + R"(000,"end_time":)" + second +
                                             R"(999,"expired_time":)" + second +
                                             R"(000,"camera_id":57,"bucket":"gone","filename":"gone"}]})");
    open(moment);
    EXPECT_TRUE(waitForText("Expired"));
}

TEST_F(FewRecordingsTest, LeadToTheLivePicture) {
    signIn();
    const std::string file = keep(320, 2);
    constexpr int HOUR = 3600;
    const struct {
        std::vector<int> recorded; // so many seconds ago
        int wait;                  // for the first list
    } cases[] = {
        {{HOUR}, 150}, // by then the page looks for later ones
        {{600 * HOUR, 9 * HOUR, 9 * HOUR - 10, 3 * HOUR}, 0},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(&test - cases);
        recordings.clear();
        for (const int age : test.recorded)
            recordings.push_back({now() - age, now() - age + 2, file});
        answerLists();
        const std::size_t before = answered;
        open(recordings[0].start);
        pass(test.wait);
        for (const OwnRecording& recording : recordings)
            EXPECT_TRUE(shows(recording));
        EXPECT_TRUE(returnsToLive());
        EXPECT_LT(answered - before, 60);
    }
}

TEST_F(FewRecordingsTest, LeadToTheLivePictureWithoutAnAnswer) {
    signIn();
    recordings = {{now() - 3600, now() - 3598, keep(320, 2)}};
    open(recordings[0].start);
    ASSERT_TRUE(shows(recordings[0]));
    tap({310, 35}); // while the user thinks about the speed
    const auto hasAsked = [this] {
        return service.frames(FrameCommand::RECORDING_LIST).back()["body"]["tag"] == SegmentWindow::NEXT_TAG;
    };
    ASSERT_TRUE(turnUntil(hasAsked, 20s));
    pass(25);
    EXPECT_LT(now() - getShownTime(), 60);
    tapText("10 seconds");
    host().refresh(2);
    EXPECT_FALSE(isShown("Standby"));
}

TEST_F(FewRecordingsTest, LeadToNoPictureOfACameraThatIsOff) {
    signIn();
    recordings = {{now() - 3600, now() - 3598, keep(320, 2)}};
    open(recordings[0].start);
    receive(FrameCommand::CAMERA_CHANGED, FRAME_REQUEST, R"({"id":57,"parameters":"{\"is_live\":0}"})");
    ASSERT_TRUE(shows(recordings[0]));
    ASSERT_TRUE(waitFor([] { return isShown("The camera is off, do you want to turn on now?"); }));
    EXPECT_FALSE(isWaiting(*screen()));
}

TEST_F(FewRecordingsTest, NextLeadsFromNothingToTheLivePicture) {
    BaseLayout::listenToKeys();
    signIn();
    open(now() - 3 * 3600);
    ASSERT_TRUE(waitFor([] { return isShown("Standby"); }));
    surface().keyReleased(desktop_keys::FULL_SCREEN);
    host().refresh(2);
    tap({40, 398});
    EXPECT_TRUE(returnsToLive());
}

TEST_F(FewRecordingsTest, EndWithAnEventOfWhichThereIsNoMore) {
    signIn();
    recordings = {{now() - 60, now() - 50, keep(320, 5)}};
    answer(FrameCommand::EVENT_GET_LIST,
           R"("eventList":[{"id":1,"name":"motion","unixTimeStamp":)" + std::to_string(now() - 49) + "}]");
    open(recordings[0].start);
    ASSERT_TRUE(waitFor([] { return isShown("Recording"); }));
    pass(120);
    EXPECT_TRUE(returnsToLive());
}

TEST_F(FewRecordingsTest, BeginWithThePictureOfAnAlarm) {
    signIn();
    const std::string picture = keep(640, 1);
    const std::string film = keep(320, 60);
    for (const bool hasFilms : {false, true}) {
        SCOPED_TRACE(hasFilms);
        const std::int64_t event = now() - 3;
        recordings = {{event + 1, event + 1, picture}};
        if (hasFilms)
            recordings.insert(recordings.begin(), {event - 5000, event - 4940, film});
        open(event, hasFilms ? FRONT_DOOR : DRIVEWAY);
        ASSERT_TRUE(waitFor([] { return isShown("Image"); }));
        const std::int64_t shown = now();
        ASSERT_TRUE(waitFor([shown] { return now() - shown > 3; }));
        EXPECT_TRUE(isShown("Image"));
        if (!hasFilms) {
            EXPECT_TRUE(returnsToLive());
            EXPECT_LT(now() - shown, 10);
            EXPECT_FALSE(isShown("Image"));
            continue;
        }
        pass(30);
        EXPECT_TRUE(isShown("Image")) << "until the film has come";
        recordings.insert(recordings.end() - 1, {event - 20, event + 40, film});
        EXPECT_TRUE(waitFor([event] { return getShownTime() > event + 2; }));
        EXPECT_LT(getShownTime(), event + 10);
        EXPECT_FALSE(isShown("Image"));
    }
}

// With an alarm, a camera that records only movement begins a new recording at the next key frame. The service knows of
// the one before long before it knows of the alarm's own.
TEST_F(FewRecordingsTest, ShowAnAlarmOnceThereIsMoreThanWhatLedToIt) {
    signIn();
    const std::string picture = keep(640, 1);
    const std::string before = keep(320, 11);
    const std::string film = keep(400, 16);
    for (const bool hasPicture : {false, true}) {
        SCOPED_TRACE(hasPicture);
        const std::int64_t event = now();
        recordings = {{event - 5000, event - 4989, before}};
        if (hasPicture)
            recordings.push_back({event, event, picture});
        open(event, hasPicture ? FRONT_DOOR : DRIVEWAY);
        const std::string awaited = hasPicture ? "Image" : "Recording";
        ASSERT_TRUE(waitFor([&awaited] { return isShown(awaited); }));
        recordings.insert(recordings.begin() + 1, {event - 7, event + 4, before});
        pass(20);
        const std::size_t known = answered;
        ASSERT_TRUE(waitFor([this, known] { return answered > known; }));
        host().refresh(10);
        EXPECT_TRUE(isShown(awaited));
        recordings.push_back({event + 4, event + 20, film});
        pass(10);
        EXPECT_TRUE(waitFor([event] { return getShownTime() >= event && getShownTime() < event + 4; }));
        EXPECT_TRUE(waitFor([event] { return getShownTime() > event + 5; }));
        EXPECT_FALSE(isShown(awaited));
    }
}

TEST_F(FewRecordingsTest, ShowTheFilmOfAnAlarmThatOthersFollow) {
    signIn();
    const std::string picture = keep(640, 1);
    const std::int64_t event = now() - 10;
    recordings = {
        {event - 5000, event - 4989, keep(320, 11)}, {event, event, picture}, {event + 8, event + 8, picture}};
    open(event);
    ASSERT_TRUE(waitFor([] { return isShown("Image"); }));
    pass(20);
    recordings.insert(recordings.begin() + 2, {event + 3, event + 17, keep(400, 14)});
    recordings.push_back({event + 20, event + 20, picture});
    pass(10);
    EXPECT_TRUE(waitFor([event] { return getShownTime() > event + 4 && !isShown("Image"); }));
}

// Somebody still moves before the camera.
TEST_F(FewRecordingsTest, LeaveOutNothingThatWasBeingRecordedWhenThePageOpened) {
    signIn();
    const std::string film = keep(320, 8);
    const std::int64_t event = now() - 26;
    recordings = {
        {event - 5000, event - 4984, film}, {event - 2, event + 14, film}, {event + 16, event + 16, keep(640, 1)}};
    open(event);
    ASSERT_TRUE(waitFor([event] { return getShownTime() > event + 1; }));
    moveClock(8s);
    recordings.push_back({event + 18, event + 38, film});
    recordings.push_back({event + 38, event + 54, film});
    ASSERT_TRUE(waitFor([event] { return getShownTime() > event + 18; }));
    EXPECT_LT(getShownTime(), event + 38);
}

TEST_F(FewRecordingsTest, ShowTheWholeMinuteOfAnAlarmWithAClip) {
    signIn();
    const std::string minute = keep(320, 10);
    const std::string clip = keep(640, 3);
    const std::int64_t start = now() - 3600;
    recordings = {{start, start + 10, minute}, {start + 2, start + 5, clip}, {start + 10, start + 20, minute}};
    open(start + 2);
    EXPECT_TRUE(waitFor([start] { return getShownTime() > start + 5; }));
    EXPECT_LT(getShownTime(), start + 10);

    recordings[0].expiry = recordings[2].expiry = start; // the clip is kept for longer
    open(start + 2, DRIVEWAY);
    EXPECT_TRUE(shows(recordings[1]));
}

TEST_F(FewRecordingsTest, ShowAPictureOnceThoughItsFilmHasExpired) {
    signIn();
    const std::string picture = keep(640, 1);
    const std::int64_t alarm = now() - 3600;
    for (const int begin : {-20, 2}) { // of the film
        SCOPED_TRACE(begin);
        recordings = {{alarm, alarm, picture}, {alarm + begin, alarm + 60, "gone", alarm}};
        std::ranges::sort(recordings, {}, &OwnRecording::start);
        open(alarm, begin < 0 ? FRONT_DOOR : DRIVEWAY);
        ASSERT_TRUE(waitFor([] { return isShown("Image"); }));
        EXPECT_TRUE(waitFor([] { return !isShown("Image"); }));
    }
}

TEST_F(FewRecordingsTest, GoOnAfterAPictureWhoseFilmHasExpired) {
    signIn();
    const std::int64_t alarm = now() - 5 * 3600;
    const std::int64_t next = now() - 2 * 3600;
    recordings = {
        {alarm - 1, alarm + 15, "gone", alarm}, {alarm, alarm, keep(640, 1)}, {next, next + 10, keep(320, 10)}};
    open(alarm);
    ASSERT_TRUE(waitFor([] { return isShown("Image"); }));
    EXPECT_TRUE(shows(recordings.back()));
}

TEST_F(FewRecordingsTest, LeadToTheLivePictureAfterAnAlarmsOnlyClip) {
    signIn();
    const std::int64_t alarm = now() - 10;
    recordings = {{alarm - 4, alarm + 5, keep(320, 9)}};
    open(alarm);
    ASSERT_TRUE(shows(recordings[0]));
    EXPECT_TRUE(returnsToLive());
    EXPECT_LT(now() - alarm, 60);
}

TEST_F(FewRecordingsTest, MayStillComeForADateThatHasJustBeen) {
    ::setenv("TZ", "UTC", 1); // elsewhere hours may begin between those of the clock
    signIn();
    const std::int64_t hour = now() / 3600 * 3600;
    host().clock().set(Clock::TimePoint(std::chrono::seconds(hour + 60)));
    open(hour + 7);
    ASSERT_TRUE(waitFor([] { return isShown("Recording"); }));
    pickHour();
    EXPECT_TRUE(waitFor([] { return isShown("Standby"); })); // most cameras don't record all the time
    recordings = {{hour - 30, hour + 30, keep(320, 60)}};
    pass(60);
    EXPECT_TRUE(shows(recordings[0]));
}

TEST_F(FewRecordingsTest, EndWhereTheRestHasExpired) {
    signIn();
    const std::string file = keep(320, 2);
    const std::int64_t start = now() - 3600;
    recordings = {
        {start - 7200, start - 7198, keep(640, 8)}, {start, start + 2, file}, {start + 2, start + 4, file, now() + 13}};
    open(start - 7200);
    ASSERT_TRUE(waitFor([this] { return answered > 5; }));
    pass(15);
    EXPECT_TRUE(waitFor([] { return isShown("Expired"); }));
}

TEST_F(FewRecordingsTest, AreWithinReachForTwoHoursFromTheLivePicture) {
    const auto expectSliderUpToNow = [] {
        std::vector<std::int64_t> ends;
        for (const std::string& text : texts())
            if (text.find('\n') != std::string::npos)
                ends.push_back(toTime(text));
        ASSERT_EQ(ends.size(), 2);
        EXPECT_NEAR(ends[0], now() - 7200, 3);
        EXPECT_NEAR(ends[1], now(), 3);
    };
    BaseLayout::listenToKeys();
    signIn();
    const std::string file = keep(320, 60);
    const std::int64_t middle = now() + 10 * 60; // of the last two hours, once the page has been open for 70 minutes
    recordings = {{middle - 40 * 60, middle - 39 * 60, file}, {middle - 30, middle + 30, file}};
    openLiveView(account->getCameraById(DRIVEWAY));
    ASSERT_TRUE(waitFor([this] { return answered > 5; }));
    moveClock(70min);
    surface().keyReleased(desktop_keys::FULL_SCREEN);
    host().refresh(70);
    expectSliderUpToNow();
    tap({103, 569}); // its middle
    EXPECT_TRUE(shows(recordings[1]));

    tap({40, 228});
    ASSERT_TRUE(returnsToLive());
    tap({40, 740}); // what was before
    EXPECT_TRUE(shows(recordings[0]));
    expectSliderUpToNow();
}

TEST_F(FewRecordingsTest, LetTheTimeLinePassWhereTwoHoursBeginWithNone) {
    BaseLayout::listenToKeys();
    signIn();
    const std::string file = keep(320, 60);
    const std::int64_t first = now() - 3 * 3600; // the page's lists begin each two hours, this one an hour earlier
    recordings = {{first - 7200, first - 7140, file}, {first, first + 60, file}};
    open(first);
    ASSERT_TRUE(shows(recordings[1]));
    press({200, 300});
    dragBy({0, 30}, 10);
    host().refresh(40);
    dragBy({});
    lift();
    host().refresh(2);
    EXPECT_TRUE(isShown("Standby"));
    EXPECT_NEAR(getShownTime(), first - 2000, 100);

    // The button leads to whatever there is.
    surface().keyReleased(desktop_keys::FULL_SCREEN);
    host().refresh(2);
    tap({40, 740});
    EXPECT_TRUE(shows(recordings[0]));
}

TEST_F(FewRecordingsTest, AreFoundFromADateWithoutAny) {
    ::setenv("TZ", "UTC", 1); // elsewhere hours may begin between those of the clock
    signIn();
    const std::string file = keep(320, 60);
    const std::int64_t hour = now() / 3600 * 3600;
    host().clock().set(Clock::TimePoint(std::chrono::seconds(hour + 1800)));
    const struct {
        int age;                   // hours
        std::vector<int> recorded; // so many minutes after the date
        int expired;               // so many of them
        int shown;                 // none for less than zero
    } cases[] = {
        {0, {-80, -50, 5, 7}, 0, 2}, //
        {10, {-80, -50, 40}, 0, 2},  // in a later list
        {0, {-80, -50}, 0, 0},       //
        {10, {0, 5}, 1, 1},          //
        {0, {}, 0, -1},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(&test - cases);
        const std::int64_t date = hour - test.age * 3600;
        recordings.clear();
        for (const int minute : test.recorded)
            recordings.push_back({date + minute * 60, date + minute * 60 + 60, file});
        for (int i = 0; i < test.expired; ++i)
            recordings[i].expiry = date;
        open(date + 1507, DRIVEWAY);
        host().refresh(2);
        pickHour();
        if (test.shown < 0)
            EXPECT_TRUE(waitFor([date] { return isShown("Standby") && getShownTime() == date + 7; }));
        else
            EXPECT_TRUE(shows(recordings[test.shown]));
    }

    // Nobody waits for the answer any more.
    pickHour();
    press({200, 600});
    dragBy({0, -60}, 20);
    lift();
    recordings = {{hour + 300, hour + 360, file}};
    ASSERT_TRUE(returnsToLive());
    host().refresh(30);
    EXPECT_LT(now() - getShownTime(), 5);
}
