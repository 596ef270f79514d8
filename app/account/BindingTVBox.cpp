#include "app/account/BindingTVBox.h"
#include "app/ui/Pages.h"

#include "app/foundation/Crypto.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/net/account/DeviceSignIn.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/ItemPopEditBox.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/ListItemLayout.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/ProgressContent.h"
#include "app/ui/widgets/TopBar.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/ui/Button.h"
#include "engine/ui/ListView.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr float ROW_HEIGHT = 100;
constexpr float DETECTION_SECONDS = 10;
constexpr char DETECTION_KEY[] = "showlayout0";
constexpr int RSA_BLOCK_SIZE = 128;

/// Null for devices that are no TV boxes.
const char* getBoxName(int kind) {
    switch (kind) {
    case LanDevice::APPLE_TV:
        return "Apple TV";
    case LanDevice::GOOGLE_TV:
        return "Google TV";
    default:
        return nullptr;
    }
}

} // namespace

BindingTVBox* BindingTVBox::create(Size size) {
    auto page = makeRef<BindingTVBox>();
    return page->init(size) ? page.autorelease() : nullptr;
}

bool BindingTVBox::init(Size size) {
    if (!BaseLayout::init())
        return false;
    setContentSize(size);
    addTopBar(getLangText(TextId::DETECT_TV_BOX_TITLE));
    m_list = ui::ListView::create();
    m_list->setContentSize({size.width, size.height - TOP_BAR_HEIGHT - StatusBarHeight});
    addChild(m_list);
    return true;
}

void BindingTVBox::onEnter() {
    BaseLayout::onEnter();
    AccountData::getInstance()->setAddingCamera(true);
    schedule(static_cast<ScheduleSelector>(&BindingTVBox::update));
    showDetection();
}

void BindingTVBox::onExit() {
    BaseLayout::onExit();
    unschedule(static_cast<ScheduleSelector>(&BindingTVBox::update));
    AccountData::getInstance()->setAddingCamera(false);
}

void BindingTVBox::update(float /*seconds*/) {
    AccountData* account = AccountData::getInstance();
    if (account->getCameraSetupState() != LanSetup::CAMERA_ACCEPTED)
        return;
    endBusy();
    account->setCameraSetupState(LanSetup::CAMERA_IDLE);
    goHome();
}

void BindingTVBox::onBack() {
    if (m_step == Step::NAME)
        showDetection();
    else
        goHome();
}

// Steps

void BindingTVBox::showDetection() {
    showStep(Step::DETECT, TextId::DETECT_TV_BOX_TITLE,
             createProgressContent(m_contentSize, getLangText(TextId::DETECTING_DEVICES)));
    scheduleOnce([this](float) { showBoxes(); }, DETECTION_SECONDS, DETECTION_KEY);
}

void BindingTVBox::showBoxes() {
    ui::Layout* content = createLayoutWithSize({m_contentSize.width, 0});
    for (const LanDevice& device : AccountData::getInstance()->getLanDeviceList()) {
        const char* name = getBoxName(device.kind);
        if (!name || device.associated || !device.fresh)
            continue;
        auto* row = ListItemLayout::createArrowItem({m_contentSize.width, ROW_HEIGHT}, device.address, name);
        row->setTouchEnabled(true);
        row->setClickCallback([this, address = device.address](Ref*) {
            m_address = address;
            showNaming();
        });
        content->addChild(row);
    }
    if (content->getChildrenCount() == 0) {
        content->addChild(createLayoutWithSize({m_contentSize.width, 0.3f * m_contentSize.height}));
        UITemplateLayout* nothing = UITemplateLayout::create();
        nothing->loadTitle({m_contentSize.width, ROW_HEIGHT}, getLangText(TextId::NO_DEVICE));
        content->addChild(nothing);
    }
    layoutChildrenVertically(content);
    showStep(Step::CHOOSE, TextId::DETECT_TV_BOX_TITLE, content);
}

void BindingTVBox::showNaming() {
    ui::Layout* content = createLayoutWithSize({m_contentSize.width, 0});
    auto* row = ItemPopEditBox::create(getLangText(TextId::DEVICE_NAME), m_deviceName);
    row->addEventListener([this](const std::string& name) { m_deviceName = name; });
    content->addChild(row);

    // Puts the button at its usual place near the end of the page.
    content->addChild(
        createLayoutWithSize({m_contentSize.width, m_contentSize.height - row->getContentSize().height - 330}));
    ui::Button* next = createPageButton(getLangText(TextId::NEXT), [this](Ref*) { sendBinding(); });
    next->setAnchorPoint({1, 0});
    next->setPosition(Vec2(m_contentSize.width - PAGE_MARGIN, 0));
    content->addChild(next);
    layoutChildrenVertically(content);
    showStep(Step::NAME, TextId::NAME_DEVICE_TITLE, content);
}

void BindingTVBox::showStep(Step step, TextId titleText, ui::Layout* content) {
    m_step = step;
    m_topBar->setTitle(getLangText(titleText));
    m_list->removeAllItems();
    m_list->appendItem(content);
}

// Binding

void BindingTVBox::sendBinding() {
    if (m_deviceName.empty())
        return showText(TextId::ENTER_DEVICE_NAME);
    AccountData* account = AccountData::getInstance();
    const std::string settings =
        EncodeRSA(account->getLanDevice(m_address).publicKey, createSettings(), RSA_BLOCK_SIZE);
    if (settings.empty())
        return;
    if (account->sendLanSettings(m_address, settings))
        showBusy(LoadingLayer::REPLY_SECONDS, LoadingLayer::OnTimeout::LEAVE);
    else
        showText(TextId::PLEASE_TRY_AGAIN);
}

std::string BindingTVBox::createSettings() const {
    MYJson::Value settings = createDeviceSignIn();
    settings["serverIP"] = GatewayHost;
    settings["devicename"] = m_deviceName;
    return jsonToString(settings);
}
