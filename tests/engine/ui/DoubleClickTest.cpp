#include "engine/ui/DoubleClick.h"

#include "engine/core/Touch.h"
#include "engine/ui/Widget.h"
#include "tests/support/FingerTest.h"

using namespace engine;
using namespace engine::ui;

namespace {

class DoubleClickTest : public FingerTest {
protected:
    DoubleClickTest() { dropStrayDoubleClicks(); }

    Widget* place(const std::function<void()>& onClick) {
        Widget* widget = Widget::create();
        widget->setUseRendererSize(false);
        widget->setContentSize({100, 50});
        widget->setPosition({320, 569});
        widget->setTouchEnabled(true);
        widget->setClickCallback([onClick](Ref*) { onClick(); });
        scene->addChild(widget);
        return widget;
    }
    void click(std::intptr_t id = Touch::MOUSE_ID) {
        host().refresh();
        surface().touchBegan(id, {320, 569});
        surface().touchEnded(id, {320, 569});
    }
};

} // namespace

TEST_F(DoubleClickTest, ASecondClickDoesNotReachWhatTheFirstBrought) {
    int opened = 0;
    int deleted = 0;
    place([&] {
        ++opened;
        place([&] { ++deleted; });
    });
    click();
    click();
    EXPECT_EQ(deleted, 0);
    click(); // meant, for by now everyone has seen it
    EXPECT_EQ(deleted, 1);
    click();
    EXPECT_EQ(deleted, 2); // as often as one presses the same
    EXPECT_EQ(opened, 1);
}

TEST_F(DoubleClickTest, AClickAfterAPauseAndAFingerDoReachIt) {
    int deleted = 0;
    place([&] { place([&] { place([&] { ++deleted; }); }); });
    click();
    host().refresh(30);
    click();
    click(1);
    EXPECT_EQ(deleted, 1);
}
