#include "app/media/player/PictureTiming.h"
#include "app/media/player/SoundPace.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

const double UNKNOWN = std::nan("");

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
        PictureTiming timing;
        EXPECT_LT(timing.getDueTime(item.shown), start);
        timing.advance(item.shown, start);
        EXPECT_NEAR((timing.getDueTime(item.next) - start).count(), item.delay, 1e-6) << item.what;
    }
}

TEST(PictureTiming, SmallDelaysAreMadeUpForAndLongOnesForgotten) {
    const PlayerTime start(PlayerSeconds(1000));
    for (const auto& [delay, due] : {std::pair{0.05, 0.2}, {0.5, 0.7}}) {
        PictureTiming timing;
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
        int length; // of 1000 samples at 8000 Hz
    };
    for (const Case& item :
         {Case{0.02, 1000}, Case{0.05, 1100}, Case{-0.05, 900}, Case{5, 1100}, Case{11, 1000}, Case{UNKNOWN, 1000}}) {
        SoundPace pace;
        for (int i = 0; i < 20; ++i)
            EXPECT_EQ(pace.getLength(1000, 8000, item.lead), 1000);
        EXPECT_EQ(pace.getLength(1000, 8000, item.lead), item.length) << item.lead;
    }
}
