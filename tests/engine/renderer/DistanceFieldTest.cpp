#include "engine/renderer/DistanceField.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

using namespace engine;

TEST(DistanceFieldTest, FallsBySixteenForEachPixelFromAStraightEdge) {
    constexpr int SIZE = 16;
    constexpr int WIDTH = SIZE + 6;
    const std::vector<unsigned char> square(SIZE * SIZE, 255);
    const auto map = makeDistanceMap(square.data(), SIZE, SIZE, SIZE);
    ASSERT_EQ(map.size(), std::size_t{WIDTH} * WIDTH);
    // Along a row through the middle; the square begins at column 3.
    const unsigned char* row = map.data() + 8 * WIDTH;
    EXPECT_EQ((std::vector<int>(row, row + 7)), (std::vector<int>{88, 104, 120, 136, 152, 168, 184}));
    // Down through the lower edge; the square begins at row 0.
    std::vector<int> column;
    for (int y = SIZE - 2; y < SIZE + 3; ++y)
        column.push_back(map[y * WIDTH + 11]);
    EXPECT_EQ(column, (std::vector<int>{152, 136, 120, 104, 88}));
}

TEST(DistanceFieldTest, MeasuresACurveToAFractionOfAPixel) {
    constexpr int SIZE = 41;
    constexpr double RADIUS = 14.3;
    std::vector<unsigned char> disc(SIZE * SIZE);
    for (int y = 0; y < SIZE; ++y) {
        for (int x = 0; x < SIZE; ++x) {
            const double inside = RADIUS - std::hypot(x - 20, y - 20) + 0.5;
            disc[y * SIZE + x] = static_cast<unsigned char>(std::clamp(inside, 0.0, 1.0) * 255);
        }
    }
    const auto map = makeDistanceMap(disc.data(), SIZE, SIZE, SIZE);
    for (int y = 0; y < SIZE; ++y) {
        for (int x = 0; x < SIZE; ++x) {
            const double distance = std::hypot(x - 20, y - 20) - RADIUS;
            const double expected = std::clamp(128 - distance * 16, 0.0, 255.0);
            ASSERT_NEAR(map[y * (SIZE + 6) + x + 3], expected, 16 * 0.3) << x << ", " << y;
        }
    }
}
