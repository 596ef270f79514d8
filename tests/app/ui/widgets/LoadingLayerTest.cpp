#include "app/ui/widgets/LoadingLayer.h"

#include "app/ui/widgets/PopListView.h"
#include "engine/ui/Button.h"
#include "tests/support/ShellTest.h"

using namespace engine;

namespace {

class LoadingLayerTest : public ShellTest {
protected:
    LoadingLayer* shown() const { return dynamic_cast<LoadingLayer*>(scene->getChildByName(LoadingLayer::NAME)); }
    bool isMessageShown() const { return scene->getChildByName(PopListView::NAME); }
};

} // namespace

TEST_F(LoadingLayerTest, TimeoutEndsItAsAsked) {
    const struct {
        LoadingLayer::OnTimeout onTimeout;
        bool isGone;
        bool tells;
    } CASES[] = {{LoadingLayer::OnTimeout::TELL_USER, true, true},
                 {LoadingLayer::OnTimeout::LEAVE, true, false},
                 {LoadingLayer::OnTimeout::STAY, false, false}};
    for (const auto& [onTimeout, isGone, tells] : CASES) {
        scene->addChild(LoadingLayer::create(1, onTimeout));
        host().refresh(50);
        EXPECT_TRUE(shown());
        host().refresh(15);
        EXPECT_EQ(shown() == nullptr, isGone);
        EXPECT_EQ(isMessageShown(), tells);
        PopListView::close();
    }
}

TEST_F(LoadingLayerTest, KeepsTouchesOffTheScreenWhileModal) {
    int clicks = 0;
    ui::Button* button = ui::Button::create("buttonbg.png");
    button->setPosition(Vec2(320, 300));
    button->setClickCallback([&](Ref*) { ++clicks; });
    scene->addChild(button);
    scene->addChild(LoadingLayer::create());
    host().refresh();
    tap({320, 300});
    EXPECT_EQ(clicks, 0);
    shown()->setWayOut([button] { return button; });
    tap({320, 300});
    EXPECT_EQ(clicks, 1);
    shown()->setWayOut({});
    shown()->setModal(false);
    tap({320, 300});
    EXPECT_EQ(clicks, 2);
}
