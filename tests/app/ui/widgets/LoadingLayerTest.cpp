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
        bool quiet;
        bool removeOnTimeout;
        bool isGone;
        bool tells;
    } CASES[] = {
        {false, true, true, true}, {false, false, true, true}, {true, true, true, false}, {true, false, false, false}};
    for (const auto& [quiet, removeOnTimeout, isGone, tells] : CASES) {
        LoadingLayer::show(quiet, removeOnTimeout, 1);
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
    LoadingLayer::show(false, true, 120);
    LoadingLayer::show(false, true, 120);
    host().refresh();
    tap({320, 300});
    LoadingLayer::remove();
    tap({320, 300});
    EXPECT_EQ(clicks, 0);
    shown()->setModal(false);
    tap({320, 300});
    LoadingLayer::remove();
    EXPECT_FALSE(shown());
    tap({320, 300});
    EXPECT_EQ(clicks, 2);
}
