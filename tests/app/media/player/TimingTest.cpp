#include "app/media/player/PictureTiming.h"
#include "app/media/player/SoundFeed.h"
#include "app/media/player/SoundPace.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace {

const double UNKNOWN = std::nan("");

constexpr int SAMPLE_RATE = 8000;

FramePointer makeBlock(int length) {
    FramePointer frame(av_frame_alloc());
    frame->format = AV_SAMPLE_FMT_S16;
    frame->sample_rate = SAMPLE_RATE;
    frame->ch_layout = AV_CHANNEL_LAYOUT_MONO;
    frame->nb_samples = length;
    av_frame_get_buffer(frame.get(), 0);
    return frame;
}

std::int16_t* samplesOf(const FramePointer& block) {
    return reinterpret_cast<std::int16_t*>(block->data[0]);
}

/// A tenth of a second in which every sample is the same.
FramePointer makeLevel(std::int16_t sample) {
    FramePointer frame = makeBlock(SAMPLE_RATE / 10);
    std::fill_n(samplesOf(frame), frame->nb_samples, sample);
    return frame;
}

} // namespace

TEST(PictureTiming, NextPictureIsDueByItsTime) {
    struct Case {
        const char* what;
        PictureTiming::Picture shown;
        PictureTiming::Picture next;
        double delay;
    };
    const PlayerTime start(PlayerSeconds(1000));
    for (const Case& item :
         {Case{"usual", {1, 0.04}, {1.05, 0.04}, 0.05}, Case{"clock began anew", {100, 0.04}, {0, 0.04}, 0.04},
          Case{"clock leapt", {1, 0.04}, {3600, 0.04}, 0.04}, Case{"no times", {UNKNOWN, 0.1}, {UNKNOWN, 0.1}, 0.1},
          Case{"nothing known", {1, 0}, {UNKNOWN, 0}, 0}}) {
        const PlayerClock recorded;
        PictureTiming timing(recorded);
        EXPECT_LT(timing.getDueTime(item.shown), start);
        timing.advance(item.shown, start);
        EXPECT_NEAR((timing.getDueTime(item.next) - start).count(), item.delay, 1e-6) << item.what;
    }
}

TEST(PictureTiming, SmallDelaysAreMadeUpForAndLongOnesForgotten) {
    const PlayerTime start(PlayerSeconds(1000));
    for (const auto& [delay, due] : {std::pair{0.05, 0.2}, {0.5, 0.7}}) {
        const PlayerClock recorded;
        PictureTiming timing(recorded);
        timing.advance({0, 0}, start);
        timing.advance({0.1, 0}, start + PlayerSeconds(0.1 + delay));
        EXPECT_NEAR((timing.getDueTime({0.2, 0}) - start).count(), due, 1e-6);
        EXPECT_FALSE(timing.isOver({0.2, 0}, start + PlayerSeconds(due - 0.01)));
        EXPECT_TRUE(timing.isOver({0.2, 0}, start + PlayerSeconds(due + 0.01)));
    }
}

TEST(SoundPace, FollowsThePictures) {
    struct Case {
        double lead;
        double waiting;
        int length; // of 1000 samples at 8000 Hz
    };
    for (const Case& item : {Case{0.02, 1, 1000}, Case{0.05, 1, 1100}, Case{-0.05, 1, 900}, Case{-0.05, 0.1, 1000},
                             Case{-0.05, 0, 1000}, Case{5, 1, 1100}, Case{11, 1, 1000}, Case{UNKNOWN, 1, 1000}}) {
        SoundPace pace;
        for (int i = 0; i < 20; ++i)
            EXPECT_EQ(pace.getLength(1000, 8000, item.lead, item.waiting), 1000);
        EXPECT_EQ(pace.getLength(1000, 8000, item.lead, item.waiting), item.length) << item.lead;
    }
}

TEST(SoundFeed, WaitsForThePicturesAndCatchesUpWithThem) {
    struct Case {
        const char* what;
        double pictures; // their position in the stream, while sound of second 100 is waiting
        int heard;
    };
    for (const Case& item :
         {Case{"together", 100, 1000}, Case{"sound is ahead", 98, 0}, Case{"sound is behind", 102, 2000},
          Case{"pictures of another time", 500, 1000}, Case{"no pictures", UNKNOWN, 1000}}) {
        PlayerClock clock;
        clock.set(item.pictures, playerNow());
        SoundFeed feed(SAMPLE_RATE, clock);
        feed.put(*makeLevel(1000), 100, {});
        feed.put(*makeLevel(2000), 100.1, {});
        std::vector<std::int16_t> samples(2 * 800);
        feed.fill(samples);
        EXPECT_NEAR(samples[400], item.heard * std::sqrt(0.5), item.heard / 2.0) << item.what;
    }
}

TEST(SoundFeed, PlaysLiveSoundEvenlyThoughItComesUnevenlyAndLate) {
    constexpr int BLOCK = 1024;
    constexpr int STEP = SAMPLE_RATE / 50;
    constexpr int PITCH = 700;
    PlayerClock pictures;
    SoundFeed feed(SAMPLE_RATE, pictures);
    std::vector<std::int16_t> heard;
    int sent = 0;
    for (int now = 0; now < 20 * SAMPLE_RATE; now += STEP) {
        // A block is complete when its last sample has been taken, and some take longer on their way.
        const int delay = sent / BLOCK % 3 * SAMPLE_RATE / 30;
        if (sent + BLOCK + delay <= now) {
            const FramePointer block = makeBlock(BLOCK);
            for (int i = 0; i < BLOCK; ++i)
                samplesOf(block)[i] = static_cast<std::int16_t>(
                    12'000 * std::sin(2 * std::numbers::pi * PITCH * (sent + i) / SAMPLE_RATE));
            feed.put(*block, static_cast<double>(sent) / SAMPLE_RATE, {});
            sent += BLOCK;
        }
        pictures.set(static_cast<double>(now) / SAMPLE_RATE, playerNow());
        std::vector<std::int16_t> samples(2 * STEP);
        feed.fill(samples);
        for (std::size_t i = 0; i < samples.size(); i += 2)
            heard.push_back(samples[i]);
    }
    const auto start = std::ranges::find_if(heard, [](int sample) { return sample != 0; });
    EXPECT_LT(start - heard.begin(), SAMPLE_RATE / 2);
    int silent = 0;
    int rises = 0;
    for (auto sample = start + 1; sample != heard.end(); ++sample) {
        silent = *sample == 0 ? silent + 1 : 0;
        ASSERT_LT(silent, 10) << "a gap after samples: " << sample - heard.begin();
        rises += sample[-1] < 0 && *sample >= 0 ? 1 : 0;
    }
    EXPECT_NEAR(static_cast<double>(rises) * SAMPLE_RATE / static_cast<double>(heard.end() - start), PITCH, 2);
}
