#include "app/media/player/Player.h"
#include "app/media/player/PlayerClock.h"
#include "tests/support/CameraStream.h"
#include "tests/support/StreamPage.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cmath>
#include <ctime>
#include <thread>

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

namespace {

/// Asks for the samples as a loudspeaker does, when the test says so.
class TestSpeaker : public AudioOutput {
public:
    struct Ear {
        std::mutex mutex;
        Format format;
        Source source;

        /// A tenth of a second.
        std::vector<std::int16_t> listen() {
            const std::lock_guard lock(mutex);
            std::vector<std::int16_t> samples(source ? format.sampleRate / 10 * format.channels : 0);
            if (source)
                source(samples);
            return samples;
        }
    };

    explicit TestSpeaker(std::shared_ptr<Ear> ear) : m_ear(std::move(ear)) {}
    ~TestSpeaker() override { stop(); }

    void start(const Format& format, const Source& source) override {
        const std::lock_guard lock(m_ear->mutex);
        m_ear->format = format;
        m_ear->source = source;
    }
    void stop() override {
        const std::lock_guard lock(m_ear->mutex);
        m_ear->source = nullptr;
    }

private:
    std::shared_ptr<Ear> m_ear; // the player lets go of its loudspeaker when it has time
};

class PlayerTest : public testing::Test {
protected:
    ~PlayerTest() override { stop(); }

    void start(const StreamHeader& header, bool isLive = false) {
        page.header = std::make_shared<StreamHeader>(header);
        PlayerOptions options;
        options.createAudioOutput = [ear = ear] { return std::make_unique<TestSpeaker>(ear); };
        options.isLive = isLive;
        startPlayer(PAGE_STREAM, page, options);
    }
    static void stop() {
        playerDetachView();
        mediaQuit();
        playerExit();
    }

    static std::shared_ptr<const PlayerPicture> waitForPicture(std::chrono::milliseconds limit = 10s) {
        for (const auto end = Clock::now() + limit; Clock::now() < end;)
            if (const auto picture = getVideoFrame())
                return picture;
        return nullptr;
    }

    std::shared_ptr<TestSpeaker::Ear> ear = std::make_shared<TestSpeaker::Ear>();
    StreamPage page;
};

void expectGrey(const PlayerPicture& picture, int number) {
    const int expected = static_cast<int>(std::lround((CameraStream::getGrey(number) - 16) * 255 / 219.0));
    ASSERT_EQ(picture.pixels.size(), picture.width * picture.height * 4);
    for (std::size_t i = 0; i < picture.pixels.size(); ++i)
        ASSERT_NEAR(picture.pixels[i], i % 4 == 3 ? 255 : expected, 3) << number << " at " << i;
}

} // namespace

TEST_F(PlayerTest, ShowsPicturesAtTheirOwnPace) {
    // A width that the conversion's vectors don't fill
    const CameraStream stream({.width = 318, .height = 182, .pictures = 40, .picturesPerSecond = 20});
    start(stream.header);
    for (const StreamFrame& frame : stream.frames)
        page.push(frame);

    ASSERT_TRUE(waitForPicture());
    const auto start = Clock::now();
    int last = 0;
    int count = 1;
    for (; last < 39; ++count) {
        const auto picture = waitForPicture(2s);
        ASSERT_TRUE(picture);
        const int number = static_cast<int>(std::lround(picture->time * 20));
        ASSERT_GT(number, last);
        expectGrey(*picture, number);
        last = number;
    }
    EXPECT_GT(count, 30) << "few may be late";
    const PlayerSeconds duration = Clock::now() - start;
    EXPECT_NEAR(duration.count(), 39 / 20.0, 0.15);
    EXPECT_FALSE(getVideoFrame());
    EXPECT_EQ(page.packets, stream.frames.size());
    EXPECT_EQ(page.videoIndex, 0);
    EXPECT_EQ(page.audioIndex, 1);
    EXPECT_EQ(page.readEnds, 0);
}

TEST_F(PlayerTest, LeavesOutRowsThatASmallScreenWouldNotShow) {
    const CameraStream stream({.width = 318, .height = 182, .pictures = 60, .sampleRate = 0});
    start(stream.header);
    for (const StreamFrame& frame : stream.frames)
        page.push(frame);
    // What is converted already still has the rows that were wanted before.
    for (const auto& [shownRows, rows] : {std::pair(60, 91), {20, 30}, {122, 182}, {ALL_ROWS, 182}}) {
        std::shared_ptr<const PlayerPicture> picture;
        for (int i = 0; i < 8; ++i)
            picture = getVideoFrame(shownRows);
        ASSERT_TRUE(picture);
        EXPECT_EQ(picture->width, 318);
        EXPECT_EQ(picture->height, rows);
        expectGrey(*picture, static_cast<int>(std::lround(picture->time * 25)));
    }
}

