#include "engine/ui/ListView.h"

#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/LinearLayoutParameter.h"
#include "engine/ui/PageView.h"
#include "engine/ui/RelativeLayoutParameter.h"
#include "engine/ui/Text.h"
#include "tests/support/FingerTest.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace engine::ui;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using EventType = ListView::EventType;

/// A list of 200 x 100 in the screen's lower left corner.
class ListViewTest : public FingerTest {
protected:
    void SetUp() override {
        FingerTest::SetUp();
        list->setContentSize({200, 100});
        list->setEventCallback([this](Ref*, EventType event) { events.push_back(event); });
        scene->addChild(list);
    }

    static Layout* createRow(float height, float width = 100) {
        Layout* row = Layout::create();
        row->setContentSize({width, height});
        row->setTouchEnabled(true);
        return row;
    }
    void appendRows(std::initializer_list<float> heights) {
        for (const float height : heights)
            list->appendItem(createRow(height));
    }
    /// The rows' upper edges, from the top of the content.
    std::vector<float> getTops() const {
        std::vector<float> tops;
        for (const Widget* item : list->getItems())
            tops.push_back(list->innerContainer()->getContentSize().height - item->getTopEdge());
        return tops;
    }

    const RefPtr<ListView> list = ListView::create();
    std::vector<EventType> events;
};

} // namespace

TEST_F(ListViewTest, StacksItsItemsBeforeTheNextFrame) {
    list->setItemSpacing(10);
    host().refresh();
    EXPECT_EQ(list->innerContainer()->getContentSize(), Size(200, 100));

    appendRows({40, 50, 60});
    host().refresh();
    EXPECT_EQ(list->innerContainer()->getContentSize(), Size(200, 170));
    EXPECT_THAT(getTops(), ElementsAre(0, 50, 110));
    EXPECT_EQ(list->innerContainer()->getTopEdge(), 100);

    // Any widget among the children is an item.
    list->addChild(createRow(20));
    list->removeChild(list->getItem(0));
    list->insertItem(createRow(5), 0);
    list->requestRefresh();
    host().refresh();
    EXPECT_THAT(getTops(), ElementsAre(0, 15, 75, 145));
    EXPECT_EQ(list->innerContainer()->getContentSize().height, 165);

    list->removeAllItems();
    EXPECT_THAT(list->getItems(), IsEmpty());
    EXPECT_EQ(list->getChildrenCount(), 0);
    EXPECT_EQ(list->getItem(0), nullptr);
    EXPECT_EQ(list->getIndex(nullptr), -1);
}

TEST_F(ListViewTest, AlignsItsItems) {
    // One of them comes from a relative layout.
    Layout* relative = createRow(10);
    relative->setLayoutParameter(RelativeLayoutParameter::create());
    list->setItemGravity(ListView::ItemGravity::CENTER_HORIZONTAL);
    appendRows({20});
    list->appendItem(relative);
    list->layoutNow();
    EXPECT_THAT(getTops(), ElementsAre(0, 20));
    EXPECT_EQ(list->getItem(0)->getLeftEdge(), 50);
    EXPECT_EQ(relative->getLeftEdge(), 50);

    list->setItemGravity(ListView::ItemGravity::RIGHT);
    list->layoutNow();
    EXPECT_EQ(relative->getLeftEdge(), 100);

    list->setDirection(ScrollView::Direction::HORIZONTAL);
    list->setItemGravity(ListView::ItemGravity::BOTTOM);
    list->setItemSpacing(150);
    list->layoutNow();
    EXPECT_EQ(relative->getPosition(), Vec2(250, 0));
    EXPECT_EQ(list->innerContainer()->getContentSize(), Size(350, 100));
}

TEST_F(ListViewTest, ATapSelectsARow) {
    appendRows({50, 50, 50, 50});
    host().refresh();
    tap({50, 25});
    EXPECT_EQ(list->getSelectedIndex(), 1);
    EXPECT_THAT(events, ElementsAre(EventType::SELECTION_BEGAN, EventType::SELECTION_ENDED));

    // So does a touch on a widget inside.
    Layout* button = createRow(20);
    list->getItem(0)->addChild(button);
    host().refresh();
    tap({50, 55});
    EXPECT_EQ(list->getSelectedIndex(), 0);

    // The list scrolls in place of the row.
    events.clear();
    press({50, 25});
    dragBy({0, 30});
    lift();
    EXPECT_THAT(events, ElementsAre(EventType::SELECTION_BEGAN));
    EXPECT_EQ(list->getSelectedIndex(), 1);

    // Beside the rows the touch is the list's own.
    host().refresh(100);
    events.clear();
    tap({150, 75});
    EXPECT_THAT(events, IsEmpty());
    EXPECT_EQ(list->getSelectedIndex(), 1);
}

