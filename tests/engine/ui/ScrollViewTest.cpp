#include "engine/ui/ScrollView.h"

#include "engine/ui/ScrollViewBar.h"
#include "engine/ui/WheelScrolling.h"
#include "tests/support/FingerTest.h"

#include <gmock/gmock.h>

#include <cmath>

using namespace engine;
using namespace engine::ui;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using EventType = ScrollView::EventType;

/// The perspective magnifies the picture a little, so that points of the content aren't quite those of the surface.
constexpr float TOLERANCE = 0.5f;

class BouncingView : public ScrollView {
public:
    static BouncingView* create() {
        auto view = makeRef<BouncingView>();
        view->m_behavior.bounce = true;
        view->init();
        return view.autorelease();
    }
};

/// A view of 300 x 200 at (100, 100).
class ScrollViewTest : public FingerTest {
protected:
    void SetUp() override {
        FingerTest::SetUp();
        if (!IsSkipped() && !HasFatalFailure())
            useView(ScrollView::create(), {300, 2000});
    }

    void useView(ScrollView* newView, const Size& content) {
        scene->removeAllChildren();
        view = newView;
        view->setContentSize({300, 200});
        view->resizeInnerContainer(content);
        view->setPosition({100, 100});
        view->setScrollEventCallback([this](Ref*, EventType event) { events.push_back(event); });
        scene->addChild(view);
        host().refresh();
        events.clear();
    }

    /// How far the content stands above the place where its top is shown.
    float scrolled() const {
        return view->innerContainer()->getPositionY() - 200 + view->innerContainer()->getContentSize().height;
    }

    /// The events since the last call.
    std::vector<EventType> takeEvents() { return std::exchange(events, {}); }

    Widget* addButton(const Rect& rect) {
        Widget* button = Widget::create();
        button->setUseRendererSize(false);
        button->setContentSize(rect.size);
        button->setAnchorPoint({0, 0});
        button->setPosition(rect.origin);
        button->setTouchEnabled(true);
        button->setClickCallback([this](Ref*) { ++clicks; });
        view->addChild(button);
        return button;
    }

    ScrollView* view = nullptr;
    std::vector<EventType> events;
    int clicks = 0;
};

} // namespace

TEST_F(ScrollViewTest, FollowsTheFingerAndStopsAtItsEnds) {
    press({200, 200});
    dragBy({30, 50});
    EXPECT_NEAR(scrolled(), 50, TOLERANCE);
    EXPECT_FLOAT_EQ(view->innerContainer()->getPositionX(), 0);
    EXPECT_THAT(takeEvents(), ElementsAre(EventType::INNER_CONTAINER_MOVED, EventType::SCROLLING));

    dragBy({0, -60});
    EXPECT_EQ(scrolled(), 0);
    EXPECT_THAT(takeEvents(),
                ElementsAre(EventType::INNER_CONTAINER_MOVED, EventType::SCROLLING, EventType::REACHED_TOP));

    // Again and again, without moving.
    dragBy({0, -10});
    EXPECT_THAT(takeEvents(), ElementsAre(EventType::INNER_CONTAINER_MOVED, EventType::REACHED_TOP));

    view->jumpToVerticalPercent(100);
    takeEvents();
    dragBy({0, 5});
    EXPECT_EQ(scrolled(), 1800);
    EXPECT_THAT(takeEvents(), ElementsAre(EventType::INNER_CONTAINER_MOVED, EventType::REACHED_BOTTOM));

    // Outside the view the finger does nothing.
    dragBy({0, 300});
    EXPECT_THAT(takeEvents(), IsEmpty());
}

TEST_F(ScrollViewTest, ReportsTheEndsOfBothAxesInOrder) {
    useView(ScrollView::create(), {400, 300});
    view->setDirection(ScrollView::Direction::BOTH);
    EXPECT_FALSE(view->scrollChildren(-150, 150));
    EXPECT_THAT(takeEvents(), ElementsAre(EventType::INNER_CONTAINER_MOVED, EventType::SCROLLING,
                                          EventType::REACHED_BOTTOM, EventType::REACHED_RIGHT));
    EXPECT_EQ(view->innerContainer()->getPosition(), Vec2(-100, 0));
}

