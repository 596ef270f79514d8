#include "engine/ui/Widget.h"

#include "engine/core/Touch.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LinearLayoutParameter.h"
#include "engine/ui/RelativeLayoutParameter.h"
#include "tests/support/PixelTest.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace engine::ui;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Log = std::vector<std::string>;

std::string nameOf(Widget::TouchEventType type) {
    static const char* const NAMES[] = {"began", "moved", "ended", "cancelled"};
    return NAMES[static_cast<int>(type)];
}

/// Writes down its looks and events, and what it intercepts.
class LoggingWidget : public Layout {
public:
    static LoggingWidget* create(Log& log, const std::string& name, const Rect& rect) {
        auto widget = makeRef<LoggingWidget>(log, name);
        widget->init();
        widget->setContentSize(rect.size);
        widget->setPosition(rect.origin);
        widget->setTouchCallback([&log, name](Ref*, TouchEventType type) { log.push_back(name + nameOf(type)); });
        widget->setClickCallback([&log, name](Ref*) { log.push_back(name + "click"); });
        widget->setTouchEnabled(true);
        log.clear();
        return widget.autorelease();
    }

    LoggingWidget(Log& log, const std::string& name) : m_log(log), m_prefix(name) {}

    void interceptChildTouch(TouchEventType type, Widget* sender, Touch* touch) override {
        m_log.push_back(m_prefix + "intercepts " + nameOf(type));
        Layout::interceptChildTouch(type, sender, touch);
    }

protected:
    void onPressStateNormal() override { m_log.push_back(m_prefix + "normal"); }
    void onPressStatePressed() override { m_log.push_back(m_prefix + "pressed"); }
    void onPressStateDisabled() override { m_log.push_back(m_prefix + "disabled"); }

private:
    Log& m_log;
    std::string m_prefix;
};

class WidgetTest : public PixelTest {
protected:
    LoggingWidget* addWidget(const Rect& rect = {10, 10, 20, 20}, const std::string& name = "",
                             Node* parent = nullptr) {
        LoggingWidget* widget = LoggingWidget::create(log, name, rect);
        (parent ? parent : scene.get())->addChild(widget);
        return widget;
    }

    /// Points are the scene's, from the lower left.
    void begin(float x, float y) {
        drawFrame();
        log.clear();
        surface().touchBegan(1, {x, SIZE - y});
    }
    void move(float x, float y) { surface().touchMoved(1, {x, SIZE - y}); }
    void end(float x, float y) { surface().touchEnded(1, {x, SIZE - y}); }
    Log takeLog() { return std::exchange(log, {}); }

    Log log;
};

} // namespace

TEST_F(WidgetTest, ClicksWhenTheFingerIsOverItLast) {
    addWidget();
    begin(15, 15);
    EXPECT_THAT(takeLog(), ElementsAre("pressed", "began"));
    move(50, 50);
    EXPECT_THAT(takeLog(), ElementsAre("normal", "moved"));
    move(55, 50);
    EXPECT_THAT(takeLog(), ElementsAre("moved"));
    move(29, 29);
    EXPECT_THAT(takeLog(), ElementsAre("pressed", "moved"));
    end(29, 29);
    EXPECT_THAT(takeLog(), ElementsAre("normal", "ended", "click"));

    begin(15, 15);
    move(50, 50);
    takeLog();
    end(50, 50);
    EXPECT_THAT(takeLog(), ElementsAre("cancelled"));

    begin(15, 15);
    takeLog();
    surface().touchCancelled(1);
    EXPECT_THAT(takeLog(), ElementsAre("normal", "cancelled"));
}

TEST_F(WidgetTest, OnlyTheMouseClicksAfterALongWay) {
    addWidget({0, 0, SIZE, SIZE});
    for (const auto& [id, last] : {std::pair<std::intptr_t, std::string>(Touch::MOUSE_ID, "click"), {1, "cancelled"}}) {
        drawFrame();
        surface().touchBegan(id, {2, 10});
        surface().touchMoved(id, {SIZE - 2, SIZE - 2});
        surface().touchMoved(id, {2, 10});
        surface().touchEnded(id, {2, 10});
        EXPECT_EQ(takeLog().back(), last);
    }
}

