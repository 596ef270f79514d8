#include "app/media/recordings/NetCameraEventsV3.h"

#include "app/net/AccountData.h"
#include "engine/platform/headless/ManualClock.h"
#include "tests/support/AccountTest.h"
#include "tests/support/RecordingStorage.h"

#include <gmock/gmock.h>

#include <atomic>
#include <thread>

using testing::Contains;
using testing::ElementsAre;
using testing::Not;
using namespace std::chrono_literals;
using Result = NetCameraEventsV3::ReadResult;

namespace {

constexpr std::int64_t START = 1'700'000'000'000; // of the first file
constexpr int SECONDS = 60;

/// Each second a key frame and a picture, one of them with sound before it; the first unit is not at time 0.
std::vector<StreamFrame> makeFrames(const std::string& name, int keyFrameDistance = 1) {
    std::vector<StreamFrame> frames;
    for (int second = 0; second < SECONDS; ++second) {
        const auto time = static_cast<std::uint32_t>(5000 + second * 1000);
        const std::string text = name + std::to_string(second);
        const bool isKeyFrame = second % keyFrameDistance == 0;
        frames.push_back({isKeyFrame ? StreamFrame::KEY_FRAME : StreamFrame::VIDEO, time, text});
        frames.push_back({StreamFrame::AUDIO, time + 400, text + 's'});
        frames.push_back({StreamFrame::VIDEO, time + 500, text + 'v'});
    }
    return frames;
}

std::string busy(int /*request*/) {
    return "HTTP/1.1 503 Service Unavailable\r\nContent-Length: 0\r\n\r\n";
}

class PlayListTest : public AccountTest {
protected:
    PlayListTest() {
        account().setServerKey(RECORDING_SERVER_KEY);
        recordings.setFrameKey(RECORDING_FRAME_KEY);
        header.rate = 1000;
    }
    ~PlayListTest() override { recordings.releaseAll(); }

    void add(const std::string& name, int keyFrameDistance = 1) {
        storage.add('/' + name, writeRecording(header, makeFrames(name, keyFrameDistance)));
        RecordingFileData file;
        file.start = START + static_cast<std::int64_t>(files.size()) * SECONDS * 1000;
        file.end = file.start + SECONDS * 1000;
        file.baseUrl = storage.url();
        file.filePath = '/' + name;
        files.push_back(file);
    }

    void play(std::size_t file, int second, int fastStep = 0) {
        recordings.play(std::make_shared<const RecordingList>(files), file, second, fastStep);
    }

    /// Waits for it.
    Result read() {
        const auto end = std::chrono::steady_clock::now() + 60s;
        Result result = Result::WAITING;
        while ((result = recordings.readFrame(frame)) == Result::WAITING && std::chrono::steady_clock::now() < end) {
            std::this_thread::sleep_for(1ms);
            recordings.dispatchFinishedRequests();
        }
        return result;
    }

    std::vector<std::string> readAll() {
        std::vector<std::string> units;
        while (read() < Result::WAITING)
            units.push_back(frame.payload);
        return units;
    }

    std::vector<std::string> expected(const std::vector<std::string>& names, int second = 0) const {
        std::vector<std::string> units;
        for (const std::string& name : names)
            for (const StreamFrame& each : makeFrames(name))
                units.push_back(each.payload);
        units.erase(units.begin(), units.begin() + second * 3);
        return units;
    }