TEST_F(PlayerTest, FirstPictureNeedsNoSecondPacket) {
    const CameraStream stream({.pictures = 1, .sampleRate = 0});
    start(stream.header);
    std::this_thread::sleep_for(50ms); // a camera that takes its time
    page.push(stream.frames[0]);
    EXPECT_TRUE(waitForPicture(2s));
}

TEST_F(PlayerTest, LivePicturesStayLiveAfterAGap) {
    const CameraStream stream({.pictures = 175, .sampleRate = 0});
    // For three seconds nothing comes, then all that the network could hold: everything, or only the beginning.
    for (const std::uint32_t firstLost : {4000, 2000}) {
        start(stream.header, true);
        const auto start = Clock::now();
        std::jthread camera([&](const std::stop_token& end) {
            for (const StreamFrame& frame : stream.frames) {
                const std::uint32_t time = frame.timestamp;
                if (time >= firstLost && time < 4000)
                    continue;
                const std::uint32_t arrival = time < 1000 || time >= 4000 ? time : 3900 + (time - 1000) / 30;
                std::this_thread::sleep_until(start + std::chrono::milliseconds(arrival));
                if (end.stop_requested())
                    return;
                page.push(frame);
            }
        });
        double longest = 0; // by which a picture was shown after its time
        while (Clock::now() < start + 6500ms) {
            const auto picture = waitForPicture(1s);
            const PlayerSeconds passed = Clock::now() - start;
            if (picture && passed.count() > 5)
                longest = std::max(longest, passed.count() - picture->time);
        }
        EXPECT_GT(longest, 0) << firstLost;
        EXPECT_LT(longest, 1) << firstLost;
        camera.request_stop();
        camera.join();
        stop();
    }
}

