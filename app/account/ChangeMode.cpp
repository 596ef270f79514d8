#include "app/account/ChangeMode.h"
#include "app/net/FrameCommands.h"
#include "app/net/account/ServerRequests.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/net/DeviceMode.h"
#include "app/net/FrameFormat.h"
#include "app/net/ServerChangeMgr.h"
#include "app/net/account/SignIn.h"
#include "app/net/account/SignInReply.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/LoginWidgets.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/TopBar.h"
#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "engine/platform/UserDefault.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"

#include <algorithm>

using namespace engine;

namespace {

struct Mode {
    int mode;
    const char* name;
    const char* icon;
    TextId title;
    TextId description;
};

constexpr Mode MODES[] = {
    {VIEWER_MODE, "app", "loginLayer/Login_app_icon.png", TextId::CONSOLE_MODE, TextId::CONSOLE_MODE_DESCRIPTION},
    {CAMERA_MODE, "camera", "loginLayer/Login_camera_icon.png", TextId::CAMERA_MODE, TextId::CAMERA_MODE_DESCRIPTION},
    {HUB_MODE, "hub", "loginLayer/Login_hub_icon.png", TextId::HUB_MODE, TextId::HUB_MODE_DESCRIPTION},
};

ui::Button* createModeRow(const Mode& mode, const ClickCallback& onClick) {
    ui::Button* row = createLoginButton("loginLayer/Login_Login_button.png", "", onClick);
    row->setPressedZoom(0.02F); // what stands on it keeps its size
    const Size& size = row->getContentSize();
    const float middle = size.height / 2;

    ui::ImageView* icon = ui::ImageView::create(mode.icon);
    icon->setPosition(Vec2(35, middle));
    row->addChild(icon);

    addLabel(*row, getLangText(mode.title), LargeFontSize, {65, middle}, {0, 0.5F});

    ui::ImageView* arrow = ui::ImageView::create("loginLayer/Login_rigth_array.png");
    arrow->setPosition(Vec2(size.width - 23, middle));
    row->addChild(arrow);
    return row;
}

} // namespace

Scene* ChangeMode::createScene() {
    auto page = makeRef<ChangeMode>();
    return page->init(VisibleSize, Use::FIRST_SCREEN) ? createSceneWith(page) : nullptr;
}

ChangeMode* ChangeMode::create(const Size& size) {
    auto page = makeRef<ChangeMode>();
    return page->init(size, Use::SIGNED_IN) ? page.autorelease() : nullptr;
}

bool ChangeMode::init(const Size& size, Use use) {
    if (!SignInPage::init())
        return false;
    m_use = use;
    setContentSize(size);
    addTopBar(getLangText(TextId::PREFERENCE_TITLE));
    m_topBar->setLeftButton(nullptr);
    if (use == Use::SIGNED_IN)
        addLogoutButton();
    addLogo();
    addModes();
    return true;
}

void ChangeMode::addLogoutButton() {
    ui::Button* logout = createTitleButton(getLangText(TextId::LOGOUT), [](Ref*) {
        signOff();
        goToModeChoice();
    });
    const float width = std::max(120.0F, logout->getContentSize().width);
    logout->setNineSliceEnabled(true);
    logout->setContentSize({width, TOP_BAR_HEIGHT});
    m_topBar->setLeftButton(logout);
}

void ChangeMode::addModes() {
    Place place = {.margin = {0, 800 * HeightScale - 270, 0, 0}};
    for (const Mode& mode : MODES) {
        ui::Button* row = createModeRow(mode, [this, number = mode.mode](Ref*) { selectMode(number); });
        place.name = mode.name;
        add(row, place);

        const std::string description = place.name + "_ex";
        add(createTextPanel(getLangText(mode.description), row->getContentSize()),
            {.alignment = Alignment::BELOW_CENTER, .margin = {0, 5, 0, 0}, .name = description, .target = mode.name});
        place = {.alignment = Alignment::BELOW_CENTER, .target = description};
    }
}

void ChangeMode::selectMode(int mode) {
    if (m_use == Use::FIRST_SCREEN) {
        SelectedMode = mode;
        goToLogin();
        return;
    }
    MYJson::Value body;
    body["mode"] = mode;
    m_request = jsonToString(body);
    queueForServer(FrameCommand::USER_SET_MODE, m_request);
    showBusy();
}

void ChangeMode::stopWaiting() {
    // What the user takes for failed mustn't happen later.
    if (!m_request.empty())
        ServerChangeMgr::getInstance()->withdraw(FrameCommand::USER_SET_MODE, m_request);
    SignInPage::stopWaiting();
}

void ChangeMode::onServerFrameEvent(EventCustonServerFrame* frame) {
    endBusy();
    if (frame->getCommand() == FrameCommand::USER_SET_MODE && frame->getType() == FRAME_REPLY)
        onModeChanged(frame->getBody());
}

void ChangeMode::onModeChanged(const std::string& body) {
    const MYJson::Value reply = stringToJson(body);
    if (jsonInt(reply, "status") != 1)
        return showText(TextId::SOMETHING_WENT_WRONG);

    const int mode = jsonInt(reply, "mode");
    AccountData::getInstance()->setMode(mode);
    if (mode != 0)
        UserDefault::getInstance()->setInt("Mode", mode);
    takeModeInfo(jsonMember(reply, "modeInfo"), *AccountData::getInstance());
    if (openMainScreen(mode))
        SelectedMode = mode; // the next sign-in asks for it
    else
        engine::log("error:mode error");
}
