#include "app/ui/BaseSceneControl.h"
#include "app/ui/Pages.h"

#include "app/shell/MenuLayer.h"
#include "app/ui/BaseLayout.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/PartFunc.h"
#include "engine/core/Scheduler.h"
#include "engine/ui/Button.h"
#include "tests/support/ShellTest.h"

using namespace engine;

namespace {

/// A screen that counts, with a button as large as itself.
class Screen : public BaseLayout {
public:
    static Screen* create(int& alive) {
        auto screen = makeRef<Screen>(alive);
        screen->init();
        screen->setContentSize(VisibleSize);
        auto* button = ui::Button::create();
        button->setNineSliceEnabled(true);
        button->setContentSize(VisibleSize);
        button->setAnchorPoint(Vec2());
        button->setClickCallback([self = screen.get()](Ref*) { self->click(); });
        screen->addChild(button);
        return screen.autorelease();
    }

    explicit Screen(int& alive) : m_alive(alive) { ++m_alive; }
    ~Screen() override { --m_alive; }

    void refresh() override { ++refreshes; }

    void click() {
        ++clicks;
        if (onClick)
            onClick();
        ++clicks; // still there
    }

    std::function<void()> onClick;
    int clicks = 0;
    int refreshes = 0;

private:
    int& m_alive;
};

constexpr Vec2 ON_SCREEN{500, 500}; // beside the open menu

class BaseSceneControlTest : public ShellTest {
protected:
    BaseSceneControlTest() {
        scene->addChild(control);
        GlobalMethod::getInstance()->setSceneControl(control);
        showScreen();
    }

    ~BaseSceneControlTest() override { GlobalMethod::getInstance()->setSceneControl(nullptr); }

    Screen* showScreen(bool closeMenu = false) {
        Screen* screen = Screen::create(alive);
        GlobalMethod::loadMainPart(screen, PageId::HOME, closeMenu);
        host().refresh(2);
        return screen;
    }

    void endSlide() {
        host().refresh(2); // it has begun
        Director::getInstance()->getScheduler()->update(0.5f);
        host().refresh();
    }

    void openMenu() {
        toggleMenu();
        endSlide();
        ASSERT_TRUE(isMenuOpen());
    }

    float mainX() const { return control->getMainPart()->getPositionX(); }
    bool isMenuOpen() const { return control->isLeftShown() && mainX() == LeftPartWidth; }
    bool isMenuClosed() const { return !control->isLeftShown() && mainX() == 0; }

    int alive = 0;
    const RefPtr<BaseSceneControl> control = BaseSceneControl::create();
};

} // namespace

TEST_F(BaseSceneControlTest, ScreenSurvivesReplacingItselfUntilTheFrameEnds) {
    Screen* first = showScreen();
    first->onClick = [this, first] {
        GlobalMethod::loadMainPart(Screen::create(alive), PageId::EVENTS);
        EXPECT_FALSE(first->isRunning());
    };
    tap(ON_SCREEN);
    EXPECT_EQ(first->clicks, 2);
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::EVENTS);
    host().refresh(2);
    EXPECT_EQ(alive, 1);
}

TEST_F(BaseSceneControlTest, RefreshReachesThePageThatIsShown) {
    const Screen* screen = showScreen();
    GlobalMethod::refreshPart(PageId::EVENTS);
    EXPECT_EQ(screen->refreshes, 0);
    GlobalMethod::refreshPart(PageId::HOME);
    EXPECT_EQ(screen->refreshes, 1);

    GlobalMethod::loadMainPart(nullptr, PageId::HOME, false);
    GlobalMethod::refreshPart(PageId::HOME); // nobody there
}

TEST_F(BaseSceneControlTest, DragOnTheScreenClosesTheMenuFromACertainLength) {
    const struct {
        std::vector<Vec2> steps;
        bool closes;
    } CASES[] = {
        {{{-30, 0}}, false}, {{{-31, 13}}, true},          {{{-31, -15}}, false},
        {{{31, 0}}, false},  {{{-15, 5}, {-16, 5}}, true}, {{{-20, 0}, {1, 0}, {-40, 0}}, false}, // turned back once
    };
    for (const auto& [steps, closes] : CASES) {
        openMenu();
        press(ON_SCREEN);
        for (const Vec2& step : steps)
            dragBy(step);
        lift();
        endSlide();
        EXPECT_EQ(isMenuClosed(), closes) << steps.front().x << ' ' << steps.front().y;
        if (!closes)
            toggleMenu();
        endSlide();
    }
}

TEST_F(BaseSceneControlTest, TapOnTheScreenClosesTheMenuAndReachesNothingElse) {
    const Screen* screen = showScreen();
    for (const Vec2& way : {Vec2(9, 0), Vec2(0, -9), Vec2(7, 7)}) {
        openMenu();
        press(ON_SCREEN);
        dragBy(way);
        lift();
        endSlide();
        EXPECT_EQ(isMenuClosed(), way == Vec2(7, 7));
        if (!isMenuClosed())
            toggleMenu();
        endSlide();
    }
    EXPECT_EQ(screen->clicks, 0);
    tap(ON_SCREEN);
    EXPECT_EQ(screen->clicks, 2);
}

TEST_F(BaseSceneControlTest, HurriedMenuButtonNeverPartsMenuAndScreen) {
    toggleMenu();
    host().refresh();
    toggleMenu(); // too early to close it
    endSlide();
    EXPECT_TRUE(isMenuOpen());

    toggleMenu();
    host().refresh();
    toggleMenu(); // comes back
    endSlide();
    EXPECT_TRUE(isMenuOpen());
}

TEST_F(BaseSceneControlTest, NothingBesideTheMenuOpensOnceItIsComing) {
    const Screen* screen = showScreen();
    toggleMenu();
    tap(ON_SCREEN); // before it has moved
    EXPECT_EQ(screen->clicks, 0);
    endSlide();
    EXPECT_TRUE(isMenuOpen());

    toggleMenu();
    endSlide();
    tap(ON_SCREEN);
    EXPECT_GT(screen->clicks, 0);
}

TEST_F(BaseSceneControlTest, ScreenClosesTheMenuOnlyWhenAsked) {
    openMenu();
    showScreen(false);
    endSlide();
    EXPECT_TRUE(isMenuOpen());
    showScreen(true);
    GlobalMethod::resetMainPart();
    endSlide();
    EXPECT_TRUE(isMenuClosed());
}

TEST_F(BaseSceneControlTest, OtherContentOfTheLeftPaneWaitsForTheMenuToLeave) {
    openMenu();
    const RefPtr<Node> other = Node::create();
    GlobalMethod::loadLeftPart(other, PageId::EVENTS);
    host().refresh();
    EXPECT_FALSE(other->getParent());
    endSlide();
    endSlide();
    EXPECT_TRUE(other->isRunning());
    EXPECT_FALSE(control->isLeftShown()); // that is the menu's
}

TEST_F(BaseSceneControlTest, JapaneseMenuTakesTouchesOnItsWholeWidth) {
    LanguageManager::getInstance()->setLanguage(LanguageManager::JAPANESE);
    openMenu();
    tap({LeftPartWidth - 10, VisibleHeight - 150});
    EXPECT_EQ(control->getMainPart()->getPage(), PageId::HOME);
    LanguageManager::getInstance()->setLanguage(LanguageManager::ENGLISH);
}
