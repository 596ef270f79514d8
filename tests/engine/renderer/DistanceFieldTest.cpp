#include "engine/renderer/DistanceField.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace engine;

TEST(DistanceFieldTest, FallsBySixteenForEachPixelFromAStraightEdge) {
    constexpr int size = 16;
    constexpr int width = size + 6;
    const std::vector<unsigned char> square(size * size, 255);
    const auto map = makeDistanceMap(square.data(), size, size, size);
    ASSERT_EQ(map.size(), std::size_t{width} * width);
    // Along a row through the middle; the square begins at column 3.
    const unsigned char* row = map.data() + 8 * width;
    EXPECT_EQ((std::vector<int>(row, row + 7)), (std::vector<int>{88, 104, 120, 136, 152, 168, 184}));
    // Down through the lower edge; the square begins at row 0.
    std::vector<int> column;
    for (int y = size - 2; y < size + 3; ++y) {
        column.push_back(map[y * width + 11]);
    }
    EXPECT_EQ(column, (std::vector<int>{152, 136, 120, 104, 88}));
}

TEST(DistanceFieldTest, MeasuresACurveToAFractionOfAPixel) {
    constexpr int size = 41;
    constexpr double radius = 14.3;
    std::vector<unsigned char> disc(size * size);
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            const double inside = radius - std::hypot(x - 20, y - 20) + 0.5;
            disc[y * size + x] = static_cast<unsigned char>(std::clamp(inside, 0.0, 1.0) * 255);
        }
    }
    const auto map = makeDistanceMap(disc.data(), size, size, size);
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            const double distance = std::hypot(x - 20, y - 20) - radius;
            const double expected = std::clamp(128 - distance * 16, 0.0, 255.0);
            ASSERT_NEAR(map[y * (size + 6) + x + 3], expected, 16 * 0.3) << x << ", " << y;
        }
    }
}
