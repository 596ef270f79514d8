#include "engine/ui/KeyboardFocus.h"

#include "engine/core/DesktopKeys.h"
#include "engine/core/EventScroll.h"
#include "engine/platform/headless/HeadlessTextField.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "tests/support/FingerTest.h"

#include <gmock/gmock.h>

#include <string>
#include <vector>

using namespace engine;
using namespace engine::ui;
using testing::ElementsAre;

namespace {

using Key = EventKeyboard::KeyCode;

class KeyboardFocusTest : public FingerTest {
protected:
    KeyboardFocusTest() { KeyboardFocus::start("none.png"); }

    Widget* place(Node& parent, const std::string& name, const Vec2& position) {
        Widget* widget = Widget::create();
        widget->setUseRendererSize(false);
        widget->setContentSize({100, 50});
        widget->setPosition(position);
        widget->setTouchEnabled(true);
        widget->setClickCallback([this, name](Ref*) { m_clicks.push_back(name); });
        parent.addChild(widget);
        return widget;
    }
    void type(Key key) {
        host().refresh();
        surface().keyPressed(key);
        surface().keyReleased(key);
    }
    /// What was clicked since the last call.
    std::vector<std::string> takeClicks() { return std::exchange(m_clicks, {}); }

private:
    std::vector<std::string> m_clicks;
};

} // namespace

TEST_F(KeyboardFocusTest, GoesFromOneToTheNextAndPressesIt) {
    place(*scene, "right", {400, 705});
    place(*scene, "left", {200, 700});
    place(*scene, "below", {400, 500});
    place(*scene, "disabled", {200, 600})->setEnabled(false);
    type(Key::ENTER); // nothing has the focus yet
    for (const Key move : {Key::TAB, Key::TAB, Key::DOWN, Key::TAB, Key::BACK_TAB, Key::UP, Key::LEFT, Key::LEFT}) {
        type(move);
        type(Key::SPACE);
    }
    EXPECT_THAT(takeClicks(), ElementsAre("left", "right", "below", "left", "below", "right", "left", "left"));

    tap({10, 10}); // takes the focus away
    type(Key::ENTER);
    EXPECT_TRUE(takeClicks().empty());
}

TEST_F(KeyboardFocusTest, MovesASliderAndTellsItsEndOnce) {
    Slider* slider = Slider::create();
    slider->setNineSliceEnabled(true);
    slider->loadThumbImages("res/pub_bu_white.png", "", "");
    slider->setContentSize({400, 10});
    slider->setMaxPercent(99);
    slider->setPercent(90);
    slider->setPosition({320, 500});
    scene->addChild(slider);
    std::vector<int> chosen;
    slider->setEventCallback([&](Ref*, Slider::EventType type) {
        if (type == Slider::EventType::THUMB_UP)
            chosen.push_back(slider->getPercent());
    });
    type(Key::TAB);
    type(Key::SPACE); // nothing to press
    type(Key::LEFT);
    host().refresh();
    for (int i = 0; i < 4; ++i) // as a held key repeats
        surface().keyPressed(Key::RIGHT);
    surface().keyReleased(Key::RIGHT);
    EXPECT_THAT(chosen, ElementsAre(86, 99));
}

TEST_F(KeyboardFocusTest, KnowsWhatIsCoveredAndWhatIsScrolledAway) {
    place(*scene, "behind", {300, 300});
    Layout* cover = Layout::create();
    cover->setContentSize({640, 1138});
    cover->setTouchEnabled(true);
    scene->addChild(cover, 1);
    ScrollView* view = ScrollView::create();
    view->setContentSize({300, 200});
    view->resizeInnerContainer({300, 1000});
    view->setPosition({100, 400});
    cover->addChild(view);
    place(*view, "first", {150, 950});
    place(*view, "last", {150, 50});
    for (int i = 0; i < 3; ++i) {
        type(Key::TAB);
        host().refresh(60); // until it has come into view
        type(Key::ENTER);
    }
    EXPECT_THAT(takeClicks(), ElementsAre("first", "last", "first"));
}

