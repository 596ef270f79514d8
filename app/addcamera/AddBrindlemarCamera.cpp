#include "app/addcamera/AddBrindlemarCamera.h"

#include "app/addcamera/NewCameraLevel.h"
#include "app/addcamera/OwnCameraForm.h"
#include "app/addcamera/QRCodeNode.h"
#include "app/foundation/Crypto.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/NativeProxy.h"
#include "app/net/AccountData.h"
#include "app/net/account/DeviceSignIn.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/ItemPopEditBox.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/ListItemLayout.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/ProgressContent.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/renderer/Sprite.h"
#include "engine/ui/ListView.h"

#include <algorithm>
#include <vector>

using namespace engine;

namespace {

constexpr int RSA_BLOCK_SIZE = 128;

// Timers
constexpr char REPEAT_ACCOUNT[] = "layout2ADD_DEVICE";
constexpr char REPEAT_WIFI[] = "layout7SET_WIFI";
constexpr char GIVE_UP_WIFI[] = "showLayout7";
constexpr char GIVE_UP_CAMERA[] = "showLayout9";

bool isTvBox(const LanDevice& device) {
    return device.kind == LanDevice::APPLE_TV || device.kind == LanDevice::GOOGLE_TV;
}

/// Those that can be added.
std::vector<LanDevice> getNewCameras() {
    std::vector<LanDevice> devices = AccountData::getInstance()->getLanDeviceList();
    std::erase_if(devices, [](const LanDevice& each) { return !each.fresh || each.associated || isTvBox(each); });
    return devices;
}

void clearListChanges() {
    AccountData::getInstance()->setLanDeviceAdded(false);
    AccountData::getInstance()->setLanListChanged(false);
}

void addChoice(ui::Layout& content, TextId text, const std::function<void()>& onTap) {
    auto* row = UIEditCellButton::createValueCell({content.getContentSize().width, 100}, getLangText(text));
    row->setSelectCallback([onTap](Ref*) { onTap(); });
    content.addChild(row);
}

UITemplateLayout* createHint(float width, TextId text) {
    auto* hint = UITemplateLayout::create();
    hint->loadLeftText({width, 22}, getLangText(text));
    return hint;
}

} // namespace

// Life

AddBrindlemarCamera* AddBrindlemarCamera::create(Size size) {
    auto page = makeRef<AddBrindlemarCamera>();
    if (!page->init(size, getLangText(TextId::ADD_CAMERA_TITLE)))
        return nullptr;
    page->showKinds();
    return page.autorelease();
}

AddBrindlemarCamera::~AddBrindlemarCamera() = default;

void AddBrindlemarCamera::onEnter() {
    WizardPage::onEnter();
    AccountData::getInstance()->setAddingCamera(true);
    schedule(static_cast<ScheduleSelector>(&AddBrindlemarCamera::update));
}

void AddBrindlemarCamera::onExit() {
    WizardPage::onExit();
    leaveStep();
    unschedule(static_cast<ScheduleSelector>(&AddBrindlemarCamera::update));
    AccountData::getInstance()->setAddingCamera(false);
}

void AddBrindlemarCamera::leaveStep() {
    for (const char* timer : {REPEAT_ACCOUNT, REPEAT_WIFI, GIVE_UP_WIFI, GIVE_UP_CAMERA})
        unschedule(timer);
}

void AddBrindlemarCamera::onNext() {
    switch (m_step) {
    case Step::SETTINGS:
        return sendAccount();
    case Step::CODE_WIFI:
        return takeWifi(Step::CODE);
    case Step::CODE:
        return awaitAfterCode();
    case Step::ACCESS_POINT_WIFI:
        return takeWifi(Step::JOIN_ACCESS_POINT);
    case Step::JOIN_ACCESS_POINT:
        return sendWifi();
    case Step::LEAVE_ACCESS_POINT:
        return awaitAfterNetwork();
    case Step::AWAIT_AFTER_CODE:
        return showCameras();
    default:
        return;
    }
}

