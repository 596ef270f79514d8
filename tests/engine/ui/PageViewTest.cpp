#include "engine/ui/PageView.h"

#include "engine/ui/LayoutComponent.h"
#include "engine/ui/WidgetHelper.h"
#include "tests/support/FingerTest.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace engine::ui;

namespace {

/// The perspective magnifies the picture a little, so that a drag isn't quite as long in the view as on the surface.
auto areNear(float first, float second, float third) {
    return testing::ElementsAre(testing::FloatNear(first, 0.5f), testing::FloatNear(second, 0.5f),
                                testing::FloatNear(third, 0.5f));
}

class VerticalView : public PageView {
public:
    static VerticalView* create() {
        auto view = makeRef<VerticalView>();
        view->m_behavior.direction = Direction::VERTICAL;
        view->init();
        return view.autorelease();
    }
};

/// Three pages of 300 x 300 at (0, 0).
class PageViewTest : public FingerTest {
protected:
    void SetUp() override {
        FingerTest::SetUp();
        useView(PageView::create());
    }

    void useView(PageView* newView) {
        scene->removeAllChildren();
        view = newView;
        view->setContentSize({300, 300});
        view->setGenericEventCallback([this](Ref*, int) { ++turns; });
        for (int i = 0; i < 3; ++i)
            view->appendPage(Layout::create());
        scene->addChild(view);
        host().refresh();
    }

    std::vector<float> getPlaces(float Vec2::*axis = &Vec2::x) const {
        std::vector<float> places;
        for (const Widget* page : view->getPages())
            places.push_back(page->getPosition().*axis);
        return places;
    }

    PageView* view = nullptr;
    int turns = 0;
};

} // namespace

TEST_F(PageViewTest, TurnsThePageThatWasDraggedHalfWay) {
    view->appendPage(view->getPages()[0]);
    view->appendPage(nullptr);
    EXPECT_THAT(getPlaces(), areNear(0, 300, 600));
    EXPECT_EQ(view->getPages()[2]->getContentSize(), Size(300, 300));

    press({250, 100});
    dragBy({-140, 20});
    EXPECT_THAT(getPlaces(), areNear(-140, 160, 460));
    lift();
    host().refresh(14);
    EXPECT_THAT(getPlaces(), areNear(0, 300, 600));
    EXPECT_EQ(turns, 1);

    press({250, 100});
    dragBy({-160, 0});
    lift();
    host().refresh(10);
    EXPECT_EQ(turns, 1); // it takes 0.2 s
    host().refresh(4);
    EXPECT_EQ(turns, 2);
    EXPECT_EQ(view->getCurrentPage(), 1);
    EXPECT_THAT(getPlaces(), areNear(-300, 0, 300));

    view->turnToPage(3);
    EXPECT_EQ(view->getCurrentPage(), 1);
}

TEST_F(PageViewTest, StopsAtTheFirstAndTheLastPage) {
    press({50, 100});
    dragBy({200, 0});
    EXPECT_THAT(getPlaces(), areNear(0, 300, 600));
    lift();
    view->turnToPage(2);
    host().refresh(14);
    press({250, 100});
    dragBy({-200, 0});
    EXPECT_THAT(getPlaces(), areNear(-600, -300, 0));
    lift();
}

TEST_F(PageViewTest, VerticalPagesFollowBelow) {
    useView(VerticalView::create());
    EXPECT_THAT(getPlaces(&Vec2::y), areNear(0, -300, -600));
    press({100, 50});
    dragBy({0, 160});
    lift();
    host().refresh(14);
    EXPECT_THAT(getPlaces(&Vec2::y), areNear(300, 0, -300));
    press({100, 250});
    dragBy({0, -160});
    lift();
    host().refresh(14);
    EXPECT_EQ(view->getCurrentPage(), 0);
}

TEST_F(PageViewTest, TakesOverADragThatBeganOnAPage) {
    int clicks = 0;
    Widget* page = view->getPages()[0];
    page->setTouchEnabled(true);
    page->setClickCallback([&](Ref*) { ++clicks; });
    press({250, 100});
    dragBy({-5, 0});
    EXPECT_THAT(getPlaces(), areNear(0, 300, 600));
    lift();
    EXPECT_EQ(clicks, 1);
    host().refresh(14);
    press({250, 100});
    dragBy({-20, 0});
    dragBy({20, 0});
    lift();
    EXPECT_EQ(clicks, 1);
    host().refresh(14);
    press({250, 100});
    dragBy({-160, 0});
    lift();
    EXPECT_EQ(clicks, 1);
    host().refresh(14);
    EXPECT_EQ(view->getCurrentPage(), 1);
}

TEST_F(PageViewTest, LayoutComponentsFollowTheParentsSize) {
    Layout* box = Layout::create();
    LayoutComponent* component = box->obtainLayoutComponent();
    EXPECT_EQ(box->obtainLayoutComponent(), component);
    component->setUsingPercentSize(true);
    component->setPercentSize({0.5f, 0.25f});
    EXPECT_EQ(box->getContentSize(), Size());

    // The refresh passes through the view, whose pages have no component.
    view->getPages()[0]->addChild(box);
    view->obtainLayoutComponent();
    view->setContentSize({200, 100});
    WidgetHelper::refreshComponentLayouts(scene);
    EXPECT_EQ(box->getContentSize(), Size(100, 25));
}
