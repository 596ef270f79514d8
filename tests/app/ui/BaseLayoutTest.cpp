#include "app/ui/BaseLayout.h"

#include "app/ui/Alarm.h"
#include "app/ui/BaseSceneControl.h"
#include "app/ui/widgets/LoadingLayer.h"
#include "app/ui/widgets/PopListView.h"
#include "tests/support/ShellTest.h"

using namespace engine;
using Key = EventKeyboard::KeyCode;

namespace {

class Screen : public BaseLayout {
public:
    static RefPtr<Screen> create() {
        auto screen = makeRef<Screen>();
        screen->init();
        return screen;
    }
    void onBack() override { ++backs; }
    void onMenuKey() override { ++menus; }

    using BaseLayout::isBusy;
    using BaseLayout::showBusy;

    int backs = 0;
    int menus = 0;
};

class BaseLayoutTest : public ShellTest {
protected:
    BaseLayoutTest() { BaseLayout::listenToKeys(); }
};

} // namespace

TEST_F(BaseLayoutTest, KeysReachTheScreenInFront) {
    const RefPtr<Screen> whole = Screen::create();
    const RefPtr<Screen> inPane = Screen::create();
    const RefPtr<BaseSceneControl> control = BaseSceneControl::create();
    surface().keyReleased(Key::BACK); // nobody there

    scene->addChild(whole);
    for (const Key key : {Key::BACK, Key::MENU, Key::MENU, Key(7)})
        surface().keyReleased(key);
    EXPECT_EQ(whole->backs, 1);
    EXPECT_EQ(whole->menus, 2);

    whole->removeFromParent();
    scene->addChild(control);
    surface().keyReleased(Key::BACK); // the pane is empty
    control->loadMainPart(inPane, PageId::HOME, false);
    surface().keyReleased(Key::BACK);
    EXPECT_EQ(inPane->backs, 1);
}

TEST_F(BaseLayoutTest, BackKeyClosesOneThingAtATime) {
    const RefPtr<Screen> screen = Screen::create();
    scene->addChild(screen);
    const auto press = [this] { surface().keyReleased(Key::BACK); };
    const auto isShown = [this](const char* name) { return scene->getChildByName(name) != nullptr; };

    auto options = makeRef<Node>();
    scene->addChild(options, 10, PopListView::LIST_NAME);
    int closed = 0;
    PopListView::showMessage(screen, "Title", [&closed] { ++closed; });
    screen->showBusy();

    surface().keyReleased(Key::MENU);
    EXPECT_EQ(screen->menus, 0); // it would open behind all that

    press();
    EXPECT_FALSE(isShown(PopListView::NAME));
    EXPECT_EQ(closed, 1);
    press();
    EXPECT_FALSE(options->getParent());
    EXPECT_EQ(screen->backs, 0);
    press(); // though a reply is awaited
    EXPECT_EQ(screen->backs, 1);
    EXPECT_FALSE(screen->isBusy());
}

TEST_F(BaseLayoutTest, ReturnAnswersAMessageBox) {
    const RefPtr<Screen> screen = Screen::create();
    scene->addChild(screen);
    int accepted = 0;
    PopListView::showConfirm(screen, "Really?", [&accepted] { ++accepted; });
    for (int i = 0; i < 2; ++i)
        surface().keyReleased(Key::ENTER);
    EXPECT_EQ(accepted, 1);
    EXPECT_FALSE(scene->getChildByName(PopListView::NAME));

    PopListView::showConfirm(screen, "Under an alarm?", [&accepted] { ++accepted; });
    Alarm::show();
    host().refresh(61); // until keys count
    surface().keyReleased(Key::ENTER);
    EXPECT_FALSE(AlarmShown);
    EXPECT_EQ(accepted, 1);
    PopListView::close();

    PopListView::showConfirmOn(screen, "On the page itself?", [&accepted] { ++accepted; });
    surface().keyReleased(Key::ENTER);
    EXPECT_EQ(accepted, 2);
    EXPECT_FALSE(screen->getChildByName(PopListView::NAME));
}

TEST_F(BaseLayoutTest, KeysReachABoxOnAScreenThatLiesOnItsSide) {
    const RefPtr<Screen> screen = Screen::create();
    scene->addChild(screen);
    int accepted = 0;
    int closed = 0;
    PopListView::showConfirmOn(screen, "Really?", [&accepted] { ++accepted; });
    surface().keyReleased(Key::ENTER);
    EXPECT_EQ(accepted, 1);
    PopListView::showMessageOn(screen, "Title", [&closed] { ++closed; });
    surface().keyReleased(Key::BACK);
    EXPECT_EQ(closed, 1);
    EXPECT_FALSE(screen->getChildByName(PopListView::NAME));
    EXPECT_EQ(screen->backs, 0);
}
