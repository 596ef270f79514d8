#include "engine/core/Touch.h"

#include "engine/core/Director.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(TouchTest, MeasuresMovesFromTheFirstPointUpwards) {
    Director* director = Director::getInstance();
    director->setWinSize(Size(640, 1138));
    director->setProjection(Projection::ORTHOGRAPHIC_2D); // the perspective one magnifies a little
    Touch touch;
    touch.updatePoint(3, 100, 200);
    EXPECT_EQ(touch.getSlot(), 3);
    EXPECT_EQ(touch.getLocation(), Vec2(100, 938));
    EXPECT_EQ(touch.getDelta(), Vec2(0, 0));

    touch.updatePoint(3, 110, 180);
    EXPECT_EQ(touch.getPreviousLocation(), Vec2(100, 938));
    EXPECT_EQ(touch.getDelta(), Vec2(10, 20));
}