    StreamHeader header;
    RecordingStorage storage;
    RecordingList files;
    NetCameraEventsV3& recordings = *NetCameraEventsV3::getInstance();
    StreamFrame frame;
};

TEST_F(PlayListTest, ReadsEachFileFromItsFirstKeyFrameToItsLastSecond) {
    add("a");
    add("b", 4);
    add("c");
    play(0, 0);
    EXPECT_EQ(readAll(), expected({"a", "b", "c"}));
    play(1, 11); // between two key frames
    EXPECT_EQ(readAll(), expected({"b", "c"}, 8));
    play(1, 58); // behind the last key frame
    EXPECT_EQ(readAll(), expected({"b", "c"}, 56));
    play(3, 0);
    EXPECT_EQ(read(), Result::END);
}

TEST_F(PlayListTest, GoesOnWhereTheLastFileHasEnded) {
    add("a");
    add("b");
    const struct {
        int overlap; // seconds
        int begin;   // of the next file
    } cases[] = {
        {20, 20}, // a clip that an alarm has begun
        {2, 0},   // the first picture of "a" came late
    };
    for (const auto& test : cases) {
        files[1].start = files[0].end - test.overlap * 1000;
        files[1].end = files[1].start + SECONDS * 1000;
        play(0, 50);
        std::vector<std::string> units = expected({"a"}, 50);
        for (const std::string& unit : expected({"b"}, test.begin))
            units.push_back(unit);
        EXPECT_EQ(readAll(), units) << test.overlap;
    }
}

TEST_F(PlayListTest, TellsWhenAUnitWasRecorded) {
    add("a");
    add("b");
    play(0, 57);
    EXPECT_EQ(read(), Result::FIRST_FRAME);
    EXPECT_EQ(recordings.getCurrentTime(), START + 57'000);
    EXPECT_EQ(read(), Result::FRAME);
    EXPECT_EQ(recordings.getCurrentTime(), START + 57'400);
    while (read() != Result::FIRST_FRAME) {
    }
    EXPECT_EQ(recordings.getCurrentFile()->filePath, "/b");
    EXPECT_EQ(recordings.getCurrentTime(), START + 60'000);
}

TEST_F(PlayListTest, OpensTheNextFileBeforeThePresentOneEnds) {
    add("a");
    add("b");
    play(0, 30);
    while (frame.payload != "a40")
        read();
    EXPECT_THAT(storage.requests(), Not(Contains("/b")));
    while (frame.payload != "a41v")
        read();
    EXPECT_EQ(read(), Result::FRAME);
    const auto end = std::chrono::steady_clock::now() + 60s;
    while (std::ranges::count(storage.requests(), "/b") < 3 && std::chrono::steady_clock::now() < end) {
        recordings.dispatchFinishedRequests();
        std::this_thread::sleep_for(1ms);
    }
    while (frame.payload != "a59v")
        read();
    EXPECT_EQ(recordings.readFrame(frame), Result::FIRST_FRAME) << "without waiting";
}

TEST_F(PlayListTest, TheNextFileTakesNoneOfTheLineFromThePresentOne) {
    add("a");
    add("b");
    std::atomic<bool> isSlow = true;
    storage.setFault("/a", [&isSlow](int request) {
        while (request > 1 && isSlow) // after the header and the first second
            std::this_thread::sleep_for(1ms);
        return "";
    });
    play(0, 50);
    while (frame.payload != "a50v")
        read();
    for (int i = 0; i < 100; ++i) {
        recordings.dispatchFinishedRequests();
        EXPECT_EQ(recordings.readFrame(frame), Result::WAITING);
        std::this_thread::sleep_for(1ms);
    }
    EXPECT_THAT(storage.requests(), Not(Contains("/b")));
    isSlow = false;
    EXPECT_EQ(readAll(), expected({"a", "b"}, 51));
}

TEST_F(PlayListTest, NoPartIsSoLongThatPlayingWaitsForIt) {
    // The last request may still be under way when the test ends.
    const auto clock = std::make_shared<engine::ManualClock>(engine::Clock::getInstance().now());
    const struct {
        const char* name;
        std::chrono::seconds time; // of each request
        std::vector<int> seconds;  // that come at once to a player who has none left
    } cases[] = {
        {"short ones, as long as they come in time", 1s, {1, 1, 1, 1, 1, 1}},
        {"longer ones where requests take too much of it", 9s, {1, 2, 3, 4, 5, 5}},
    };
    for (const auto& test : cases) {
        files.clear();
        add(std::to_string(test.time.count()));
        storage.setFault(files[0].filePath, [clock, time = test.time](int) {
            clock->advance(time);
            return "";
        });
        play(0, 0);
        std::vector<int> seconds;
        while (seconds.size() < test.seconds.size() && read() < Result::WAITING) {
            int units = 1;
            while (recordings.readFrame(frame) < Result::WAITING)
                ++units;
            seconds.push_back(units / 3);
        }
        EXPECT_EQ(seconds, test.seconds) << test.name;
        recordings.stop();
    }
}

TEST_F(PlayListTest, UnreadableFilesDontStopTheOthers) {
    for (const char* name : {"a", "busy", "strange", "b", "unfinished", "nowhere", "c"})
        add(name);
    storage.setFault("/busy", busy);
    storage.add("/strange", std::string(5000, 'x'));
    storage.add("/unfinished", std::string(StreamHeader::FILE_BLOCK_SIZE, '\0'));
    files[5].baseUrl = "file://";
    play(0, 0);
    EXPECT_EQ(readAll(), expected({"a", "b", "c"}));
    play(1, 0);
    EXPECT_EQ(readAll(), expected({"b", "c"}));
}

TEST_F(PlayListTest, AsksAgainForWhatFailed) {
    const std::string file = writeRecording(header, makeFrames("a"));
    const struct {
        const char* name;
        int firstFailure;
        int failures;
        std::string answer;
        bool isWhole;
    } cases[] = {
        {"a header at last", 0, 3, busy(0), true},
        {"a header never", 0, 4, busy(0), false},
        {"a range at last", 1, 2, busy(0), true},
        {"a range never", 2, 3, busy(0), false},
        {"the whole file instead of a range", 1, 1, "HTTP/1.1 200 OK\r\n\r\n" + file, true},
        {"a cut range", 2, 2, "HTTP/1.1 206 Partial Content\r\nContent-Length: 9999\r\n\r\n" + file.substr(708, 300),
         true},
        {"nothing", 1, 2, " ", true},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        files.clear();
        add(std::string("a?") + std::to_string(&test - cases));
        storage.add(files[0].filePath, file);
        storage.setFault(files[0].filePath, [&test](int request) {
            const bool fails = request >= test.firstFailure && request < test.firstFailure + test.failures;
            return fails ? test.answer : "";
        });
        play(0, 0);
        const std::vector<std::string> units = readAll();
        EXPECT_EQ(units == expected({"a"}), test.isWhole);
        if (test.firstFailure > 0)
            EXPECT_EQ(units.back(), "a59v") << "what follows a lost part still plays";
    }
}

TEST_F(PlayListTest, FastPlayingTakesOnePictureForEachStep) {
    add("a");
    add("b", 4);
    play(0, 25, 10);
    std::vector<std::int64_t> seconds;
    while (read() < Result::WAITING)
        seconds.push_back((recordings.getCurrentTime() - START) / 1000);
    EXPECT_THAT(seconds, ElementsAre(25, 35, 45, 55, 60, 72, 84, 96, 108));
}

TEST_F(PlayListTest, StopsAndTurnsInEveryOrder) {
    add("a");
    add("b");
    storage.setDelay(5ms);
    const auto files = std::make_shared<const RecordingList>(this->files);
    int pictures = 0;
    const auto count = [&pictures](const auto&) { ++pictures; };
    const std::function<void()> turns[] = {
        [&] { recordings.play(files, 0, 50); },
        [&] { recordings.play(files, 1, 0, 10); },
        [&] { recordings.stop(); },
        [&] { recordings.showPreviewFrame((*files)[1], 7, count); },
        [&] { recordings.loadThumbnail((*files)[0], START, count); },
        [&] { recordings.releaseAll(); },
    };
    for (const auto& first : turns)
        for (const auto& second : turns) {
            first();
            std::this_thread::sleep_for(3ms);
            recordings.dispatchFinishedRequests();
            recordings.readFrame(frame);
            second();
            recordings.dispatchFinishedRequests();
            recordings.readFrame(frame);
        }
    recordings.releaseAll();
    pictures = 0;
    std::this_thread::sleep_for(20ms);
    recordings.dispatchFinishedRequests();
    EXPECT_EQ(pictures, 0);
    play(1, 0);
    EXPECT_EQ(readAll(), expected({"b"}));
}

// ---- Single pictures

class PictureTest : public PlayListTest {
protected:
    RecordedPictureCallback note() {
        return [this](const auto& picture) { pictures.push_back(picture ? picture->frame.payload : "none"); };
    }

    void waitForPictures(std::size_t count) {
        const auto end = std::chrono::steady_clock::now() + 60s;
        while (pictures.size() < count && std::chrono::steady_clock::now() < end) {
            recordings.dispatchFinishedRequests();
            std::this_thread::sleep_for(1ms);
        }
    }

    std::vector<std::string> pictures;
};

TEST_F(PictureTest, ShowsTheLatestMomentThatWasAskedFor) {
    add("a", 2);
    add("dead");
    storage.setFault("/dead", busy);
    for (int second = 10; second < 20; ++second)
        recordings.showPreviewFrame(files[0], second, note());
    waitForPictures(2);
    EXPECT_THAT(pictures, ElementsAre("a10", "a20"));
    EXPECT_EQ(storage.requests().size(), 3) << "one header, two pictures";

    recordings.showPreviewFrame(files[1], 1, note());
    recordings.showPreviewFrame(files[0], 30, note());
    waitForPictures(3);
    EXPECT_EQ(pictures.back(), "a30");
}

TEST_F(PictureTest, LoadsOneThumbnailAtATime) {
    add("a");
    add("dead");
    add("empty");
    storage.setFault("/dead", busy);
    storage.add("/empty", writeRecording(header, {}));
    EXPECT_TRUE(recordings.loadThumbnail(files[0], START - 2000, note())) << "an event just before the recording";
    EXPECT_FALSE(recordings.loadThumbnail(files[0], START, note()));
    waitForPictures(1);
    EXPECT_TRUE(recordings.loadThumbnail(files[1], files[1].start, note()));
    while (!recordings.loadThumbnail(files[2], files[2].start, note()))
        recordings.dispatchFinishedRequests();
    waitForPictures(2);
    EXPECT_THAT(pictures, ElementsAre("a0", "none"));
}

} // namespace
