#include "app/ui/widgets/UIEditCellButton.h"

#include "app/ui/widgets/PopListView.h"
#include "engine/ui/ListView.h"
#include "engine/ui/Text.h"
#include "tests/support/ShellTest.h"

using namespace engine;
using Option = UIEditCellButton::Option;

namespace {

constexpr Vec2 BESIDE{320, 1130};

class UIEditCellButtonTest : public ShellTest {
protected:
    UIEditCellButton* addCell(int optionCount) {
        UIEditCellButton* cell =
            UIEditCellButton::createValueCell({640, 80}, "Title", "Value", [this](Ref*) { ++closed; });
        std::vector<Option> options;
        for (int i = 0; i < optionCount; ++i)
            options.emplace_back(std::to_string(i), "Option " + std::to_string(i));
        cell->setOptions(options);
        scene->addChild(cell);
        host().refresh();
        return cell;
    }

    PopListView* list() const { return dynamic_cast<PopListView*>(scene->getChildByName(PopListView::LIST_NAME)); }
    std::size_t rowCount() const {
        for (Node* child : list()->getChildren())
            if (const auto* listView = dynamic_cast<ui::ListView*>(child))
                return listView->getItems().size();
        return 0;
    }

    int closed = 0;
};

constexpr Vec2 CELL{320, 40};

} // namespace

TEST_F(UIEditCellButtonTest, LongListsFillStepByStep) {
    const struct {
        int options;
        std::vector<std::size_t> rows; // when opened, and after each frame; timers begin with the second
    } CASES[] = {{50, {50, 50}}, {51, {20, 20, 40, 51, 51}}};
    for (const auto& [options, rows] : CASES) {
        UIEditCellButton* cell = addCell(options);
        tap(CELL);
        for (const std::size_t expected : rows) {
            ASSERT_TRUE(list());
            EXPECT_EQ(rowCount(), expected);
            host().refresh();
        }
        list()->removeFromParent();
        cell->removeFromParent();
    }
}

TEST_F(UIEditCellButtonTest, PickedOptionBecomesTheChoice) {
    UIEditCellButton* cell = addCell(3);
    EXPECT_EQ(cell->getSelectedOption(), Option("-1", ""));
    cell->selectOptionByKey("none");
    EXPECT_EQ(cell->getValue(), "Value");

    tap(CELL);
    host().refresh();
    tap(BESIDE);
    EXPECT_EQ(closed, 1);
    EXPECT_EQ(cell->getValue(), "Value");

    tap(CELL);
    host().refresh(2);
    tap({320, 569}); // the row in the middle
    host().refresh(20);
    EXPECT_FALSE(list());
    EXPECT_EQ(closed, 2);
    EXPECT_EQ(cell->getSelectedOption(), Option("1", "Option 1"));
    EXPECT_EQ(cell->getValue(), "Option 1");
}

TEST_F(UIEditCellButtonTest, ListThatOutlivesItsScreenReportsNothing) {
    UIEditCellButton* cell = addCell(60);
    tap(CELL);
    host().refresh();
    cell->removeFromParent(); // as when a push from the server replaces the screen
    host().refresh();
    tap(BESIDE);
    EXPECT_FALSE(list());
    EXPECT_EQ(closed, 0);
}

TEST_F(UIEditCellButtonTest, HandlerTakesThePlaceOfTheList) {
    UIEditCellButton* cell = addCell(0);
    tap(CELL);
    EXPECT_TRUE(scene->getChildByName(PopListView::NAME)); // "No Select Data"
    PopListView::close();

    int taps = 0;
    cell->setSelectCallback([&taps](Ref* sender) {
        ++taps;
        static_cast<Node*>(sender)->removeFromParent();
    });
    cell->setEnabled(false);
    tap(CELL);
    EXPECT_EQ(taps, 0);
    cell->setEnabled(true);
    tap(CELL);
    EXPECT_EQ(taps, 1);
}

TEST_F(UIEditCellButtonTest, LongTextsEndBeforeWhatFollows) {
    const std::string name = "The hub of the garden house behind the old apple trees";
    UIEditCellButton* title = UIEditCellButton::createValueCell({640, 80}, name);
    UIEditCellButton* value = UIEditCellButton::createValueCell({640, 80}, "Hub", name);
    EXPECT_EQ(value->getValue(), name);
    const auto labelsOf = [](const UIEditCellButton& cell) {
        std::vector<ui::Text*> labels;
        for (Node* child : cell.getChildren().front()->getChildren())
            if (auto* label = dynamic_cast<ui::Text*>(child))
                labels.push_back(label);
        return labels;
    };
    EXPECT_LE(labelsOf(*title).at(0)->getRightEdge(), 640 - 75);
    EXPECT_GT(labelsOf(*title).at(0)->getRightEdge(), 480);
    for (int i = 0; i < 2; ++i) {
        EXPECT_GT(labelsOf(*value).at(1)->getLeftEdge(), labelsOf(*value).at(0)->getRightEdge());
        value->fitValue();
    }
    value->setValue("Attic");
    EXPECT_EQ(labelsOf(*value).at(1)->getString(), "Attic");
}
