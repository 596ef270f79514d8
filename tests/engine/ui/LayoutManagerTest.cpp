#include "engine/core/Node.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LinearLayoutParameter.h"
#include "engine/ui/RelativeLayoutParameter.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace engine;
using namespace engine::ui;

namespace {

using Gravity = LinearLayoutParameter::Gravity;
using Alignment = RelativeLayoutParameter::Alignment;

Layout* createLayout(Layout::LayoutType type, const Size& size) {
    Layout* layout = Layout::create();
    layout->setContentSize(size);
    layout->setLayoutType(type);
    return layout;
}

/// An odd anchor, so that a forgotten one shows.
Widget* createBox(const Size& size) {
    Widget* box = Layout::create();
    box->setAnchorPoint({0.25f, 0.75f});
    box->setContentSize(size);
    return box;
}

Widget* addStacked(Layout* layout, const Size& size, const Margin& margin, Gravity gravity = Gravity::NONE) {
    auto* parameter = LinearLayoutParameter::create();
    parameter->setMargin(margin);
    parameter->setGravity(gravity);
    Widget* box = createBox(size);
    box->setLayoutParameter(parameter);
    layout->addChild(box);
    return box;
}

Widget* addRelative(Layout* layout, const Size& size, Alignment alignment, const std::string& target = "",
                    const std::string& name = "", const Margin& margin = {}) {
    auto* parameter = RelativeLayoutParameter::create();
    parameter->setAlignment(alignment);
    parameter->setTargetName(target);
    parameter->setOwnName(name);
    parameter->setMargin(margin);
    Widget* box = createBox(size);
    box->setLayoutParameter(parameter);
    layout->addChild(box);
    return box;
}

Vec2 cornerOf(const Widget* widget) {
    return {widget->getLeftEdge(), widget->getBottomEdge()};
}

} // namespace

TEST(LinearLayoutManagerTest, StacksFromTheTop) {
    Layout* layout = createLayout(Layout::LayoutType::VERTICAL, {300, 200});
    const Margin margin(8, 10, 99, 5);
    Widget* left = addStacked(layout, {100, 40}, margin);
    Widget* hidden = addStacked(layout, {100, 40}, margin, Gravity::RIGHT);
    hidden->setVisible(false);
    Node* plain = Node::create();
    plain->setPosition(1, 2);
    layout->addChild(plain);
    Widget* center = addStacked(layout, {100, 40}, margin, Gravity::CENTER_HORIZONTAL);
    layout->layoutNow();

    EXPECT_EQ(cornerOf(left), Vec2(8, 150));
    EXPECT_EQ(cornerOf(hidden), Vec2(208, 95));
    EXPECT_EQ(cornerOf(center), Vec2(108, 40));
    EXPECT_EQ(plain->getPosition(), Vec2(1, 2));
}

TEST(LinearLayoutManagerTest, StacksFromTheLeft) {
    Layout* layout = createLayout(Layout::LayoutType::HORIZONTAL, {300, 200});
    const Margin margin(8, 10, 5, 99);
    Widget* top = addStacked(layout, {50, 40}, margin);
    Widget* bottom = addStacked(layout, {50, 40}, margin, Gravity::BOTTOM);
    Widget* center = addStacked(layout, {50, 40}, margin, Gravity::CENTER_VERTICAL);
    layout->layoutNow();

    EXPECT_EQ(cornerOf(top), Vec2(8, 150));
    EXPECT_EQ(cornerOf(bottom), Vec2(71, -10));
    EXPECT_EQ(cornerOf(center), Vec2(134, 70));
}

TEST(RelativeLayoutManagerTest, PlacesByAlignment) {
    // The target is the rectangle from (100, 80) to (160, 120), the other boxes are 20 x 10, the layout 300 x 200.
    const Margin margin(1, 2, 3, 4);
    const std::pair<Alignment, Vec2> cases[] = {
        {Alignment::NONE, {1, 188}},
        {Alignment::PARENT_TOP_LEFT, {1, 188}},
        {Alignment::PARENT_TOP_CENTER, {140, 188}},
        {Alignment::PARENT_TOP_RIGHT, {277, 188}},
        {Alignment::PARENT_LEFT_CENTER, {1, 95}},
        {Alignment::PARENT_CENTER, {140, 95}},
        {Alignment::PARENT_RIGHT_CENTER, {277, 95}},
        {Alignment::PARENT_BOTTOM_LEFT, {1, 4}},
        {Alignment::PARENT_BOTTOM_CENTER, {140, 4}},
        {Alignment::PARENT_BOTTOM_RIGHT, {277, 4}},
        {Alignment::ABOVE_LEFT, {101, 124}},
        {Alignment::ABOVE_CENTER, {120, 124}},
        {Alignment::ABOVE_RIGHT, {137, 124}},
        {Alignment::LEFT_OF_TOP, {77, 108}},
        {Alignment::LEFT_OF_CENTER, {77, 95}},
        {Alignment::LEFT_OF_BOTTOM, {77, 84}},
        {Alignment::RIGHT_OF_TOP, {161, 108}},
        {Alignment::RIGHT_OF_CENTER, {161, 95}},
        {Alignment::RIGHT_OF_BOTTOM, {161, 84}},
        {Alignment::BELOW_LEFT, {101, 68}},
        {Alignment::BELOW_CENTER, {120, 68}},
        {Alignment::BELOW_RIGHT, {137, 68}},
    };
    for (const auto& [alignment, corner] : cases) {
        Layout* layout = createLayout(Layout::LayoutType::RELATIVE, {300, 200});
        // The target stands behind in the order of the children.
        Widget* box = addRelative(layout, {20, 10}, alignment, "target", "", margin);
        addRelative(layout, {60, 40}, Alignment::PARENT_BOTTOM_LEFT, "", "target", {100, 0, 0, 80});
        layout->layoutNow();
        EXPECT_EQ(cornerOf(box), corner) << static_cast<int>(alignment);
    }
}