void AddBrindlemarCamera::onBack() {
    leaveStep();
    switch (m_step) {
    case Step::CAMERAS:
    case Step::SETTINGS:
    case Step::CODE_WIFI:
    case Step::WAY:
        return showKinds();
    case Step::CODE:
        AccountData::getInstance()->setLanBindState(LanSetup::BIND_IDLE);
        return showWifiForm(Step::CODE_WIFI);
    case Step::AWAIT_AFTER_CODE:
        return showWifiForm(Step::CODE_WIFI);
    case Step::ACCESS_POINT_WIFI:
    case Step::LEAVE_ACCESS_POINT:
        return showWays();
    case Step::JOIN_ACCESS_POINT:
        return showWifiForm(Step::ACCESS_POINT_WIFI);
    case Step::AWAIT_AFTER_NETWORK:
        return showHint(Step::LEAVE_ACCESS_POINT, TextId::LEAVE_ACCESS_POINT_HINT);
    default:
        return goHome();
    }
}

// Which camera

void AddBrindlemarCamera::showKinds() {
    m_step = Step::KIND;
    ui::Layout* content = createContent();
    addChoice(*content, TextId::ADD_LUMVEX_CAMERA, [this] { showWays(); });
    addChoice(*content, TextId::ADD_THIRD_PARTY_CAMERA, [] { openAddIpCamera(); });
    showContent(TextId::ADD_CAMERA_TITLE, content);
}

void AddBrindlemarCamera::showCameras() {
    leaveStep();
    m_step = Step::CAMERAS;
    AccountData::getInstance()->setLanBindState(LanSetup::BIND_IDLE);
    clearListChanges();
    ui::Layout* content = createContent();
    for (const LanDevice& camera : getNewCameras()) {
        auto* row = ListItemLayout::createTextItem({m_contentSize.width, 90}, camera.serialNumber, camera.address);
        row->setTouchEnabled(true);
        row->setClickCallback([this, address = camera.address](Ref*) { showSettings(address); });
        content->addChild(row);
    }
    if (content->getChildrenCount() == 0) // the page goes on listening
        content = createProgressContent(m_contentSize, getLangText(TextId::DETECTING_DEVICES));
    showContent(TextId::ADD_CAMERA_TITLE, content);
}

void AddBrindlemarCamera::showSettings(const std::string& address) {
    m_step = Step::SETTINGS;
    m_settings = OwnCameraForm::create(m_contentSize.width, AccountData::getInstance()->getLanDevice(address));
    showContent(TextId::SETUP_CAMERA_TITLE, m_settings, TextId::NEXT);
}

// The way into the network

void AddBrindlemarCamera::showWays() {
    m_step = Step::WAY;
    ui::Layout* content = createContent();
    addChoice(*content, TextId::SET_WIFI_BY_QR_CODE, [this] { showWifiForm(Step::CODE_WIFI); });
    addChoice(*content, TextId::SET_WIFI_BY_ACCESS_POINT, [this] { showWifiForm(Step::ACCESS_POINT_WIFI); });
    addChoice(*content, TextId::CAMERA_ALREADY_CONNECTED,
              [this] { await(Step::DETECT, 60, [this] { showCameras(); }); });
    showContent(TextId::ADD_CAMERA_TITLE, content);
}

void AddBrindlemarCamera::showWifiForm(Step step) {
    m_step = step;
    const bool isForCode = step == Step::CODE_WIFI;
    WifiForm& form = isForCode ? m_codeWifi : m_accessPointWifi;
    if (!form.content) {
        form.content = createContent();
        const float width = m_contentSize.width;
        form.content->addChild(createLayoutWithSize({width, 10}));
        form.content->addChild(createHint(width, isForCode ? TextId::WIFI_FORM_HINT : TextId::WIFI_FORM_RESET_HINT));
        form.content->addChild(createLayoutWithSize({width, 20}));
        form.rows = addWifiRows(*form.content, TextId::PASSWORD);
    }
    showContent(TextId::SET_CAMERA_WIFI_TITLE, form.content, TextId::NEXT);
}

