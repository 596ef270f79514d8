#include "engine/core/Geometry.h"

#include "engine/core/AffineTransform.h"
#include "engine/core/Mat4.h"
#include "engine/core/MathUtil.h"

#include <cmath>
#include <numbers>

using namespace engine;

TEST(Geometry, EqualityIsTolerantButStrict) {
    const float below = std::nextafter(FLOAT_EPSILON, 0.0f);
    EXPECT_EQ(Vec2(), Vec2(below, -below));
    EXPECT_NE(Vec2(), Vec2(FLOAT_EPSILON, 0));
    EXPECT_NE(Vec2(), Vec2(0, -FLOAT_EPSILON));
    EXPECT_EQ(Size(), Size(below, below));
    EXPECT_NE(Size(), Size(0, FLOAT_EPSILON));
    EXPECT_EQ(Rect(), Rect(below, below, below, below));
    EXPECT_NE(Rect(), Rect(0, FLOAT_EPSILON, 0, 0));
    EXPECT_NE(Rect(), Rect(0, 0, FLOAT_EPSILON, 0));
}

TEST(Geometry, NormalizingKeepsVectorsWithoutDirection) {
    Vec2 point(3, -4);
    point.normalize();
    EXPECT_FLOAT_EQ(point.x, 0.6f);
    EXPECT_FLOAT_EQ(point.y, -0.8f);
    Vec3 vector(0, 0, -5);
    vector.normalize();
    EXPECT_EQ(vector, Vec3(0, 0, -1));

    const float tiny = 1e-38f;
    Vec2 shortPoint(tiny, 0);
    shortPoint.normalize();
    EXPECT_EQ(shortPoint.x, tiny);
    Vec3 shortVector(0, tiny, 0);
    shortVector.normalize();
    EXPECT_EQ(shortVector, Vec3(0, tiny, 0));
}

TEST(Geometry, EdgesOfRectanglesCountAsInside) {
    const Rect rect(10, 20, 30, 40);
    EXPECT_TRUE(rect.containsPoint({10, 20}));
    EXPECT_TRUE(rect.containsPoint({40, 60}));
    EXPECT_FALSE(rect.containsPoint({std::nextafter(40.0f, 50.0f), 30}));
    EXPECT_FALSE(rect.containsPoint({20, std::nextafter(20.0f, 0.0f)}));

    EXPECT_TRUE(rect.intersectsRect({40, 60, 5, 5})) << "a shared corner";
    EXPECT_TRUE(rect.intersectsRect({0, 30, 10, 5})) << "a shared edge";
    EXPECT_TRUE(rect.intersectsRect({15, 25, 1, 1})) << "one within the other";
    EXPECT_FALSE(rect.intersectsRect({std::nextafter(40.0f, 50.0f), 20, 5, 5}));
    EXPECT_FALSE(rect.intersectsRect({10, 0, 30, 19}));
}

TEST(Geometry, AffineTransformsApplyInTheOrderGiven) {
    const float quarterTurn = std::numbers::pi_v<float> / 2;
    const AffineTransform moved = affineTransformTranslate({}, 10, 0);
    const AffineTransform turned = affineTransformRotate({}, quarterTurn);

    const auto expectPoint = [](const AffineTransform& transform, const Vec2& from, const Vec2& to) {
        const Vec2 actual = pointApplyAffineTransform(from, transform);
        EXPECT_NEAR(actual.x, to.x, 1e-5f);
        EXPECT_NEAR(actual.y, to.y, 1e-5f);
    };
    expectPoint(affineTransformConcat(moved, turned), {1, 0}, {0, 11});
    expectPoint(affineTransformConcat(turned, moved), {1, 0}, {10, 1});
    expectPoint(affineTransformTranslate(turned, 5, 0), {0, 0}, {0, 5});
    expectPoint(affineTransformRotate(moved, quarterTurn), {1, 0}, {10, 1});

    const AffineTransform skewed{2, 0.5f, -1, 3, 7, -4};
    expectPoint(affineTransformConcat(skewed, affineTransformInvert(skewed)), {12, 34}, {12, 34});
}

TEST(Geometry, TransformedRectanglesBecomeTheirBounds) {
    const Rect rect(0, 0, 10, 20);
    const AffineTransform quarterTurn{0, 1, -1, 0, 100, 0};
    EXPECT_EQ(rectApplyAffineTransform(rect, quarterTurn), Rect(80, 0, 20, 10));

    Mat4 matrix;
    matrix.m[0] = 0;
    matrix.m[1] = 1;
    matrix.m[4] = -1;
    matrix.m[5] = 0;
    matrix.m[12] = 100;
    matrix.m[14] = 50; // depth has no part in it
    EXPECT_EQ(rectApplyTransform(rect, matrix), Rect(80, 0, 20, 10));

    AffineTransform flat;
    affineTransformFromMat4(matrix.m, &flat);
    EXPECT_EQ(rectApplyAffineTransform(rect, flat), Rect(80, 0, 20, 10));
}

TEST(Geometry, NextPowerOfTwo) {
    const std::pair<int, int> cases[] = {
        {0, 0}, {1, 1}, {2, 2}, {5, 8}, {1024, 1024}, {1025, 2048}, {1 << 30, 1 << 30}};
    for (const auto& [value, expected] : cases)
        EXPECT_EQ(nextPowerOfTwo(value), expected) << value;
}