TEST(RelativeLayoutManagerTest, PlacesWhatHasAPlaceToGoTo) {
    Layout* layout = createLayout(Layout::LayoutType::RELATIVE, {300, 200});
    const Margin margin(0, 7, 0, 0);
    Widget* lost = addRelative(layout, {20, 10}, Alignment::BELOW_CENTER, "nobody", "lost", margin);
    Widget* afterLost = addRelative(layout, {20, 10}, Alignment::RIGHT_OF_BOTTOM, "lost");
    Widget* circling[] = {
        addRelative(layout, {20, 10}, Alignment::BELOW_LEFT, "b", "a"),
        addRelative(layout, {20, 10}, Alignment::BELOW_LEFT, "a", "b"),
        addRelative(layout, {20, 10}, Alignment::BELOW_LEFT, "itself", "itself"),
        addRelative(layout, {20, 10}, Alignment::BELOW_LEFT, "a", "behind a circle"),
    };
    for (Widget* widget : circling)
        widget->setPosition({50, 60});
    Widget* linear = createBox({20, 10});
    layout->addChild(linear);
    linear->setLayoutParameter(LinearLayoutParameter::create());
    linear->setPosition({50, 60});
    layout->layoutNow();

    EXPECT_EQ(lost->getPosition(), Vec2(0, -7)); // by its anchor point
    EXPECT_EQ(cornerOf(afterLost), Vec2(15, -14.5f));
    for (Widget* widget : circling)
        EXPECT_EQ(widget->getPosition(), Vec2(50, 60));
    EXPECT_EQ(linear->getPosition(), Vec2(50, 60));
}

TEST(RelativeLayoutManagerTest, PlacesLongChainsFromAnyEnd) {
    constexpr int COUNT = 200;
    Layout* layout = createLayout(Layout::LayoutType::RELATIVE, {300, 5000});
    std::vector<Widget*> boxes;
    for (int i = 0; i < COUNT; ++i) {
        const bool isLast = i + 1 == COUNT;
        boxes.push_back(addRelative(layout, {20, 10}, isLast ? Alignment::PARENT_TOP_LEFT : Alignment::BELOW_LEFT,
                                    std::to_string(i + 1), std::to_string(i), {0, 1, 0, 0}));
    }
    layout->layoutNow();
    for (int i = 0; i < COUNT; ++i)
        ASSERT_EQ(cornerOf(boxes[i]), Vec2(0, 5000 - 11 * (COUNT - i))) << i;
}

/// A screen as the program builds them: a title and a pane hung up by name, with rows in the pane.
TEST(LayoutManagerTest, PlacesAPageOfNestedLayouts) {
    Layout* page = createLayout(Layout::LayoutType::RELATIVE, {640, 1138});
    Widget* title = addRelative(page, {200, 60}, Alignment::PARENT_TOP_CENTER, "", "title", {0, 40, 0, 0});
    Layout* pane = createLayout(Layout::LayoutType::VERTICAL, {600, 500});
    auto* belowTitle = RelativeLayoutParameter::create();
    belowTitle->setAlignment(Alignment::BELOW_CENTER);
    belowTitle->setTargetName("title");
    belowTitle->setMargin({0, 20, 0, 0});
    pane->setLayoutParameter(belowTitle);
    page->addChild(pane);

    std::vector<Widget*> labels;
    for (int i = 0; i < 3; ++i) {
        Layout* row = createLayout(Layout::LayoutType::HORIZONTAL, {600, 80});
        addStacked(row, {50, 50}, {10, 0, 10, 0}, Gravity::CENTER_VERTICAL);
        labels.push_back(addStacked(row, {300, 30}, {}, Gravity::CENTER_VERTICAL));
        pane->addChild(row);
        row->layoutNow();
    }
    pane->layoutNow();
    page->layoutNow();

    EXPECT_EQ(cornerOf(title), Vec2(220, 1038));
    EXPECT_EQ(cornerOf(pane), Vec2(20, 518));
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(labels[i]->convertToWorldSpace({0, 0}), Vec2(90, 1018 - 80 * i - 55)) << i;
}
