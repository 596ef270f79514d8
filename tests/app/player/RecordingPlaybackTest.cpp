#include "app/player/RecordingPlayback.h"

#include "app/foundation/FileSystem.h"
#include "app/foundation/StringHelpers.h"
#include "app/media/player/Player.h"
#include "app/media/player/PlayerPage.h"
#include "app/net/AccountData.h"
#include "app/player/StreamIntake.h"
#include "tests/support/AccountTest.h"
#include "tests/support/RecordingStorage.h"
#include "tests/support/ServiceProcess.h"

#include <gmock/gmock.h>

#include <atomic>
#include <fstream>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using namespace std::chrono_literals;

namespace {

constexpr std::int64_t START = 1'700'000'000'000;
constexpr int SECONDS = 10; // of a file
constexpr float TICK = 0.02f;

/// Plays what the intake holds: a picture is shown at its time.
class RecordingPlaybackTest : public AccountTest, public RecordingPlayback::Page {
protected:
    RecordingPlaybackTest() {
        account().setServerKey(RECORDING_SERVER_KEY);
        account().setStreamKey(RECORDING_FRAME_KEY);
        NetCameraEventsV3::getInstance()->setFrameKey(RECORDING_FRAME_KEY);
        makeDirectory(WritablePath + "storage");
    }

    /// To what this device keeps itself, which is there at once.
    void add(const std::string& name, std::uint16_t width = 640, std::optional<std::uint32_t> soundDelay = {}) {
        StreamHeader header;
        header.width = width;
        std::vector<StreamFrame> frames;
        for (std::uint32_t time = 0; time < SECONDS * 1000; time += 250) {
            frames.push_back({time % 1000 == 0 ? StreamFrame::KEY_FRAME : StreamFrame::VIDEO, 777 + time,
                              name + std::to_string(time)});
            if (soundDelay)
                frames.push_back({StreamFrame::AUDIO, 777 + time - *soundDelay, "sound"});
        }
        std::ofstream(WritablePath + "storage/" + name, std::ios::binary) << writeRecording(header, frames);
        RecordingFileData file;
        file.start = START + static_cast<std::int64_t>(list.size()) * SECONDS * 1000;
        file.end = file.start + SECONDS * 1000;
        file.baseUrl = "http://" + LocalStorageHost + ":7";
        file.filePath = '/' + name;
        list.push_back(file);
    }
    RecordingPlayback::FileList files() const { return std::make_shared<const RecordingList>(list); }
    void addPicture(const std::string& name) {
        add(name);
        list.back().end = list.back().start;
        StreamHeader header;
        header.width = 640;
        std::ofstream(WritablePath + "storage/" + name, std::ios::binary)
            << writeRecording(header, {{StreamFrame::KEY_FRAME, 777, name}});
    }

    void playRecordedStream(std::shared_ptr<const StreamHeader> header) override {
        events.push_back("play " + std::to_string(header->width) + (shown.empty() ? "" : " after " + shown.back()));
        isPlaying = true;
        clock = 0;
    }
    void showRecordedPictures(std::shared_ptr<const StreamHeader> header) override {
        events.push_back("show " + std::to_string(header->width));
    }
    void stopRecordedStream() override {
        isPlaying = false;
        const std::lock_guard lock(mutex);
        waiting.clear();
    }
    void setBusy(bool busy) override { isBusy = busy; }
    void onRecordingsEnded() override { events.push_back("end"); }

    /// Until something happens, or for so many seconds of the page's time.
    void run(float seconds) {
        const std::size_t before = events.size();
        for (float time = 0; time < seconds && events.size() == before; time += TICK) {
            playback.update(TICK);
            if (isPlaying)
                clock += TICK;
            while (const std::optional<StreamFrame> frame = takeDue()) {
                playback.onPicture(frame->timestamp / 1000.0);
                shown.push_back(frame->payload);
                moments.push_back(playback.getMoment() - START);
            }
            std::this_thread::sleep_for(1ms); // for the player's thread
        }
    }