void AddBrindlemarCamera::takeWifi(Step next) {
    const WifiRows& rows = (next == Step::CODE ? m_codeWifi : m_accessPointWifi).rows;
    if (!checkWifi(rows))
        return;
    m_wifiName = rows.name->getValue();
    m_wifiPassword = rows.password->getValue();
    if (next == Step::CODE)
        showCode();
    else
        showHint(next, TextId::JOIN_ACCESS_POINT_HINT);
}

void AddBrindlemarCamera::showCode() {
    m_step = Step::CODE;
    clearListChanges();
    AccountData::getInstance()->setLanBindState(LanSetup::SEARCHING);

    const Size& list = getList()->getContentSize();
    const float side = std::min(list.height - 190, list.width - 10);
    ui::Layout* code = createLayoutWithSize({list.width, side});
    if (Sprite* picture = createQRCodeNode(m_wifiName + "-" + m_wifiPassword, 30, 0, true)) {
        picture->setScale(side / picture->getContentSize().width);
        picture->setPosition(Vec2(list.width / 2, side / 2));
        code->addChild(picture);
    }
    ui::Layout* content = createContent();
    content->addChild(code);
    content->addChild(createLayoutWithSize({list.width, 10}));
    content->addChild(createHint(list.width, TextId::SHOW_QR_CODE_HINT));
    showContent(TextId::SET_CAMERA_WIFI_TITLE, content, TextId::NEXT);
}

void AddBrindlemarCamera::showHint(Step step, TextId hint) {
    m_step = step;
    ui::Layout* content = createContent();
    content->addChild(createLayoutWithSize({m_contentSize.width, 0.3f * getList()->getContentSize().height}));
    content->addChild(createHint(m_contentSize.width, hint));
    showContent(TextId::SET_CAMERA_WIFI_TITLE, content, TextId::NEXT);
}

void AddBrindlemarCamera::sendWifi() {
    leaveStep();
    AccountData::getInstance()->setLanBindState(LanSetup::SEARCHING);
    const auto send = [this](float) { LanSetup::sendWifi(m_wifiName, m_wifiPassword); };
    send(0);
    schedule(send, 1.5f, REPEAT_WIFI);
    showBusy(LoadingLayer::REPLY_SECONDS, LoadingLayer::OnTimeout::STAY);
    const auto giveUp = [this](float) {
        unschedule(REPEAT_WIFI);
        endBusy();
        showText(TextId::ACCESS_POINT_WIFI_FAILED);
    };
    scheduleOnce(giveUp, 20, GIVE_UP_WIFI);
}

// Waiting for the camera

void AddBrindlemarCamera::await(Step step, int seconds, const std::function<void()>& onTimeout) {
    leaveStep();
    m_step = step;
    const bool isDetection = step == Step::DETECT;
    showContent(isDetection ? TextId::DETECT_DEVICE_TITLE : TextId::SET_CAMERA_WIFI_TITLE,
                createProgressContent(m_contentSize, isDetection ? getLangText(TextId::DETECTING_DEVICES) : ""));
    scheduleOnce([onTimeout](float) { onTimeout(); }, static_cast<float>(seconds), GIVE_UP_CAMERA);
}

void AddBrindlemarCamera::awaitAfterCode() {
    const auto ask = [this] {
        const auto waitOn = [this] {
            showContent(TextId::SET_CAMERA_WIFI_TITLE, createProgressContent(m_contentSize, ""), TextId::SKIP);
        };
        PopListView::showConfirm(
            this, getLangText(TextId::WIFI_SETTING_FAILED), [this] { showWifiForm(Step::CODE_WIFI); }, waitOn);
    };
    await(Step::AWAIT_AFTER_CODE, 120, ask);
}