TEST_F(ListViewTest, TheSelectionFollowsItsRow) {
    appendRows({20, 20, 20});
    host().refresh();
    tap({50, 50});
    ASSERT_EQ(list->getSelectedIndex(), 2);
    list->insertItem(createRow(10), 0);
    EXPECT_EQ(list->getSelectedIndex(), 3);
    list->removeChild(list->getItem(1));
    EXPECT_EQ(list->getSelectedIndex(), 2);
    list->removeChild(createRow(10)); // a stranger
    EXPECT_EQ(list->getSelectedIndex(), 2);
    list->removeChild(list->getItem(2));
    EXPECT_EQ(list->getSelectedIndex(), -1);
}

TEST_F(ListViewTest, RowsOutsideTheListNeitherShowNorFeel) {
    appendRows({50, 50, 50, 50});
    int clicks = 0;
    for (Widget* item : list->getItems()) {
        auto* row = static_cast<Layout*>(item);
        row->setBackgroundColorType(Layout::BackgroundColorType::SOLID);
        row->setBackgroundColor({255, 0, 0});
        row->setClickCallback([&clicks](Ref*) { ++clicks; });
    }
    list->setPosition({0, 200});
    host().refresh(2);
    const auto redAt = [&, picture = surface().readPicture()](int x, int y) {
        return picture[(1137 - y) * 640 + x].r == 255;
    };
    EXPECT_TRUE(redAt(50, 205));
    EXPECT_FALSE(redAt(50, 195));
    tap({50, 190});
    EXPECT_EQ(clicks, 0);
    tap({50, 210});
    EXPECT_EQ(clicks, 1);
}

TEST_F(ListViewTest, DuplicatesItsItems) {
    list->setItemSpacing(7);
    appendRows({40, 50});
    host().refresh();
    RefPtr<ListView> copy = dynamic_cast<ListView*>(list->duplicate());
    ASSERT_TRUE(copy);
    copy->layoutNow();
    ASSERT_EQ(copy->getItems().size(), 2U);
    EXPECT_NE(copy->getItem(0), list->getItem(0));
    EXPECT_EQ(copy->getItem(0)->getBottomEdge() - copy->getItem(1)->getTopEdge(), 7);
}

// The list tells of its content's new place whenever its size is set, so also when a widget above it is resized.
TEST_F(ListViewTest, ACallbackMayRemoveTheWidgetThatIsResized) {
    struct Case {
        const char* name;
        Widget* (*create)();
        std::function<void(Widget&)> resize;
    };
    const auto setSize = [](Widget& widget) { widget.setContentSize({50, 50}); };
    const Case cases[] = {
        {"list", []() -> Widget* { return ListView::create(); }, setSize},
        {"page view", []() -> Widget* { return PageView::create(); }, setSize},
        {"layout", []() -> Widget* { return Layout::create(); }, setSize},
        {"layout in fractions", []() -> Widget* { return Layout::create(); },
         [](Widget& widget) {
             widget.setSizePercent({0.5f, 0.5f});
         }},
        {"content of a list", []() -> Widget* { return ListView::create(); },
         [](Widget& widget) {
             static_cast<ListView&>(widget).resizeInnerContainer({500, 500});
         }},
        {"text", []() -> Widget* { return Text::create("Door", "fonts/arial.ttf", 20); },
         [](Widget& widget) { static_cast<Text&>(widget).setFontSize(30); }},
        {"button", []() -> Widget* { return Button::create(); },
         [](Widget& widget) { static_cast<Button&>(widget).setTitleText("Door"); }},
        {"image view", []() -> Widget* { return ImageView::create(); },
         [](Widget& widget) { static_cast<ImageView&>(widget).setNineSliceEnabled(true); }},
        {"drawn list", []() -> Widget* { return ListView::create(); },
         [this](Widget& widget) {
             static_cast<ListView&>(widget).appendItem(createRow(500));
             host().refresh();
         }},
    };
    for (const Case& testCase : cases) {
        SCOPED_TRACE(testCase.name);
        bool removed = false;
        Widget* widget = testCase.create();
        ListView* inner = ListView::create();
        widget->addChild(inner);
        widget->addChild(Layout::create());
        scene->addChild(widget);
        host().refresh(2); // now only the scene holds it
        const auto remove = [&](Ref*, ScrollView::EventType) {
            if (!std::exchange(removed, true)) {
                widget->removeAllChildren();
                widget->removeFromParent();
            }
        };
        inner->setScrollEventCallback(remove);
        if (auto* list = dynamic_cast<ListView*>(widget))
            list->setScrollEventCallback(remove);
        testCase.resize(*widget);
        EXPECT_TRUE(removed);
        host().refresh();
    }
}