TEST_F(PlayerTest, RecordingsGoOnAfterAWaitWhereTheyHadStopped) {
    CameraStream stream({.pictures = 75});
    constexpr std::uint32_t WAIT = 1000; // begins here
    constexpr std::uint32_t SILENCE = 2000;
    std::erase_if(stream.frames,
                  [](const StreamFrame& frame) { return frame.isAudio() && frame.timestamp >= SILENCE; });
    page.soundOn = true;
    start(stream.header);
    for (const StreamFrame& frame : stream.frames)
        if (frame.timestamp < WAIT)
            page.push(frame);
    std::jthread network([&] {
        std::this_thread::sleep_for(2500ms);
        for (const StreamFrame& frame : stream.frames)
            if (frame.timestamp >= WAIT)
                page.push(frame);
    });
    int pictures = 0;
    double lastHeard = 0; // by the picture that was shown then
    std::atomic<double> shown = 0;
    std::jthread listener([&](const std::stop_token& end) {
        for (auto next = Clock::now(); !end.stop_requested(); std::this_thread::sleep_until(next += 100ms))
            if (std::ranges::any_of(ear->listen(), [](int sample) { return sample > 10'000; }))
                lastHeard = shown;
    });
    while (const auto picture = waitForPicture(shown < 2.9 ? 5s : 100ms)) {
        shown = picture->time;
        ++pictures;
    }
    listener.request_stop();
    listener.join();
    EXPECT_GT(pictures, 60) << "few may be late";
    EXPECT_NEAR(lastHeard, SILENCE / 1000.0, 0.25);
}

TEST_F(PlayerTest, SlowViewerMissesPicturesInsteadOfTime) {
    const CameraStream stream({.pictures = 50, .sampleRate = 0});
    start(stream.header);
    for (const StreamFrame& frame : stream.frames)
        page.push(frame);
    ASSERT_TRUE(waitForPicture());
    const auto start = Clock::now();
    for (int i = 0; i < 20; ++i) {
        std::this_thread::sleep_for(80ms);
        const auto picture = waitForPicture(1s);
        ASSERT_TRUE(picture);
        const PlayerSeconds passed = Clock::now() - start;
        EXPECT_NEAR(picture->time, passed.count(), 0.25);
    }
}

TEST_F(PlayerTest, SoundIsHeardWhileItIsOn) {
    const CameraStream stream({.pictures = 100});
    start(stream.header);
    page.soundOn = true;
    for (const StreamFrame& frame : stream.frames)
        page.push(frame);
    int loud = 0;
    for (int i = 0; i < 30; ++i) {
        std::this_thread::sleep_for(100ms);
        const std::vector<std::int16_t> samples = ear->listen();
        loud += std::ranges::any_of(samples, [](int sample) { return sample > 10'000; });
    }
    EXPECT_GT(loud, 20);
    page.soundOn = false;
    page.push(stream.frames.back());
    std::this_thread::sleep_for(50ms);
    EXPECT_TRUE(std::ranges::all_of(ear->listen(), [](int sample) { return sample == 0; }));
    EXPECT_EQ(ear->format.channels, 2);
    EXPECT_EQ(ear->format.sampleRate, 8000);
    stop();
    for (int i = 0; i < 1000 && !ear->listen().empty(); ++i)
        std::this_thread::sleep_for(10ms);
    EXPECT_TRUE(ear->listen().empty());
}

TEST_F(PlayerTest, NoSoundIsDecodedWhileItIsOff) {
    const CameraStream stream({.pictures = 10});
    start(stream.header);
    for (const StreamFrame& frame : stream.frames)
        page.push(frame);
    while (waitForPicture(500ms)) {
    }
    EXPECT_TRUE(ear->listen().empty());
}

TEST_F(PlayerTest, MissingLoudspeakerStopsNothing) {
    const CameraStream stream({.pictures = 75, .sampleRate = 44'100});
    start(stream.header); // a loudspeaker that nobody listens to takes nothing
    page.soundOn = true;
    for (const StreamFrame& frame : stream.frames)
        page.push(frame);
    double last = 0;
    while (const auto picture = waitForPicture(1s))
        last = picture->time;
    EXPECT_NEAR(last, 74 / 25.0, 0.001);
}

TEST_F(PlayerTest, StreamsThatNobodyCanDecodeEnd) {
    StreamHeader unknown;
    unknown.videoCodec = 0x21212121;
    for (const StreamHeader& header : {StreamHeader(), unknown}) {
        page.readEnds = 0;
        start(header);
        EXPECT_FALSE(waitForPicture(300ms));
        EXPECT_EQ(page.readEnds, 1);
        stop();
    }
}

TEST_F(PlayerTest, DamagedUnitsAreOvercome) {
    const CameraStream stream({.pictures = 50});
    start(stream.header);
    page.soundOn = true;
    for (std::size_t i = 0; i < stream.frames.size(); ++i) {
        StreamFrame frame = stream.frames[i];
        for (std::size_t place = i; frame.timestamp < 1000 && place < frame.payload.size(); place += 97)
            frame.payload[place] = static_cast<char>(i * place);
        page.push(frame);
    }
    for (std::shared_ptr<const PlayerPicture> picture; (picture = waitForPicture(2s));)
        if (picture->time >= 1.0)
            return expectGrey(*picture, static_cast<int>(std::lround(picture->time * 25)));
    FAIL() << "no picture after the damage";
}

TEST_F(PlayerTest, OnePlaysAtATimeAndAnotherAfterIt) {
    const CameraStream stream({.pictures = 2, .sampleRate = 0});
    StreamPage other;
    for (int round = 0; round < 3; ++round) {
        start(stream.header);
        startPlayer(PAGE_STREAM, other);
        page.push(stream.frames[0]);
        EXPECT_TRUE(waitForPicture());
        stop();
        EXPECT_EQ(other.readEnds, 0);
        EXPECT_FALSE(getVideoFrame());
    }
}

TEST_F(PlayerTest, StopsWithinMillisecondsAtAnyMoment) {
    const CameraStream stream({.pictures = 20});
    page.soundOn = true;
    std::vector<Clock::duration> durations;
    for (int round = 0; round < 40; ++round) {
        start(stream.header);
        std::thread viewer([] {
            while (getVideoFrame()) {
            }
        });
        for (const StreamFrame& frame : stream.frames)
            page.push(frame);
        std::this_thread::sleep_for(std::chrono::microseconds(500 * round));
        const auto start = Clock::now();
        stop();
        viewer.join();
        durations.push_back(Clock::now() - start);
        const int packets = page.packets;
        std::this_thread::sleep_for(1ms);
        EXPECT_EQ(page.packets, packets) << "a page that has left is called no more";
    }
    std::ranges::sort(durations);
    EXPECT_LT(durations[20], 50ms); // a busy machine may take longer now and then
}

TEST_F(PlayerTest, QuietCameraCostsNothing) {
    const CameraStream stream({.pictures = 1});
    start(stream.header);
    page.push(stream.frames[0]);
    ASSERT_TRUE(waitForPicture());
    const std::clock_t before = std::clock();
    EXPECT_FALSE(waitForPicture(1s));
    EXPECT_LT(static_cast<double>(std::clock() - before) / CLOCKS_PER_SEC, 0.02);
}