TEST_F(KeyboardFocusTest, StaysInAListThatStillRuns) {
    place(*scene, "above", {320, 1100});
    ScrollView* list = ScrollView::create();
    list->setContentSize({640, 1000});
    list->resizeInnerContainer({640, 8000});
    scene->addChild(list);
    place(*list, "first", {320, 7500});
    place(*list, "second", {320, 7400});
    type(Key::TAB);
    type(Key::TAB);
    for (const Key key : {Key::SPACE, Key::TAB}) {
        list->followScroll(EventScroll(EventScroll::Kind::RELEASED, Vec2(), {0, 4})); // from a touchpad
        host().refresh(5);
        type(key);
    }
    type(Key::SPACE);
    EXPECT_THAT(takeClicks(), ElementsAre("first", "second"));
}

TEST_F(KeyboardFocusTest, ScrollsTheListByPagesAndToItsEnds) {
    place(*scene, "beside", {600, 1100});
    ScrollView* list = ScrollView::create();
    list->setContentSize({640, 1000});
    list->resizeInnerContainer({640, 5000});
    scene->addChild(list);
    ScrollView* strip = ScrollView::create(); // in the middle, and without a use for these keys
    strip->setDirection(ScrollView::Direction::HORIZONTAL);
    strip->setContentSize({640, 1000});
    strip->resizeInnerContainer({900, 1000});
    strip->setPosition({0, 4000});
    list->addChild(strip);
    type(Key::TAB); // the ring is outside of the list
    const auto scrolled = [&](Key key) {
        type(key);
        host().refresh(120);
        return 4000 + list->innerContainer()->getPosition().y;
    };
    EXPECT_NEAR(scrolled(desktop_keys::PAGE_DOWN), 900, 2);
    EXPECT_NEAR(scrolled(desktop_keys::PAGE_DOWN), 1800, 2);
    EXPECT_NEAR(scrolled(desktop_keys::PAGE_UP), 900, 2);
    EXPECT_NEAR(scrolled(desktop_keys::END), 4000, 1);
    EXPECT_NEAR(scrolled(desktop_keys::HOME), 0, 1);

    // A menu leaves the middle free.
    list->setPosition({-400, 0});
    place(*list, "row", {500, 4500});
    EXPECT_NEAR(scrolled(desktop_keys::END), 4000, 1);
}

TEST_F(KeyboardFocusTest, GoesOnFromTheBoxWhoseTypingHasEnded) {
    place(*scene, "back", {100, 1000});
    place(*scene, "next", {500, 400});
    EditBox* box = EditBox::create({300, 60}, "none.png");
    box->setPosition({320, 700});
    scene->addChild(box);
    const auto edit = [&] {
        tap({320, 700});
        surface().getEditedField()->pressReturn();
    };
    edit();
    type(Key::TAB);
    type(Key::ENTER);
    edit();
    tap({10, 10}); // begins anew
    type(Key::TAB);
    type(Key::ENTER);
    EXPECT_THAT(takeClicks(), ElementsAre("next", "back"));
}

TEST_F(KeyboardFocusTest, ReturnGoesThroughTheBoxesAndThenSubmits) {
    place(*scene, "other", {100, 1000});
    Widget* submit = place(*scene, "submit", {500, 900});
    submit->setName(EditBox::SUBMIT_BUTTON);
    EditBox* last = nullptr;
    for (const float y : {600.0f, 400.0f}) {
        last = EditBox::create({300, 60}, "none.png");
        last->setPosition({320, y});
        scene->addChild(last);
    }
    const auto fillIn = [&] {
        tap({320, 600});
        for (const char* text : {"first", "second"}) {
            ASSERT_TRUE(surface().getEditedField());
            surface().getEditedField()->type(text);
            surface().getEditedField()->pressReturn();
            host().refresh();
        }
        EXPECT_FALSE(surface().getEditedField());
    };
    fillIn();
    EXPECT_THAT(takeClicks(), ElementsAre("submit"));
    submit->setEnabled(false);
    fillIn();
    EXPECT_TRUE(takeClicks().empty());
    EXPECT_EQ(last->getText(), "second") << "what was typed came behind the old text";
}
