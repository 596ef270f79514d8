#include "app/shell/MenuLayer.h"
#include "app/ui/Pages.h"

#include "app/account/UserPages.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/foundation/NativeProxy.h"
#include "app/net/AccountData.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "app/zwave/ZWavePages.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/ListView.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

constexpr float ROW_HEIGHT = 100;
constexpr float HEADING_HEIGHT = 40;

struct Entry {
    const char* name;
    const char* icon;
    TextId title;
    void (*open)();
};

void openSupport() {
    if (HelpCenterUrl.empty())
        showText(TextId::NO_HELP_FOUND);
    else
        openHelpCenter();
}

constexpr Entry ACCOUNTS{"Accounts", "icon-account-white.png", TextId::ACCOUNTS, openUserList};
/// For users who may change only their own record.
constexpr Entry CONTACT{"Contact", "icon-account-white.png", TextId::CONTACT,
                        [] { openUserPage(AccountData::getInstance()->getLoginUserId()); }};

std::vector<Entry> getEntries() {
    const bool isAdmin = AccountData::getInstance()->getUserInfo().isAdmin();
    return {
        {"Home", "icon-multiview-white.png", TextId::HOME, goHome},
        {"Security", "icon-arm-away-white.png", TextId::SECURITY, openSecurity},
        {"Events", "icon-activity-white.png", TextId::EVENTS, openEvents},
        {"Notifications", "icon-notifications-white.png", TextId::NOTIFICATIONS, openNotifications},
        {"Add Camera", "icon-video-cctvcamera-white.png", TextId::ADD_CAMERA, openAddCamera},
        {"Binding TV Box", "icon-video-cctvcamera-white.png", TextId::BINDING_TV_BOX, openTvBox},
        {"Cloud Storage", "icon-cloud-white.png", TextId::CLOUD_STORAGE, openCloudStorage},
        {"Zwave Device", "icon-zwave-white.png", TextId::ZWAVE_DEVICE, openZWaveControllers},
        {"Scene", "icon-zwave-white.png", TextId::SCENE, openScenes},
        {"Trigger", "icon-zwave-white.png", TextId::TRIGGER, openTriggers},
        isAdmin ? ACCOUNTS : CONTACT,
        {"Settings", "icon-setting-white.png", TextId::SETTINGS, openPreferences},
        {"Support", "icon-support-white.png", TextId::SUPPORT, openSupport},
        {"About", "icon-about-white.png", TextId::ABOUT, openAbout},
    };
}

ui::Button* createRow(const Entry& entry, float width) {
    auto* row = ui::Button::create();
    row->setNineSliceEnabled(true);
    row->setContentSize({width, ROW_HEIGHT});
    row->setName(entry.name);
    row->setClickCallback([open = entry.open](Ref*) {
        GlobalMethod::hideLeftPart(); // a page would close it only when it is fully open
        open();
        GlobalMethod::resetMainPart();
    });

    auto* icon = ui::ImageView::create(entry.icon);
    icon->setAnchorPoint({0, 0.5f});
    icon->setPosition(Vec2(PAGE_MARGIN + 5, ROW_HEIGHT / 2));
    row->addChild(icon);

    auto* label = ui::Text::create(getLangText(entry.title), AppFontFile, LargeFontSize - 1);
    label->setAnchorPoint({0, 0.5f});
    label->setPosition(Vec2(PAGE_MARGIN + 20 + icon->getContentSize().width, ROW_HEIGHT / 2));
    const float room = width - label->getPositionX() - PAGE_MARGIN / 2.0f;
    if (const float needed = label->getContentSize().width; needed > room)
        label->setFontSize(static_cast<int>((LargeFontSize - 1) * room / needed));
    row->addChild(label);
    return row;
}

ui::ImageView* createSeparator() {
    return ui::ImageView::create("menu_line.png");
}

} // namespace

MenuLayer* MenuLayer::create(const Size& size) {
    auto menu = makeRef<MenuLayer>();
    if (!menu->init())
        return nullptr;
    menu->loadLayout(size);
    return menu.autorelease();
}

void MenuLayer::loadLayout(const Size& size) {
    auto* list = ui::ListView::create();
    list->setContentSize(size);
    list->setBackgroundImage("menu_bg.png");
    addChild(list);

    list->appendItem(createLayoutWithSize({size.width, StatusBarHeight + 10}));
    auto* heading = UITemplateLayout::create();
    heading->loadMarginText({size.width, HEADING_HEIGHT}, getLangText(TextId::MENU));
    heading->setLeftTextFontSize(static_cast<int>(LargeFontSize) - 2);
    list->appendItem(heading);
    list->appendItem(createSeparator());
    for (const Entry& entry : getEntries()) {
        list->appendItem(createRow(entry, size.width));
        list->appendItem(createSeparator());
    }
    list->appendItem(createLayoutWithSize({size.width, ROW_HEIGHT}));
}
