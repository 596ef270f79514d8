#include "engine/core/Director.h"
#include "engine/core/Node.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace engine::ui;

namespace {

using Direction = Widget::FocusDirection;

Widget* addButton(Layout& layout, bool focusable = true) {
    struct Button : Widget {
        using Widget::m_focusEnabled;
    };
    auto button = makeRef<Button>();
    button->init();
    button->setUseRendererSize(false);
    button->setContentSize({20, 20});
    button->m_focusEnabled = focusable;
    layout.addChild(button);
    return button.autorelease();
}

class TestLayout : public Layout {
public:
    static TestLayout* create(LayoutType type, Node* parent = nullptr) {
        auto layout = makeRef<TestLayout>();
        layout->init();
        layout->setContentSize({100, 100});
        layout->setLayoutType(type);
        if (parent)
            parent->addChild(layout);
        return layout.autorelease();
    }

    void setLoops(bool loops) { m_focus.loops = loops; }

    Widget* addButton(bool focusable = true) { return ::addButton(*this, focusable); }
};

/// The widget that has the focus after the key.
Widget* press(Direction direction) {
    Widget* focused = Widget::focusedWidget();
    focused->findNextFocus(direction, focused);
    return Widget::focusedWidget();
}

} // namespace

TEST(LayoutFocusTest, MovesAlongTheChildren) {
    auto* row = TestLayout::create(Layout::LayoutType::HORIZONTAL);
    Widget* first = row->addButton();
    row->addButton(false);
    row->addChild(Node::create());
    Widget* last = row->addButton();
    row->addButton(false);

    Widget::announceFocusChange(nullptr, first);
    EXPECT_EQ(press(Direction::RIGHT), last);
    EXPECT_EQ(press(Direction::RIGHT), last);
    EXPECT_EQ(press(Direction::DOWN), last);
    EXPECT_EQ(press(Direction::LEFT), first);
    EXPECT_EQ(press(Direction::LEFT), first);
    row->setLoops(true);
    EXPECT_EQ(press(Direction::LEFT), last);
    EXPECT_EQ(press(Direction::RIGHT), first);
    EXPECT_TRUE(first->hasFocus());
    EXPECT_FALSE(last->hasFocus());
}

TEST(LayoutFocusTest, EntersAndLeavesNestedLayouts) {
    auto* page = TestLayout::create(Layout::LayoutType::VERTICAL);
    Widget* title = page->addButton();
    TestLayout::create(Layout::LayoutType::HORIZONTAL, page); // empty: nothing to stop at
    auto* row = TestLayout::create(Layout::LayoutType::HORIZONTAL, page);
    Widget* left = row->addButton();
    Widget* right = row->addButton();
    Widget* footer = page->addButton();
    row->layoutNow();
    page->layoutNow();

    Widget::announceFocusChange(nullptr, title);
    Widget* entered = press(Direction::DOWN);
    EXPECT_TRUE(entered == left || entered == right);
    Widget::announceFocusChange(entered, left);
    EXPECT_EQ(press(Direction::RIGHT), right);
    EXPECT_EQ(press(Direction::DOWN), footer);
}

TEST(LayoutFocusTest, EndsAtTheEdgesOfAScrollViewOutsideAnyLayout) {
    for (const auto type : {Layout::LayoutType::ABSOLUTE, Layout::LayoutType::VERTICAL}) {
        ScrollView* view = ScrollView::create();
        view->setLayoutType(type);
        Widget* upper = addButton(*view);
        Widget* lower = addButton(*view);
        for (const Direction direction : {Direction::UP, Direction::DOWN, Direction::LEFT, Direction::RIGHT}) {
            for (Widget* focused : {static_cast<Widget*>(view), upper}) {
                Widget::announceFocusChange(nullptr, focused);
                Widget* next = press(direction);
                if (type == Layout::LayoutType::ABSOLUTE)
                    EXPECT_EQ(next, focused);
                else if (focused == upper)
                    EXPECT_EQ(next, direction == Direction::DOWN ? lower : upper);
                else
                    EXPECT_TRUE(next == upper || next == lower);
            }
        }
    }
}

TEST(LayoutFocusTest, EntersAndLeavesAScrollView) {
    auto* page = TestLayout::create(Layout::LayoutType::VERTICAL);
    Widget* title = page->addButton();
    ScrollView* view = ScrollView::create();
    view->setLayoutType(Layout::LayoutType::VERTICAL);
    page->addChild(view);
    Widget* row = addButton(*view);
    Widget* footer = page->addButton();

    Widget::announceFocusChange(nullptr, title);
    EXPECT_EQ(press(Direction::DOWN), row);
    EXPECT_EQ(press(Direction::DOWN), footer);
    EXPECT_EQ(press(Direction::UP), row);
    EXPECT_EQ(press(Direction::UP), title);

    page->setLoops(true);
    page->removeChild(title);
    page->removeChild(footer);
    Widget::announceFocusChange(nullptr, row);
    EXPECT_EQ(press(Direction::UP), row);
}

TEST(LayoutFocusTest, ForgetsAWidgetThatIsDestroyed) {
    {
        const auto widget = makeRef<Widget>();
        Widget::announceFocusChange(nullptr, widget);
        EXPECT_EQ(Widget::focusedWidget(), widget);
    }
    EXPECT_EQ(Widget::focusedWidget(), nullptr);
}