TEST_F(ScrollViewTest, GoesOnAfterAQuickRelease) {
    struct {
        const char* name;
        Vec2 step; // in each frame
        int steps;
        float distance; // after the release
        int frames;
    } const cases[] = {
        {"well inside", {0, 23.3333f}, 7, 560, 120},
        {"no faster than 2500 points a second", {0, 60}, 3, 2500 * 2500 / 700.0f / 5, 215},
        {"a finger that has slowed down", {0, 1}, 6, 60 * 60 / 700.0f / 5, 6},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        useView(ScrollView::create(), {300, 9000});
        press({200, 101});
        dragBy(each.step, each.steps);
        const float released = scrolled();
        lift();
        takeEvents();
        host().refresh(each.frames - 2);
        const float nearlyThere = scrolled();
        host().refresh(10);
        EXPECT_NEAR(scrolled() - released, each.distance, each.distance * 0.03f + 3);
        EXPECT_NEAR(scrolled(), nearlyThere, 0.1f);
        EXPECT_THAT(takeEvents(), Each(EventType::INNER_CONTAINER_MOVED));
        host().refresh(10);
        EXPECT_THAT(takeEvents(), IsEmpty());
    }
}

TEST_F(ScrollViewTest, InertiaEndsExactlyAtTheContentsEnd) {
    view->resizeInnerContainer({300, 500});
    press({200, 110});
    dragBy({0, 40}, 3);
    lift();
    takeEvents();
    host().refresh(60);
    EXPECT_EQ(scrolled(), 300);
    EXPECT_THAT(takeEvents(), Each(EventType::INNER_CONTAINER_MOVED));
}

TEST_F(ScrollViewTest, StaysAfterASlowRelease) {
    press({200, 110});
    host().refresh(40); // the finger rested before it moved
    dragBy({0, 20}, 3);
    lift();
    const float released = scrolled();
    host().refresh(20);
    EXPECT_EQ(scrolled(), released);

    // A quick one glides on, also when somebody sets the machine's clock back meanwhile.
    press({200, 110});
    dragBy({0, 20});
    host().clock().set(host().clock().now() - std::chrono::seconds(5));
    dragBy({0, 20});
    lift();
    host().refresh(20);
    EXPECT_GT(scrolled(), released + 50);
}

TEST_F(ScrollViewTest, StaysWhereTheFingerRested) {
    struct {
        const char* name;
        Vec2 tremble;
        int trembles; // each after 4 frames
    } const cases[] = {
        {"a mouse says nothing meanwhile", {}, 0},
        {"a finger isn't quite still", {0, 0.5f}, 3},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        useView(ScrollView::create(), {300, 9000});
        press({200, 101});
        dragBy({0, 15}, 10);
        for (int i = 0; i < each.trembles; ++i) {
            host().refresh(3);
            dragBy(each.tremble);
        }
        host().refresh(each.trembles == 0 ? 12 : 3);
        const float rested = scrolled();
        lift();
        host().refresh(60);
        EXPECT_NEAR(scrolled(), rested, TOLERANCE);
    }
}

TEST_F(ScrollViewTest, ATouchStopsTheContent) {
    press({200, 110});
    dragBy({0, 40}, 3);
    lift();
    host().refresh(5);
    press({200, 150});
    const float stopped = scrolled();
    host().refresh(20);
    EXPECT_EQ(scrolled(), stopped);
}

TEST_F(ScrollViewTest, BouncingContentSpringsBack) {
    useView(BouncingView::create(), {300, 500});
    press({200, 290});
    dragBy({0, -40});
    EXPECT_NEAR(scrolled(), -40, TOLERANCE);
    dragBy({0, -40});
    EXPECT_NEAR(scrolled(), -60, TOLERANCE); // half as fast beyond the end
    lift();
    takeEvents();
    host().refresh();
    EXPECT_THAT(takeEvents(), ElementsAre(EventType::INNER_CONTAINER_MOVED, EventType::BOUNCING_TOP));
    EXPECT_GT(scrolled(), -60);
    host().refresh(60);
    EXPECT_EQ(scrolled(), 0);
}

