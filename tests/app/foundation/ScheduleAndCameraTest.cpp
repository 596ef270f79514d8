#include "app/foundation/Bitrates.h"
#include "app/foundation/Weekdays.h"

#include <gtest/gtest.h>

TEST(Weekdays, DayIsTheBitBelowItsNumber) {
    unsigned short mask = 0;
    setWeekdayBit(&mask, 1);
    setWeekdayBit(&mask, 7);
    EXPECT_EQ(mask, 0x41);
    EXPECT_TRUE(hasWeekdayBit(&mask, 7));
    clearWeekdayBit(&mask, 7);
    EXPECT_EQ(mask, 0x01);
    for (const int noDay : {0, 17, 32}) {
        setWeekdayBit(&mask, noDay);
        EXPECT_EQ(mask, 0x01) << noDay;
        EXPECT_FALSE(hasWeekdayBit(&mask, noDay)) << noDay;
    }
}

TEST(Bitrates, SmallerSideSelectsTheList) {
    const std::pair<const char*, int> smallest[] = {{"640:480", 64},   {"960:481", 128},  {"1280:719", 128},
                                                    {"1280:720", 256}, {"720:1280", 256}, {"1920:1080", 256}};
    for (const auto& [resolution, bitrate] : smallest)
        EXPECT_EQ(bitratesForResolution(resolution).front(), bitrate) << resolution;
    EXPECT_EQ(bitrateLabelsForResolution("640:480"),
              (std::vector<std::string>{"64k", "128k", "256k", "384k", "512k", "768k", "1024k"}));
    EXPECT_TRUE(bitratesForResolution("720").empty());
}
