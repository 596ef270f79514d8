#include "app/shell/MenuLayer.h"
#include "app/net/DeviceMode.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/NativeProxy.h"
#include "app/net/AccountData.h"
#include "app/ui/BaseLayout.h"
#include "app/ui/BaseSceneControl.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/PartFunc.h"
#include "app/ui/widgets/PopListView.h"
#include "engine/core/DesktopKeys.h"
#include "engine/core/Scheduler.h"
#include "engine/ui/Button.h"
#include "engine/ui/KeyboardFocus.h"
#include "engine/ui/ListView.h"
#include "tests/support/ShellTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::Contains;
using testing::Not;

namespace {

class HelpCenter : public NativeProxy {
public:
    HelpCenter() {
        setInstance(this);
        HelpCenterUrl = "https://help.example/";
    }
    ~HelpCenter() override {
        setInstance(nullptr);
        HelpCenterUrl.clear();
    }
    void openHelpCenter() override { ++visits; }
    int visits = 0;
};

class MenuLayerTest : public ShellTest {
protected:
    MenuLayerTest() {
        openMainScreen(VIEWER_MODE);
        host().refresh(2);
    }
    ~MenuLayerTest() override { GlobalMethod::getInstance()->setSceneControl(nullptr); }

    static BaseSceneControl& control() { return *GlobalMethod::getInstance()->getSceneControl(); }

    void endSlide() {
        host().refresh(2); // it has begun
        Director::getInstance()->getScheduler()->update(0.5f);
        host().refresh();
    }

    static ui::ListView* list() {
        for (Node* child : control().getChildren()) {
            const auto* part = dynamic_cast<PartFunc*>(child);
            if (part && part->getPage() == PageId::MENU && !part->getChildren().empty())
                return dynamic_cast<ui::ListView*>(part->getChildren().front()->getChildren().front());
        }
        return nullptr;
    }

    std::vector<std::string> openMenu() {
        toggleMenu();
        endSlide();
        std::vector<std::string> rows;
        for (const ui::Widget* item : list()->getItems())
            if (dynamic_cast<const ui::Button*>(item))
                rows.push_back(item->getName());
        return rows;
    }

    /// In the open menu.
    void choose(const std::string& name) {
        Node* row = nullptr;
        for (ui::Widget* item : list()->getItems())
            if (item->getName() == name)
                row = item;
        const auto middle = [&row] { return row->convertToWorldSpace({row->getContentSize().width / 2, 50}); };
        if (middle().y < 0) {
            list()->jumpToVerticalPercent(100);
            host().refresh();
        }
        tap(middle());
        endSlide();
    }
};

} // namespace

TEST_F(MenuLayerTest, EveryRowOpensAPageAndClosesTheMenu) {
    HelpCenter helpCenter;
    const std::vector<std::string> rows = openMenu();
    EXPECT_EQ(rows.size(), 14U);
    for (const std::string& row : rows) {
        const RefPtr<BaseLayout> before = control().getMainPart()->getScreen();
        choose(row);
        EXPECT_FALSE(control().isLeftShown()) << row;
        EXPECT_EQ(control().getMainPart()->getPositionX(), 0) << row;
        EXPECT_TRUE(control().getMainPart()->getScreen()) << row;
        EXPECT_EQ(control().getMainPart()->getScreen() == before, row == "Support") << row;
        openMenu();
    }
    EXPECT_EQ(helpCenter.visits, 1);
}

TEST_F(MenuLayerTest, RowThatIsChosenWhileTheMenuSlidesInClosesItToo) {
    toggleMenu();
    host().refresh(15);
    tap({20, 900}); // the second row
    endSlide();
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::SECURITY);
    EXPECT_FALSE(control().isLeftShown());
    EXPECT_FALSE(list());
    EXPECT_EQ(control().getMainPart()->getPositionX(), 0);
}

TEST_F(MenuLayerTest, EndScrollsTheMenuAndNotThePageBehindIt) {
    ui::KeyboardFocus::start("focus-ring.png");
    auto* page = ui::ScrollView::create();
    page->setContentSize({VisibleSize.width, 1000});
    page->resizeInnerContainer({VisibleSize.width, 5000});
    control().getMainPart()->getScreen()->addChild(page, 1);
    openMenu();
    const float pageTop = page->innerContainer()->getPositionY();
    surface().keyPressed(desktop_keys::END);
    host().refresh(60);
    EXPECT_EQ(page->innerContainer()->getPositionY(), pageTop);
    EXPECT_NEAR(list()->innerContainer()->getPositionY(), 0, 1);
}

TEST_F(MenuLayerTest, SupportSaysThatThereIsNoHelpCenter) {
    openMenu();
    choose("Support");
    EXPECT_TRUE(PopListView::accept());
}

TEST_F(MenuLayerTest, OnlyAdministratorsReachTheAccounts) {
    EXPECT_THAT(openMenu(), Not(Contains("Accounts")));
    choose("Contact");
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::USER);

    AccountData::UserRecord user;
    user.role = "admin";
    AccountData::getInstance()->setUserInfo(user);
    EXPECT_THAT(openMenu(), Not(Contains("Contact")));
    choose("Accounts");
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::USER_LIST);
}