TEST_F(ScrollViewTest, TakesOverADragThatBeganOnAButton) {
    Widget* button = addButton({0, 1850, 300, 100}); // on the screen from y 150 to 250

    tap({200, 200});
    EXPECT_EQ(clicks, 1);

    // 163 points an inch: the list waits for 7.1 of them.
    press({200, 200});
    dragBy({40, 7});
    EXPECT_TRUE(button->isPressed());
    EXPECT_EQ(scrolled(), 0);
    dragBy({0, 13});
    EXPECT_FALSE(button->isPressed());
    EXPECT_NEAR(scrolled(), 13, TOLERANCE);
    lift();
    EXPECT_EQ(clicks, 1);
    host().refresh(60);

    // The view's own touches are as before.
    view->jumpToVerticalPercent(50);
    press({200, 200});
    dragBy({0, 10});
    EXPECT_NEAR(scrolled(), 910, TOLERANCE);
    lift();
}

TEST_F(ScrollViewTest, ADragThatEndsWhereItBeganClicksNothing) {
    addButton({0, 0, 300, 2000});
    press({200, 200});
    dragBy({0, 20});
    dragBy({0, -20});
    lift();
    EXPECT_EQ(clicks, 0);
    tap({200, 200});
    EXPECT_EQ(clicks, 1);
}

TEST_F(ScrollViewTest, ATouchThatStopsItClicksNothing) {
    addButton({0, 0, 300, 2000});
    const auto fling = [this] {
        press({200, 110});
        dragBy({0, 20}, 4);
        lift();
    };
    fling();
    host().refresh(10);
    tap({200, 200});
    const float stopped = scrolled();
    host().refresh(10);
    EXPECT_EQ(scrolled(), stopped);
    EXPECT_EQ(clicks, 0);
    tap({200, 200});
    EXPECT_EQ(clicks, 1);

    fling();
    host().refresh(80); // it creeps on, but people hit what they mean
    const float creeping = scrolled();
    host().refresh();
    EXPECT_NE(scrolled(), creeping);
    tap({200, 200});
    EXPECT_EQ(clicks, 2);
}

TEST_F(ScrollViewTest, WithoutTouchesLeavesThemToTheWidgetsAbove) {
    useView(ScrollView::create(), {300, 2000});
    ScrollView* inner = ScrollView::create();
    inner->setContentSize({300, 200});
    inner->setPosition({0, 1800});
    inner->setTouchEnabled(false);
    view->addChild(inner);
    Widget* button = addButton({0, 0, 300, 200});
    button->retain();
    button->removeFromParent();
    inner->addChild(button);
    button->release();

    press({200, 200});
    dragBy({0, 20});
    EXPECT_NEAR(scrolled(), 20, TOLERANCE);
    lift();
}

TEST_F(ScrollViewTest, ADragLostWithACancelledChildTouchHealsItself) {
    addButton({0, 1900, 300, 100});
    press({200, 250});
    surface().touchCancelled(1);
    press({200, 120});
    dragBy({0, 20});
    lift();
    EXPECT_EQ(scrolled(), 0);
    press({200, 120});
    dragBy({0, 20});
    lift();
    EXPECT_NEAR(scrolled(), 20, TOLERANCE);
}

TEST_F(ScrollViewTest, ACallbackMayRemoveTheView) {
    view->setScrollEventCallback([this](Ref*, EventType) {
        view->setScrollEventCallback(nullptr);
        view->removeFromParent();
    });
    press({200, 200});
    dragBy({0, 20});
    lift();
    EXPECT_FALSE(scene->getChildren().contains(view));
}

TEST_F(ScrollViewTest, KeepsTheTopInPlaceWhenTheContentChanges) {
    Layout* inner = view->innerContainer();
    view->jumpInnerContainerTo({0, -1500}); // 300 points down
    view->resizeInnerContainer({300, 1000});
    EXPECT_EQ(scrolled(), 300);
    view->resizeInnerContainer({300, 400}); // there are only 200 left
    EXPECT_EQ(scrolled(), 200);
    view->resizeInnerContainer({10, 10});
    EXPECT_EQ(inner->getContentSize(), Size(300, 200));
    EXPECT_EQ(inner->getPosition(), Vec2(0, 0));

    view->resizeInnerContainer({300, 1000});
    view->jumpToVerticalPercent(100);
    view->setContentSize({300, 200}); // the same: back to the top all the same
    EXPECT_EQ(scrolled(), 0);
}

TEST_F(ScrollViewTest, JumpsToAPartOfTheContent) {
    for (const auto& [percent, expected] : {std::pair{0, 0}, {50, 900}, {100, 1800}, {-10, 0}, {110, 1980}}) {
        view->jumpToVerticalPercent(static_cast<float>(percent));
        EXPECT_NEAR(scrolled(), expected, TOLERANCE) << percent;
    }
}

