#include "engine/ui/DoubleClick.h"

#include "engine/core/Touch.h"
#include "engine/ui/Button.h"
#include "engine/ui/KeyboardFocus.h"
#include "engine/ui/ListView.h"
#include "tests/support/FingerTest.h"

using namespace engine;
using namespace engine::ui;

namespace {

class DoubleClickTest : public FingerTest {
protected:
    static constexpr int FINGER = 1;

    DoubleClickTest() { dropStrayDoubleClicks(); }

    Widget* place(const std::function<void()>& onClick, float x = 320) {
        Widget* widget = Widget::create();
        widget->setUseRendererSize(false);
        widget->setContentSize({100, 50});
        widget->setPosition({x, 569});
        widget->setTouchEnabled(true);
        widget->setClickCallback([onClick](Ref*) { onClick(); });
        scene->addChild(widget);
        return widget;
    }
    void click(std::intptr_t id = Touch::MOUSE_ID, float x = 320) {
        host().refresh();
        surface().touchBegan(id, {x, 569});
        surface().touchEnded(id, {x, 569});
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

TEST_F(DoubleClickTest, AClickAfterAPauseDoesReachIt) {
    int deleted = 0;
    place([&] { place([&] { ++deleted; }); });
    click();
    host().refresh(30);
    click();
    EXPECT_EQ(deleted, 1);
}

TEST_F(DoubleClickTest, KeysPressWhatTheyWentTo) {
    KeyboardFocus::start("none.png");
    int deleted = 0;
    place([&] { place([&] { ++deleted; }); });
    for (int i = 0; i < 2; ++i) {
        for (const auto key : {EventKeyboard::KeyCode::TAB, EventKeyboard::KeyCode::SPACE}) {
            host().refresh();
            surface().keyPressed(key);
            surface().keyReleased(key);
        }
    }
    EXPECT_EQ(deleted, 1);
}

TEST_F(DoubleClickTest, FlicksInARowAllCount) {
    int clicks = 0;
    ListView* list = ListView::create();
    list->setContentSize({640, 1138});
    scene->addChild(list);
    for (int i = 0; i < 200; ++i) {
        Button* row = Button::create();
        row->setNineSliceEnabled(true);
        row->setContentSize({640, 60});
        row->setClickCallback([&](Ref*) { ++clicks; });
        list->appendItem(row);
    }
    host().refresh(2);
    for (int i = 0; i < 4; ++i) {
        const float before = list->innerContainer()->getPositionY();
        surface().touchBegan(FINGER, {320, 800});
        for (const float y : {780, 740, 700, 660, 620}) {
            host().refresh();
            surface().touchMoved(FINGER, {320, y});
        }
        EXPECT_GT(list->innerContainer()->getPositionY(), before + 150) << i;
        surface().touchEnded(FINGER, {320, 620});
        host().refresh(6);
    }
    click(FINGER); // to stop it
    EXPECT_EQ(clicks, 0);
    click(FINGER);
    EXPECT_EQ(clicks, 1);
}

TEST_F(DoubleClickTest, AFingerIsLessExact) {
    int deleted = 0;
    place([&] { place([&] { ++deleted; }); });
    click(FINGER);
    click(FINGER, 360);
    EXPECT_EQ(deleted, 0);
    click(FINGER, 360);
    EXPECT_EQ(deleted, 1);

    // On keys that stay where they are it may be quick.
    scene->removeAllChildren();
    std::string typed;
    place([&] { typed += '1'; }, 270);
    place([&] { typed += '2'; }, 370);
    for (const float x : {300, 340, 340, 300})
        click(FINGER, x);
    EXPECT_EQ(typed, "1221");
}