TEST_F(WidgetTest, OffersEventsToItsAncestorsFirst) {
    Widget* outer = addWidget({0, 0, 60, 60}, "outer ");
    addWidget({10, 10, 20, 20}, "", addWidget({0, 0, 40, 40}, "inner ", outer));
    begin(15, 15);
    EXPECT_THAT(takeLog(), ElementsAre("pressed", "inner intercepts began", "outer intercepts began", "began"));
    move(16, 15);
    EXPECT_THAT(takeLog(), ElementsAre("inner intercepts moved", "outer intercepts moved", "moved"));
    end(16, 15);
    EXPECT_THAT(takeLog(), ElementsAre("inner intercepts ended", "outer intercepts ended", "normal", "ended", "click"));
}

TEST_F(WidgetTest, GoesOnWithATouchWhenDisabledOrHidden) {
    Widget* widget = addWidget();
    begin(15, 15);
    takeLog();
    widget->setEnabled(false);
    EXPECT_THAT(takeLog(), ElementsAre("disabled"));
    widget->setVisible(false);
    end(15, 15);
    EXPECT_THAT(takeLog(), ElementsAre("disabled", "ended", "click"));
}

TEST_F(WidgetTest, SurvivesItsCallbacks) {
    // Each removes the last reference to the widget, and the function that runs.
    LoggingWidget* widget = addWidget();
    widget->setClickCallback([this, mark = std::string(100, 'x')](Ref* sender) {
        static_cast<Widget*>(sender)->setClickCallback(nullptr);
        scene->removeAllChildren();
        log.push_back("removed" + mark.substr(0, 1));
    });
    begin(15, 15);
    end(15, 15);
    EXPECT_EQ(takeLog().back(), "removedx");

    widget = addWidget();
    widget->setTouchCallback([this](Ref* sender, Widget::TouchEventType) {
        static_cast<Widget*>(sender)->setTouchCallback(nullptr);
        static_cast<Node*>(sender)->removeFromParent();
    });
    begin(15, 15);
    end(15, 15);
    begin(15, 15);
    EXPECT_THAT(takeLog(), IsEmpty());
}

TEST_F(WidgetTest, LeavesTouchesThatAreNotForIt) {
    Widget* behind = addWidget({0, 0, 64, 64}, "behind ");
    Widget* parent = Layout::create();
    parent->setContentSize({64, 64});
    scene->addChild(parent);
    Widget* widget = addWidget({10, 10, 20, 20}, "", parent);
    const auto claims = [&] {
        begin(15, 15);
        const Log began = takeLog();
        end(15, 15);
        return began == Log{"pressed", "began"};
    };
    EXPECT_TRUE(claims());

    parent->setEnabled(false);
    EXPECT_FALSE(claims());
    parent->setEnabled(true);
    parent->setVisible(false);
    EXPECT_FALSE(claims());
    parent->setVisible(true);
    widget->setEnabled(false);
    EXPECT_FALSE(claims());
    widget->setEnabled(true);
    widget->setTouchEnabled(false);
    EXPECT_FALSE(claims());
    widget->setTouchEnabled(true);
    widget->setContentSize({20, 0});
    EXPECT_FALSE(claims());
    widget->setContentSize({20, 20});
    EXPECT_TRUE(claims());

    begin(5, 5);
    EXPECT_THAT(takeLog(), ElementsAre("behind pressed", "behind began"));
    EXPECT_TRUE(behind->isPressed());
}

TEST_F(WidgetTest, HearsTouchesInsideNestedClippings) {
    Layout* panes[2];
    Node* parent = scene;
    for (Layout*& pane : panes) {
        pane = Layout::create();
        pane->setContentSize({30, 30});
        pane->setPosition(10, 10);
        pane->setClippingEnabled(true);
        parent->addChild(pane);
        parent = pane;
    }
    // In the scene, the panes show from (10, 10) to (40, 40) and from (20, 20) to (50, 50).
    addWidget({0, 0, 30, 30}, "", parent);
    const auto claims = [&](float x, float y) {
        begin(x, y);
        const bool claimed = !takeLog().empty();
        end(x, y);
        return claimed;
    };
    EXPECT_TRUE(claims(25, 25));
    EXPECT_TRUE(claims(25, 25)); // and the first touch leaves nothing behind that matters
    EXPECT_FALSE(claims(45, 25)) << "outside the outer pane";
    panes[0]->setClippingEnabled(false);
    EXPECT_TRUE(claims(45, 25));
}