    std::optional<StreamFrame> takeDue() {
        const std::lock_guard lock(mutex);
        mostWaiting = std::max(mostWaiting, waiting.size());
        if (!isPlaying || waiting.empty() || waiting.front().timestamp > clock * 1000)
            return std::nullopt;
        StreamFrame frame = std::move(waiting.front());
        waiting.pop_front();
        return frame;
    }

    /// The newest unit that the player has got.
    bool waitFor(const std::string& unit) {
        for (const auto end = std::chrono::steady_clock::now() + 10s; std::chrono::steady_clock::now() < end;
             std::this_thread::sleep_for(1ms)) {
            const std::lock_guard lock(mutex);
            if (!waiting.empty() && waiting.back().payload == unit)
                return true;
        }
        return false;
    }

    RecordingList list;
    StreamIntake intake;
    RecordingPlayback playback{*this, intake};

    std::vector<std::string> events;
    bool isBusy = false;
    bool isPlaying = false;
    double clock = 0; // of the player, in seconds
    std::vector<std::string> shown;
    std::vector<std::int64_t> moments;
    std::size_t mostWaiting = 0;

    std::mutex mutex;
    std::deque<StreamFrame> waiting; // guarded by mutex
    std::jthread player{[this](const std::stop_token& stop) {
        while (std::optional<StreamFrame> frame = intake.pop(stop)) {
            const std::lock_guard lock(mutex);
            waiting.push_back(std::move(*frame));
        }
    }};
};

TEST_F(RecordingPlaybackTest, PlaysFileAfterFileToTheLastPicture) {
    add("a");
    add("b");
    add("c", 320);
    EXPECT_TRUE(playback.play(files(), START + 7000));
    EXPECT_TRUE(isBusy);
    run(5);
    EXPECT_THAT(events, ElementsAre("play 640"));
    run(30);
    EXPECT_FALSE(isBusy);
    ASSERT_EQ(events.back(), "play 320 after b9750") << "a decoder for other pictures, once they have been shown";
    run(30);
    EXPECT_THAT(events, ElementsAre("play 640", "play 320 after b9750", "end"));
    EXPECT_FALSE(playback.isPlaying());

    ASSERT_THAT(shown, SizeIs(4 * (3 + 10 + 10)));
    for (std::size_t i = 0; i < shown.size(); ++i) {
        const std::int64_t moment = 7000 + static_cast<std::int64_t>(i) * 250;
        EXPECT_EQ(shown[i], "abc"[moment / 10'000] + std::to_string(moment % 10'000));
        EXPECT_NEAR(static_cast<double>(moments[i]), static_cast<double>(moment), 1);
    }
    EXPECT_LT(mostWaiting, 12) << "two seconds, so that sound turned on now plays now";
}

TEST_F(RecordingPlaybackTest, SoundThatCameLateKeepsItsTime) {
    add("a", 640, 500);
    add("b", 640, 500);
    playback.play(files(), START + 3000);
    run(5);
    run(30);
    std::vector<std::int64_t> sound;
    for (std::size_t i = 0; i < shown.size(); ++i)
        if (shown[i] == "sound")
            sound.push_back(moments[i]);
    ASSERT_THAT(sound, SizeIs(4 * (7 + 10) - 2)) << "without what goes with no picture";
    for (std::size_t i = 0; i < sound.size(); ++i)
        EXPECT_NEAR(static_cast<double>(sound[i]), static_cast<double>(3000 + i * 250), 1) << i;
}

TEST_F(RecordingPlaybackTest, SinglePicturesStayForAWhile) {
    addPicture("a");
    addPicture("b");
    add("c");
    playback.play(files(), START);
    run(5);
    for (const std::string picture : {"a", "b"}) {
        const std::size_t begun = events.size();
        run(4.8F);
        EXPECT_EQ(shown.back(), picture);
        EXPECT_EQ(events.size(), begun);
        EXPECT_FALSE(isBusy);
        run(0.5F);
        EXPECT_EQ(events.back(), "play 640 after " + picture);
    }
    run(30);
    EXPECT_EQ(shown.back(), "c9750");
    EXPECT_EQ(events.back(), "end");
}

TEST_F(RecordingPlaybackTest, ChoosesTheFileOfTheMoment) {
    add("a");
    add("b");
    list[1].start += 100'000;
    list[1].end += 100'000;
    EXPECT_TRUE(playback.play(files(), START - 500'000));
    EXPECT_EQ(playback.getMoment(), START);
    EXPECT_TRUE(playback.play(files(), START + 80'000));
    EXPECT_EQ(playback.getMoment(), START + 110'000);
    EXPECT_FALSE(playback.play(files(), START + 130'000));
    EXPECT_FALSE(playback.isPlaying());
    EXPECT_FALSE(playback.play(std::make_shared<const RecordingList>(), START));
    list[0].start += 900;
    EXPECT_TRUE(playback.play(files(), START + 5000));
    EXPECT_EQ(playback.getMoment(), START + 4900) << "never later";
}

TEST_F(RecordingPlaybackTest, WhoeverChangesTheSpeedGoesNoFurtherBackEachTime) {
    add("a");
    list[0].start += 900;
    std::vector<std::int64_t> seconds;
    playback.play(files(), START + 5500);
    for (int i = 0; i < 4; ++i) {
        run(5);
        run(0.1F);
        seconds.push_back(playback.getMoment() - list[0].start);
        if (i % 2 == 0)
            playback.playFast(files(), playback.getMoment(), 4);
        else
            playback.play(files(), playback.getMoment());
    }
    EXPECT_THAT(seconds, ElementsAre(4000, 4000, 4000, 4000));
}

TEST_F(RecordingPlaybackTest, ListsWithoutAReadableFileEnd) {
    add("a");
    list[0].filePath = "/none";
    playback.play(files(), START);
    run(60);
    EXPECT_THAT(events, ElementsAre("end"));
}

TEST_F(RecordingPlaybackTest, TellsWhenTheNextPicturesAreLongInComing) {
    add("a");
    std::ifstream file(WritablePath + "storage/a", std::ios::binary);
    std::atomic<bool> isStalled = true;
    RecordingStorage storage;
    storage.add("/a", {std::istreambuf_iterator<char>(file), {}});
    storage.setFault("/a", [&isStalled](int request) {
        while (request > 1 && isStalled) // after the header and the first second
            std::this_thread::sleep_for(1ms);
        return "";
    });
    list[0].baseUrl = storage.url();
    playback.play(files(), START);
    run(60);
    run(2.5F);
    EXPECT_THAT(shown, SizeIs(4));
    EXPECT_FALSE(isBusy);
    run(2);
    EXPECT_TRUE(isBusy);
    isStalled = false;
    run(60);
    EXPECT_THAT(shown, SizeIs(40));
    EXPECT_FALSE(isBusy);
}

TEST_F(RecordingPlaybackTest, FastPlayingShowsTwoPicturesASecond) {
    add("a");
    add("b", 320);
    playback.playFast(files(), START + 1000, 4);
    std::vector<std::int64_t> seconds;
    for (int i = 0; i < 400 && (events.empty() || events.back() != "end"); ++i) {
        playback.update(TICK);
        if (const std::int64_t second = (playback.getMoment() - START) / 1000;
            seconds.empty() || seconds.back() != second)
            seconds.push_back(second);
        std::this_thread::sleep_for(1ms);
    }
    EXPECT_THAT(events, ElementsAre("show 640", "show 320", "end"));
    EXPECT_THAT(seconds, ElementsAre(1, 5, 9, 10, 14, 18));
}

TEST_F(RecordingPlaybackTest, ShowsTheMomentThatSomebodyLooksFor) {
    add("a");
    playback.play(files(), START);
    run(5);
    EXPECT_TRUE(playback.showPreview(files(), START + 3500));
    EXPECT_TRUE(playback.showPreview(files(), START + 3999)); // the same second
    EXPECT_FALSE(isPlaying);
    run(5);
    EXPECT_EQ(events.back(), "show 640");
    EXPECT_TRUE(waitFor("a3000"));
    EXPECT_FALSE(playback.showPreview(files(), START + 15'000));
    EXPECT_EQ(playback.getMoment(), START + 15'000);

    // Turning to live and back
    playback.stop();
    intake.open();
    EXPECT_TRUE(intake.isOpen());
    intake.close();
    playback.play(files(), START);
    intake.open(); // by a live stream that comes late
    EXPECT_FALSE(intake.isOpen());
    run(5);
    EXPECT_TRUE(isPlaying);
}

// ---- With the player, and pictures that tell when they were taken

class PlayedRecording : public AccountTest, public RecordingPlayback::Page, public PlayerPage {
protected:
    ~PlayedRecording() override { stopRecordedStream(); }

    void playRecordedStream(std::shared_ptr<const StreamHeader> newHeader) override {
        header = std::move(newHeader);
        startPlayer(PAGE_STREAM, *this);
    }
    void showRecordedPictures(std::shared_ptr<const StreamHeader>) override {}
    void stopRecordedStream() override {
        playerDetachView();
        mediaQuit();
        playerExit();
    }
    void setBusy(bool) override {}
    void onRecordingsEnded() override { hasEnded = true; }

    std::shared_ptr<const StreamHeader> getStreamHeader() override { return header; }
    std::optional<StreamFrame> popStreamFrame(const std::stop_token& stop) override { return intake.pop(stop); }
    bool isSoundOn() override { return false; }
    void onPlayerReadEnded() override {}
    void onPlayerStreams(const PlayedStream&, const PlayedStream*) override {}
    void onPlayerPacket(const AVPacket&) override {}

    /// What the stripe along the lower edge says, in seconds since 1970.
    static std::int64_t readMoment(const PlayerPicture& picture) {
        constexpr int CELLS = 32;
        std::int64_t moment = 0;
        for (int cell = 0; cell < CELLS; ++cell) {
            const int x = (2 * cell + 1) * picture.width / CELLS / 2;
            moment = moment << 1 | (picture.pixels[4 * ((picture.height - 8) * picture.width + x)] > 128);
        }
        return moment;
    }

    std::shared_ptr<const StreamHeader> header;
    StreamIntake intake;
    RecordingPlayback playback{*this, intake};
    bool hasEnded = false;
};

TEST_F(PlayedRecording, ShowsTheMomentThatItTells) {
    constexpr char SERVER_KEY[] = "5d1f0c7be2a94836b07e4c1592fa6d38"; // of the stand-in's household
    constexpr char STREAM_KEY[] = "00112233445566778899aabbccddeeff";
    constexpr std::int64_t FIRST = 1'798'200'000;
    ServiceProcess service;
    service.follow(R"({"do":"mark recordings"})");
    account().setServerKey(hexToBytes(SERVER_KEY));
    NetCameraEventsV3::getInstance()->setFrameKey(hexToBytes(STREAM_KEY));
    const std::string storage =
        service.entries([](const Json::Value& entry) { return entry["event"] == "listening"; })[0]["storage"]
            .asString();
    auto files = std::make_shared<RecordingList>();
    for (std::int64_t start = FIRST; start < FIRST + 120; start += 60) {
        RecordingFileData file;
        file.start = start * 1000;
        file.end = file.start + 60'000;
        file.baseUrl = "http://" + storage;
        file.filePath = "/57_" + std::to_string(file.start) + ".fm";
        files->push_back(file);
    }

    playback.play(files, (FIRST + 55) * 1000);
    int pictures = 0;
    const auto end = std::chrono::steady_clock::now() + 60s;
    for (auto last = std::chrono::steady_clock::now();
         playback.getMoment() < (FIRST + 62) * 1000 && std::chrono::steady_clock::now() < end;) {
        const auto now = std::chrono::steady_clock::now();
        playback.update(std::chrono::duration<float>(now - std::exchange(last, now)).count());
        const std::shared_ptr<const PlayerPicture> picture = getVideoFrame();
        if (!picture) {
            std::this_thread::sleep_for(1ms);
            continue;
        }
        playback.onPicture(picture->time);
        EXPECT_EQ(playback.getMoment() / 1000, readMoment(*picture));
        ++pictures;
    }
    EXPECT_GT(pictures, 40) << "15 a second, as far as a busy machine can show them";
}

} // namespace
