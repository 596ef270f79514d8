#include "engine/core/Director.h"
#include "engine/core/Node.h"
#include "engine/ui/Layout.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace engine::ui;

namespace {

using Direction = Widget::FocusDirection;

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

    Widget* addButton(bool focusable = true) {
        struct Button : Widget {
            using Widget::m_focusEnabled;
        };
        auto button = makeRef<Button>();
        button->init();
        button->setUseRendererSize(false);
        button->setContentSize({20, 20});
        button->m_focusEnabled = focusable;
        addChild(button);
        return button.autorelease();
    }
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

TEST(LayoutFocusTest, ForgetsAWidgetThatIsDestroyed) {
    {
        const auto widget = makeRef<Widget>();
        Widget::announceFocusChange(nullptr, widget);
        EXPECT_EQ(Widget::focusedWidget(), widget);
    }
    EXPECT_EQ(Widget::focusedWidget(), nullptr);
}
