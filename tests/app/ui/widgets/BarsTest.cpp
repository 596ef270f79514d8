#include "app/ui/widgets/BottomButton.h"
#include "app/ui/widgets/TopBar.h"
#include "engine/platform/headless/HeadlessTextField.h"
#include "engine/ui/Button.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/KeyboardFocus.h"
#include "tests/support/ShellTest.h"

using namespace engine;

namespace {

class BarsTest : public ShellTest {
protected:
    static ui::Widget* createSquare(float width) {
        ui::Widget* widget = ui::Widget::create();
        widget->setContentSize({width, width});
        return widget;
    }
};

} // namespace

TEST_F(BarsTest, TitleBarHoldsOneButtonAtEachEnd) {
    TopBar* bar = TopBar::create("Cameras");
    const RefPtr<ui::Widget> first = createSquare(60);
    bar->setLeftButton(first);
    EXPECT_EQ(first->getPosition(), Vec2(60, 40));
    bar->setLeftButton(createSquare(20));
    EXPECT_FALSE(first->getParent());
    EXPECT_EQ(bar->getLeftButton()->getPosition(), Vec2(40, 40));
    bar->setRightButton(first);
    EXPECT_EQ(first->getPosition(), Vec2(580, 40));
    bar->setRightButton(nullptr);
    bar->setRightButtonVisible(false);
    EXPECT_EQ(bar->getRightButton(), nullptr);
}

TEST_F(BarsTest, BottomBarSendsItself) {
    std::vector<std::pair<char, Ref*>> clicks;
    BottomButton* bar = BottomButton::create(
        {640, 80}, "Cancel", "Confirm", [&](Ref* sender) { clicks.emplace_back('l', sender); },
        [&](Ref* sender) {
            clicks.emplace_back('r', sender);
            static_cast<Node*>(sender)->removeFromParent();
        });
    scene->addChild(bar);
    host().refresh();
    tap({370, 40});
    tap({500, 40});
    EXPECT_EQ(clicks, (std::vector<std::pair<char, Ref*>>{{'l', bar}, {'r', bar}}));

    BottomButton* single = BottomButton::create({640, 80}, "Close", "", {}, {});
    EXPECT_EQ(dynamic_cast<ui::Widget*>(single->getChildren().back())->getRightEdge(), 608);
}

TEST_F(BarsTest, ReturnInABoxPressesTheButtonThatGoesOn) {
    ui::KeyboardFocus::start("none.png");
    ui::EditBox* box = ui::EditBox::create({300, 60}, "none.png");
    box->setPosition({320, 700});
    scene->addChild(box);
    for (const auto& [left, right] : {std::pair("", "Next"), {"Close", ""}, {"Cancel", "Confirm"}}) {
        std::string pressed;
        const RefPtr<BottomButton> bar = BottomButton::create(
            {640, 80}, left, right, [&, left = left](Ref*) { pressed += left; },
            [&, right = right](Ref*) { pressed += right; });
        scene->addChild(bar);
        host().refresh();
        tap({320, 700});
        surface().getEditedField()->pressReturn();
        EXPECT_EQ(pressed, *right ? right : left);
        bar->removeFromParent();
    }
}