TEST_F(ScrollViewTest, DuplicatesItsContent) {
    addButton({10, 20, 30, 40})->setName("button");
    view->setLayoutType(Layout::LayoutType::HORIZONTAL);
    view->setDirection(ScrollView::Direction::HORIZONTAL);
    view->setScrollBarThickness(4);
    auto* copy = dynamic_cast<ScrollView*>(view->duplicate());
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->getDirection(), ScrollView::Direction::HORIZONTAL);
    EXPECT_EQ(copy->getLayoutType(), Layout::LayoutType::HORIZONTAL);
    EXPECT_EQ(copy->innerContainer()->getContentSize(), Size(300, 2000));
    EXPECT_NE(copy->getChildByName("button"), view->getChildByName("button"));
    EXPECT_TRUE(copy->getChildByName("button"));
}

TEST_F(ScrollViewTest, BarShowsWhatPartIsVisibleAndFades) {
    view->resizeInnerContainer({300, 400});
    view->jumpToVerticalPercent(50);
    ScrollViewBar* bar = ScrollViewBar::create(view, ScrollView::Direction::VERTICAL);
    view->addProtectedChild(bar, 2);
    EXPECT_FALSE(bar->isVisible());

    // The view leaves 160 points between the margins, half of which the bar takes.
    bar->followScroll({0, 0});
    EXPECT_EQ(bar->getPosition(), Vec2(280, 60));
    EXPECT_EQ(bar->getDisplayedOpacity(), 102);
    host().refresh(6);
    EXPECT_NEAR(bar->getDisplayedOpacity(), 51, 1);

    // A finger holds it, and it fades anew from there.
    bar->noteTouchDown();
    host().refresh(30);
    EXPECT_NEAR(bar->getDisplayedOpacity(), 51, 1);
    bar->noteTouchUp();
    host().refresh(6);
    EXPECT_NEAR(bar->getDisplayedOpacity(), 51, 1);
    host().refresh(7);
    EXPECT_FALSE(bar->isVisible());

    // Dragged 10 points beyond the top the bar is shorter, and still within its margins.
    view->innerContainer()->setPositionY(-210);
    bar->followScroll({0, 10});
    EXPECT_NEAR(bar->getPositionY(), 180 - 160 * 200 / 600.0f, TOLERANCE);

    bar->setThickness(6);
    EXPECT_EQ(bar->getThickness(), 6);
    bar->setAutoHide(false);
    host().refresh(30);
    EXPECT_EQ(bar->getDisplayedOpacity(), 102);
}

TEST_F(ScrollViewTest, FollowsTheWheelUnderThePointer) {
    followWheel();
    const auto turn = [this](const Vec2& point, float notches) {
        surface().scrolled(EventScroll::Kind::WHEEL, {point.x, 1138 - point.y}, {0, notches});
        host().refresh(40);
    };
    addButton({0, 1800, 300, 200}); // what lies inside doesn't keep the wheel
    const float notch = std::pow(200.0f, 2.0f / 3);
    turn({200, 200}, 2);
    EXPECT_NEAR(scrolled(), 2 * notch, TOLERANCE);
    turn({50, 50}, 1); // beside it
    EXPECT_NEAR(scrolled(), 2 * notch, TOLERANCE);
    turn({200, 200}, 1000);
    EXPECT_NEAR(scrolled(), 1800, TOLERANCE);
    EXPECT_EQ(takeEvents().back(), EventType::REACHED_BOTTOM);
    turn({200, 200}, -1);
    EXPECT_NEAR(scrolled(), 1800 - notch, TOLERANCE);

    surface().scrolled(EventScroll::Kind::FINGERS, {200, 938}, {0, -1});
    EXPECT_NEAR(scrolled(), 1800 - 2 * notch, TOLERANCE); // at once
    surface().scrolled(EventScroll::Kind::RELEASED, {200, 938}, {0, -10});
    host().refresh(60);
    EXPECT_LT(scrolled(), 1800 - 2.5f * notch); // and on

    Layout* cover = Layout::create();
    cover->setContentSize({640, 1138});
    cover->setTouchEnabled(true);
    scene->addChild(cover, 1);
    host().refresh(60);
    const float before = scrolled();
    turn({200, 200}, -1);
    EXPECT_EQ(scrolled(), before);
}
