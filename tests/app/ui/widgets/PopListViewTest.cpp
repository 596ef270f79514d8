#include "app/ui/widgets/PopListView.h"

#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/PopListItem.h"
#include "engine/ui/Button.h"
#include "tests/support/ShellTest.h"

using namespace engine;

namespace {

constexpr Vec2 BESIDE{320, 1000};

class PopListViewTest : public ShellTest {
protected:
    PopListView* shown() const { return dynamic_cast<PopListView*>(scene->getChildByName(PopListView::NAME)); }

    PopListView::Action countClose() {
        return [this] { ++closed; };
    }
    PopListView::Action record(const std::string& button) {
        return [this, button] { pressed.push_back(button); };
    }

    /// Titled buttons, left to right.
    static std::vector<ui::Button*> buttons(Node* popup) {
        std::vector<ui::Button*> found;
        for (Node* child : popup->getChildren())
            if (auto* button = dynamic_cast<ui::Button*>(child))
                found.push_back(button);
        return found;
    }

    PopListView* showChoices(int count) {
        PopListView* list = PopListView::create();
        for (int i = 0; i < count; ++i)
            list->addItem("Choice " + std::to_string(i));
        list->setCloseCallback([this](Ref* sender) {
            ++closed;
            picked = static_cast<PopListView*>(sender)->getSelectedIndex();
        });
        list->refreshLayout();
        scene->addChild(list);
        host().refresh(2);
        return list;
    }

    int closed = 0;
    std::ptrdiff_t picked = -2;
    std::vector<std::string> pressed;
};

} // namespace

TEST_F(PopListViewTest, MessageTellsOnceThatItWasClosed) {
    PopListView::showMessage(scene, "", countClose());
    host().refresh(2);
    ASSERT_TRUE(shown());
    tap(buttons(shown()).front()->getPosition());
    EXPECT_FALSE(shown());
    EXPECT_EQ(closed, 1);

    PopListView::showMessage(scene, "Title", "Message", countClose());
    host().refresh(2);
    tap(BESIDE);
    EXPECT_FALSE(shown());
    EXPECT_EQ(closed, 2);
}

TEST_F(PopListViewTest, NewerMessageReplacesTheOlderWithoutACall) {
    PopListView::showMessage(scene, "One", countClose());
    const RefPtr<PopListView> first = shown();
    PopListView::showMessage(scene, "Two", countClose());
    EXPECT_FALSE(first->getParent());
    EXPECT_EQ(closed, 0);
    PopListView::close();
    EXPECT_FALSE(shown());
    EXPECT_EQ(closed, 1);
}

TEST_F(PopListViewTest, ConfirmationReportsTheButtonAlone) {
    for (const Vec2& place : {Vec2(200, 485), Vec2(440, 485), BESIDE}) {
        PopListView::showConfirm(scene, "Really?", record("OK"), record("Cancel"));
        host().refresh(2);
        tap(place);
        EXPECT_FALSE(shown());
    }
    EXPECT_EQ(pressed, (std::vector<std::string>{"OK", "Cancel"}));
}

TEST_F(PopListViewTest, ReturnGivesTheSafeAnswer) {
    PopListView::showConfirm(scene, "Go on?", record("OK"), record("Cancel"));
    PopListView::accept();
    PopListView::showWarning(scene, "Delete it?", record("deleted"));
    PopListView::accept();
    EXPECT_FALSE(shown());
    EXPECT_EQ(pressed, std::vector<std::string>{"OK"});
    PopListView::showWarning(scene, "Delete it?", record("deleted"));
    host().refresh(2);
    tap({200, 485});
    EXPECT_EQ(pressed.back(), "deleted");
}

TEST_F(PopListViewTest, SurvivesACallbackThatReplacesTheScene) {
    PopListView::showOffer(scene, "Title", "Go", [] { Director::getInstance()->replaceScene(Scene::create()); });
    host().refresh(2);
    tap(buttons(shown()).front()->getPosition());
    host().refresh(2);
    EXPECT_NE(Director::getInstance()->getRunningScene(), scene);

    // A pop-up that loses its scene takes its listener along.
    PopListView::showConfirm(scene, "Title", record("OK"), record("Cancel"));
    host().refresh(2);
    Director::getInstance()->replaceScene(Scene::create());
    host().refresh(2);
    tap(BESIDE);
    EXPECT_TRUE(pressed.empty());
}

TEST_F(PopListViewTest, PickedRowIsMarkedAndReportedShortlyAfter) {
    PopListView* list = showChoices(3);
    list->selectItem(3);
    list->selectItem(-1);
    EXPECT_EQ(list->getSelectedIndex(), -1);
    list->selectItem(0);

    tap({320, 569 - 70}); // the last row
    EXPECT_EQ(dynamic_cast<PopListItem*>(list->getSelectedItem())->getText(), "Choice 2");
    EXPECT_EQ(closed, 0);
    host().refresh(15); // a quarter of a second
    EXPECT_EQ(closed, 1);
    EXPECT_EQ(picked, 2);

    showChoices(2)->selectItem(1);
    tap(BESIDE);
    EXPECT_EQ(closed, 2);
    EXPECT_EQ(picked, 1);
}

TEST_F(PopListViewTest, ListIsAsHighAsItsRowsUpToTheScreen) {
    const struct {
        int rows;
        float height;
    } CASES[] = {{3, 210}, {20, 1138 - 80}};
    for (const auto& [rows, height] : CASES) {
        PopListView* list = showChoices(rows);
        EXPECT_EQ(list->getChildren().at(2)->getContentSize().height, height); // over the shade and the card
        list->removeFromParent();
    }
}