void AddBrindlemarCamera::awaitAfterNetwork() {
    const auto ask = [this] {
        PopListView::showConfirm(
            this, getLangText(TextId::CAMERA_DETECTION_FAILED), [this] { awaitAfterNetwork(); },
            [this] { showWays(); });
    };
    await(Step::AWAIT_AFTER_NETWORK, 120, ask);
}

void AddBrindlemarCamera::update(float /*seconds*/) {
    AccountData* account = AccountData::getInstance();
    if (account->getCameraSetupState() == LanSetup::CAMERA_ACCEPTED)
        return onAccepted();
    followBinding();

    const bool awaitsCamera =
        m_step == Step::DETECT || m_step == Step::AWAIT_AFTER_CODE || m_step == Step::AWAIT_AFTER_NETWORK;
    if (awaitsCamera && account->hasPendingLanDevice()) {
        PopListView::close();
        showCameras();
    } else if (m_step == Step::CAMERAS && account->getLanListChanged()) {
        showCameras();
    } else if (m_step == Step::CODE && account->getLanDeviceAdded()) {
        account->setLanDeviceAdded(false);
        if (!getNewCameras().empty()) // a TV box leaves the code to the camera
            showCameras();
    }
}

void AddBrindlemarCamera::followBinding() {
    AccountData* account = AccountData::getInstance();
    const int state = account->getLanBindState();
    if (state != LanSetup::BOUND && state != LanSetup::BIND_CONFIRMED)
        return;
    leaveStep();
    endBusy();
    PopListView::close();
    if (state == LanSetup::BIND_CONFIRMED) {
        account->setLanBindState(LanSetup::SEARCHING_AGAIN);
        showHint(Step::LEAVE_ACCESS_POINT, TextId::LEAVE_ACCESS_POINT_HINT);
        return;
    }
    account->setLanBindState(LanSetup::BIND_IDLE);
    switch (m_step) {
    case Step::CODE:
    case Step::AWAIT_AFTER_CODE:
    case Step::JOIN_ACCESS_POINT:  // the camera's word that it has the network got lost
    case Step::LEAVE_ACCESS_POINT: // it was faster than the user
    case Step::AWAIT_AFTER_NETWORK:
        return showBoundCamera();
    default:
        return;
    }
}

void AddBrindlemarCamera::showBoundCamera() {
    const AccountData* account = AccountData::getInstance();
    const bool hasAccount = account->getLanDevice(account->getBoundDeviceAddress()).associated;
    showCameras();
    if (hasAccount || getNewCameras().empty()) // it has only changed its network
        PopListView::showMessage(this, getLangText(TextId::OPERATION_SUCCEEDED), goHome);
}

// Handing over the account

void AddBrindlemarCamera::sendAccount() {
    if (m_settings->getCameraName().empty())
        return showText(TextId::ENTER_NEW_CAMERA_NAME);
    AccountData* account = AccountData::getInstance();
    const LanDevice camera = account->getLanDevice(m_settings->getAddress());
    MYJson::Value settings = createDeviceSignIn();
    settings["serverDomain"] = GatewayHost;
    settings["serverIP"] = GatewayAddress;
    m_settings->writeTo(settings);
    const std::string encrypted = EncodeRSA(camera.publicKey, jsonToString(settings), RSA_BLOCK_SIZE);
    if (encrypted.empty())
        return;
    m_serialNumber = camera.serialNumber;
    account->sendLanSettings(camera.address, encrypted);
    account->repeatLanSettings(encrypted);
    unschedule(REPEAT_ACCOUNT);
    scheduleOnce([account, encrypted](float) { account->repeatLanSettings(encrypted); }, 3, REPEAT_ACCOUNT);
    showBusy(60, LoadingLayer::OnTimeout::LEAVE);
}

void AddBrindlemarCamera::onAccepted() {
    endBusy();
    AccountData::getInstance()->setCameraSetupState(LanSetup::CAMERA_IDLE);
    if (m_settings && !m_serialNumber.empty())
        setVideoLevelOnceListed(m_serialNumber, m_settings->getVideoLevel());
    goHome();
}
