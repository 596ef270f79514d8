#include "engine/core/Color.h"

#include <limits>

using namespace engine;

TEST(Color, FloatsBecomeWholeBytes) {
    const float nan = std::numeric_limits<float>::quiet_NaN();
    const std::pair<float, int> cases[] = {{0, 0},      {0.5f, 127},  {0.999f, 254}, {1, 255},
                                           {1.5f, 255}, {1e30f, 255}, {-0.5f, 0},    {nan, 0}};
    for (const auto& [channel, byte] : cases)
        EXPECT_EQ(Color4B(Color4F(0, channel, 0, 0)).g, byte) << channel;
}

TEST(Color, ComparisonBetweenBytesAndFloatsDependsOnTheSide) {
    const Color4F half(0.5f, 0.5f, 0.5f, 1);
    const Color4B bytes(127, 127, 127, 255);
    EXPECT_TRUE(bytes == half);
    EXPECT_FALSE(bytes != half);
    EXPECT_TRUE(half != bytes) << "127 / 255 is not 0.5";
    EXPECT_TRUE(Color4F(127 / 255.0f, 0, 1, 1) == Color4B(127, 0, 255, 255));
    EXPECT_FALSE(Color4B::WHITE == Color4F(2, 1, 1, 1)) << "too bright a colour equals none";
}
