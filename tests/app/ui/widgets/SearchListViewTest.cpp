#include "app/ui/widgets/SearchListView.h"

#include "app/ui/widgets/SearchItem.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/ListView.h"
#include "tests/support/ShellTest.h"

using namespace engine;

namespace {

class SearchListViewTest : public ShellTest {
protected:
    SearchListView* show(int entries, int count, const std::string& current = {}) {
        SearchListView* view = SearchListView::create({500, 800});
        for (int i = 1; i <= entries; ++i)
            view->addEntry((i % 2 ? "Odd " : "Even ") + std::to_string(i));
        view->showEntries(count);
        view->showFilteredEntries();
        view->setCurrentText(current);
        view->setPosition(Vec2(70, 100));
        scene->addChild(view);
        return view;
    }

    template <typename Widget>
    static Widget* find(const Node* node) {
        for (Node* child : node->getChildren()) {
            if (auto* widget = dynamic_cast<Widget*>(child))
                return widget;
            if (auto* widget = find<Widget>(child))
                return widget;
        }
        return nullptr;
    }

    static std::size_t rowCount(const SearchListView* view) { return find<ui::ListView>(view)->getItems().size(); }
    static std::string firstRow(const SearchListView* view) {
        return static_cast<SearchItem*>(find<ui::ListView>(view)->getItem(0))->getText();
    }

    static void type(SearchListView* view, const std::string& text) {
        auto* editBox = find<ui::EditBox>(view);
        editBox->setText(text);
        view->editBoxTextChanged(editBox, text);
    }
};

} // namespace

TEST_F(SearchListViewTest, FillsStepByStepAndMarksTheCurrentText) {
    const SearchListView* view = show(45, 0, "even 4");
    EXPECT_EQ(rowCount(view), 20U);
    host().refresh(2); // timers begin with the second frame
    EXPECT_EQ(rowCount(view), 40U);
    EXPECT_FALSE(view->getSelectedItem());
    host().refresh();
    EXPECT_EQ(rowCount(view), 45U);
    ASSERT_TRUE(view->getSelectedItem());
    EXPECT_EQ(view->getSelectedItem()->getText(), "Even 4");
    EXPECT_EQ(view->getSelectedItem()->getTag(), 4);
}

TEST_F(SearchListViewTest, StaysInPlaceWhenTheFieldIsLeftAsItWas) {
    SearchListView* view = show(400, 0, "Odd 301");
    host().refresh(30);
    std::string picked;
    view->setSelectCallback([&](Ref*) { picked = view->getSelectedItem()->getText(); });
    tap({320, 860}); // into the search field
    host().refresh(2);
    tap({320, 460}); // on what is in the middle
    EXPECT_EQ(picked, "Odd 301");
}

TEST_F(SearchListViewTest, OpensAtTheCurrentText) {
    const SearchListView* view = show(400, 0, "Odd 301");
    host().refresh(2);
    const auto* list = find<ui::ListView>(view);
    const ui::Widget* row = list->getItem(300);
    ASSERT_TRUE(row);
    const float y = row->convertToWorldSpace(Vec2()).y - list->convertToWorldSpace(Vec2()).y;
    EXPECT_NEAR(y, (list->getContentSize().height - row->getContentSize().height) / 2, 1);
}

TEST_F(SearchListViewTest, TypingFindsAmongAllEntries) {
    SearchListView* view = show(100, 30);
    host().refresh(10);
    EXPECT_EQ(rowCount(view), 30U);

    type(view, "odd");
    host().refresh(20);
    type(view, "ODD 9");
    host().refresh(20); // 0.33 s after the last key
    EXPECT_EQ(rowCount(view), 30U);
    host().refresh(15);
    EXPECT_EQ(rowCount(view), 6U);
    EXPECT_EQ(firstRow(view), "Odd 9");

    type(view, "");
    view->editBoxReturn(nullptr);
    EXPECT_EQ(rowCount(view), 30U);
    EXPECT_EQ(firstRow(view), "Odd 1");
}

TEST_F(SearchListViewTest, TapSelectsAndATouchBesideCloses) {
    SearchListView* view = show(5, 0);
    std::vector<int> picked;
    view->setSelectCallback([&picked](Ref* sender) {
        picked.push_back(static_cast<SearchListView*>(sender)->getSelectedItem()->getTag());
    });
    host().refresh(2);
    const SearchItem* first = static_cast<SearchItem*>(find<ui::ListView>(view)->getItem(0));
    tap({320, 100 + 704 - 50});
    EXPECT_TRUE(first->isSelected());
    tap({320, 100 + 704 - 150});
    EXPECT_FALSE(first->isSelected());
    EXPECT_EQ(picked, (std::vector{1, 2}));

    EXPECT_TRUE(view->getParent());
    tap({320, 50});
    EXPECT_TRUE(scene->getChildren().size() == 0 || scene->getChildren().back() != view);
    EXPECT_EQ(picked.size(), 2U);
}