TEST_F(WidgetTest, KeepsTheScaleThatShowsWhenMirrored) {
    Widget* widget = Widget::create();
    widget->setScale(2, 3);
    widget->setFlippedX(true);
    widget->setFlippedY(true);
    EXPECT_EQ(widget->getScaleX(), 2);
    EXPECT_EQ(widget->getScaleY(), 3);
    EXPECT_EQ(widget->getNodeToParentTransform().m[0], -2);
    EXPECT_EQ(widget->getNodeToParentTransform().m[5], -3);
    widget->setScale(4);
    widget->setFlippedX(false);
    EXPECT_EQ(widget->getNodeToParentTransform().m[0], 4);
}

TEST_F(WidgetTest, IsAsLargeAsItsRendererUnlessToldOtherwise) {
    class Picture : public Widget {
    public:
        Size getRendererSize() const override { return {12, 8}; }
        using Widget::applyRendererSize;
    };
    const auto picture = makeRef<Picture>();
    picture->init();
    EXPECT_EQ(picture->getContentSize(), Size(12, 8));
    picture->setContentSize({30, 30});
    EXPECT_EQ(picture->getContentSize(), Size(12, 8));
    picture->setUseRendererSize(false);
    EXPECT_EQ(picture->getContentSize(), Size(30, 30));
    picture->applyRendererSize({12, 8});
    EXPECT_EQ(picture->getContentSize(), Size(30, 30));

    Layout* parent = Layout::create();
    parent->setContentSize({40, 20});
    parent->addChild(picture);
    picture->setSizePercent({0.5f, 0.5f});
    EXPECT_EQ(picture->getContentSize(), Size(30, 30)) << "not in the scene yet";
    scene->addChild(parent);
    host().refresh();
    picture->setSizePercent({0.5f, 0.5f});
    EXPECT_EQ(picture->getContentSize(), Size(20, 10));
}

TEST_F(WidgetTest, DuplicatesWithItsWidgetsAndCallbacks) {
    const RefPtr<Layout> model = Layout::create();
    model->setLayoutType(Layout::LayoutType::VERTICAL);
    model->setContentSize({40, 30});
    model->setAnchorPoint({0.5f, 0});
    model->setPosition({7, 8});
    model->setEnabled(false);
    model->setClickCallback([this](Ref*) { log.push_back("click"); });
    auto* relative = RelativeLayoutParameter::create();
    relative->setMargin({1, 2, 3, 4});
    relative->setAlignment(RelativeLayoutParameter::Alignment::ABOVE_LEFT);
    relative->setTargetName("target");
    relative->setOwnName("own");
    model->setLayoutParameter(relative);
    auto* linear = LinearLayoutParameter::create();
    linear->setGravity(LinearLayoutParameter::Gravity::RIGHT);
    model->addChild(Node::create());
    Widget* child = Widget::create();
    child->setName("child");
    child->setLayoutParameter(linear);
    model->addChild(child, 3);

    auto* copy = dynamic_cast<Layout*>(model->duplicate());
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->getLayoutType(), Layout::LayoutType::VERTICAL);
    EXPECT_EQ(copy->getContentSize(), Size(40, 30));
    EXPECT_EQ(copy->getPosition(), Vec2(7, 8));
    EXPECT_EQ(copy->getLeftEdge(), -13);
    EXPECT_FALSE(copy->isEnabled());

    const auto* copiedRelative = dynamic_cast<RelativeLayoutParameter*>(copy->getLayoutParameter());
    ASSERT_TRUE(copiedRelative && copiedRelative != relative);
    EXPECT_EQ(copiedRelative->getMargin().bottom, 4);
    EXPECT_EQ(copiedRelative->getAlignment(), relative->getAlignment());
    EXPECT_EQ(copiedRelative->getTargetName() + copiedRelative->getOwnName(), "targetown");

    ASSERT_EQ(copy->getChildrenCount(), 1) << "without the plain node";
    auto* copiedChild = dynamic_cast<Widget*>(copy->getChildByName("child"));
    ASSERT_TRUE(copiedChild);
    EXPECT_EQ(copiedChild->getLocalZOrder(), 3);
    const auto* copiedLinear = dynamic_cast<LinearLayoutParameter*>(copiedChild->getLayoutParameter());
    ASSERT_TRUE(copiedLinear);
    EXPECT_EQ(copiedLinear->getGravity(), LinearLayoutParameter::Gravity::RIGHT);
}
