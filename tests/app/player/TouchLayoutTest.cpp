#include "app/player/TouchLayout.h"

#include "app/player/PictureZoom.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/ui/Layout.h"
#include "tests/support/ShellTest.h"

#include <gmock/gmock.h>

using namespace engine;

namespace {

/// A stage in the lower half of the screen, and a picture of the same size on it.
class TouchLayoutTest : public ShellTest {
protected:
    TouchLayoutTest() {
        stage->addChild(picture);
        picture->setAnchorPoint({0.5f, 0.5f});
        picture->setPosition(Vec2(320, 200));
        stage->addChild(TouchLayout::create(SIZE, zoom,
                                            {.onTap = [this] { ++taps; },
                                             .onSwipe = [this](TouchLayout::Direction way) { swipes.push_back(way); },
                                             .mayTouch = [] { return true; },
                                             .hasPicture = [this] { return hasPicture; }}));
        scene->addChild(stage);
        host().refresh(70);
    }

    void doubleTap(const Vec2& point) {
        tap(point);
        host().refresh(5);
        tap(point);
        host().refresh(30);
    }
    /// Whether a point of the picture lies there on the screen; a finger is no more exact.
    bool isAt(const Vec2& point, const Vec2& place) const {
        return picture->convertToWorldSpace(point).distance(place) < 1;
    }

    static constexpr Size SIZE{640, 400};
    const RefPtr<Node> stage = createLayoutWithSize(SIZE);
    const RefPtr<Node> picture = createLayoutWithSize(SIZE);
    PictureZoom zoom{*picture};
    int taps = 0;
    std::vector<TouchLayout::Direction> swipes;
    bool hasPicture = true;
};

TEST_F(TouchLayoutTest, TellsOneTapFromTwo) {
    tap({100, 100});
    host().refresh(30);
    EXPECT_EQ(taps, 1);
    tap({100, 500}); // beside the stage
    host().refresh(30);
    EXPECT_EQ(taps, 1);
    press({100, 100}); // no finger stands still
    dragBy({6, -8});
    lift();
    host().refresh(30);
    EXPECT_EQ(taps, 2);

    doubleTap({100, 300});
    EXPECT_EQ(taps, 2);
    EXPECT_EQ(picture->getScale(), 2);
    EXPECT_TRUE(isAt({100, 300}, {100, 300}));
    doubleTap({100, 300});
    EXPECT_EQ(picture->getScale(), 1);
    EXPECT_TRUE(isAt({}, {}));
}

TEST_F(TouchLayoutTest, MovesThePictureUpToItsEdges) {
    press({300, 200});
    dragBy({50, 0});
    lift();
    host().refresh(30);
    EXPECT_EQ(taps, 0);
    EXPECT_TRUE(isAt({}, {}));

    doubleTap({320, 200});
    press({300, 200});
    dragBy({50, -20});
    EXPECT_TRUE(isAt({320, 200}, {370, 180}));
    dragBy({600, -600});
    EXPECT_TRUE(isAt({0, 400}, {0, 400}));
    lift();
}

TEST_F(TouchLayoutTest, ZoomsWithTwoFingers) {
    const auto touch = [this](int finger, float x) { surface().touchMoved(finger, {x, 1138 - 200}); };
    surface().touchBegan(1, {300, 1138 - 200});
    surface().touchBegan(2, {340, 1138 - 200});
    touch(1, 280);
    touch(2, 360);
    EXPECT_NEAR(picture->getScale(), 2, 0.01);
    touch(1, 100);
    touch(2, 500);
    EXPECT_EQ(picture->getScale(), 3);
    touch(1, 310);
    touch(2, 312);
    EXPECT_EQ(picture->getScale(), 1);
    EXPECT_TRUE(isAt({}, {}));
    surface().touchEnded(1, {310, 1138 - 200});
    surface().touchEnded(2, {312, 1138 - 200});
    host().refresh(30);
    EXPECT_EQ(taps, 0);
}

TEST_F(TouchLayoutTest, LeavesTheCameraAloneWhenTheFingersPartAfterZooming) {
    constexpr float Y = 1138 - 200;
    for (const int last : {1, 2}) {
        surface().touchBegan(1, {300, Y});
        surface().touchBegan(2, {400, Y});
        surface().touchMoved(2, {380, Y});
        surface().touchEnded(3 - last, {300, Y});
        surface().touchMoved(last, {340, Y});
        surface().touchEnded(last, {340, Y});
    }
    EXPECT_EQ(picture->getScale(), 1);
    EXPECT_THAT(swipes, testing::IsEmpty());
}

TEST_F(TouchLayoutTest, ZoomsWithTheWheelWhereThePointerIs) {
    const auto turn = [this](const Vec2& place, float notches) {
        surface().scrolled(EventScroll::Kind::WHEEL, {place.x, 1138 - place.y}, {0, notches});
    };
    turn({100, 500}, -1); // beside the stage
    EXPECT_EQ(picture->getScale(), 1);
    turn({100, 300}, -2);
    EXPECT_GT(picture->getScale(), 1.5);
    EXPECT_TRUE(isAt({100, 300}, {100, 300}));
    turn({500, 100}, 5);
    EXPECT_TRUE(isAt({}, {}));

    const RefPtr<ui::Layout> bar = createLayoutWithSize(SIZE);
    bar->setTouchEnabled(true);
    scene->addChild(bar);
    turn({100, 300}, -2);
    EXPECT_EQ(picture->getScale(), 1);
}

TEST_F(TouchLayoutTest, ReportsSwipes) {
    using enum TouchLayout::Direction;
    const auto swipe = [this](const Vec2& way) {
        press({300, 200});
        dragBy(way);
        lift();
    };
    for (const Vec2& way : {Vec2(40, 10), {-40, 10}, {10, 40}, {10, -40}, {40, 40}, {9, 0}})
        swipe(way);
    EXPECT_THAT(swipes, testing::ElementsAre(RIGHT, LEFT, UP, DOWN));

    doubleTap({320, 200});
    swipe({40, 0});
    EXPECT_EQ(swipes.size(), 4U);
    hasPicture = false;
    zoom.reset();
    doubleTap({320, 200});
    EXPECT_EQ(picture->getScale(), 1);
}

} // namespace
