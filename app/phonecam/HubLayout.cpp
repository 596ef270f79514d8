#include "app/phonecam/HubLayout.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/media/capture/detection/DetectReport.h"
#include "app/net/AccountData.h"
#include "app/net/ConnectionValues.h"
#include "app/net/DeviceMode.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/SecurityData.h"
#include "app/net/account/SignIn.h"
#include "app/phonecam/HubContral.h"
#include "app/phonecam/HubListItem.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/BottomButton.h"
#include "app/ui/widgets/CustomText.h"
#include "app/ui/widgets/ItemPopEditBox.h"
#include "app/ui/widgets/ItemSwitchButtonStd.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/SelectItem.h"
#include "app/ui/widgets/TopBar.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/ListView.h"

using namespace engine;

namespace {

HubData& getHub() {
    return *AccountData::getInstance()->getHubData();
}

bool isOwnCamera(int cameraId) {
    return cameraId == AccountData::getInstance()->getOwnCamera().id;
}

TextId findActivity(const HubContral& contral, int cameraId) {
    const AccountData& account = *AccountData::getInstance();
    if (contral.isMotionDetected(cameraId))
        return isOwnCamera(cameraId) && !DetectReport::getInstance()->getMotion() ? TextId::SOUND : TextId::MOTION;
    if (contral.isCameraRecording(cameraId))
        return TextId::RECORDING_SHORT;
    // A phone that was a camera before it became a hub
    if (account.getMode() == HUB_MODE && account.getCameraById(cameraId).getKind().isThisProgram)
        return TextId::OFFLINE;
    return TextId::IDLE;
}

} // namespace

// ---- Life

HubLayout* HubLayout::create(Size size) {
    auto page = makeRef<HubLayout>();
    return page->init(size) ? page.autorelease() : nullptr;
}

HubLayout::HubLayout() : m_contral(HubContral::share()) {}

HubLayout::~HubLayout() = default;

bool HubLayout::init(Size size) {
    if (!FormPage::init(size, {}))
        return false;
    addBackground();
    auto* settings = ui::Button::create("video-setting-icon.png");
    settings->setClickCallback([this](Ref*) { showSettings(); });
    m_topBar->setRightButton(settings);
    showCameras();
    return true;
}

void HubLayout::setBackLayer(Ref* layer) {
    if (auto* node = dynamic_cast<Node*>(layer))
        m_backLayer = node;
    m_topBar->setLeftButtonVisible(m_backLayer || isShowingSettings());
}

void HubLayout::onEnter() {
    FormPage::onEnter();
    scheduleUpdate();
    request(FrameCommand::CAMERA_LIST, MYJson::objectValue);
}

void HubLayout::onExit() {
    unscheduleUpdate();
    FormPage::onExit();
}

void HubLayout::update(float /*seconds*/) {
    if (isShowingSettings())
        return;
    AccountData* account = AccountData::getInstance();
    if (account->getDeviceListChanged()) {
        account->setDeviceListChanged(false);
        showName();
        loadCameras();
    }
    showState();
    showActivities();
    account->getSecurityData()->showPendingAlarm();
}

void HubLayout::onBack() {
    if (isShowingSettings())
        showCameras();
    else if (m_backLayer)
        Director::getInstance()->replaceScene(createSceneWith(m_backLayer));
    else
        PopListView::showConfirm(this, getLangText(TextId::CONFIRM_APP_EXIT), [] { Director::getInstance()->end(); });
}

// ---- The service

void HubLayout::onServerFrameEvent(EventCustonServerFrame* frame) {
    const FrameCommand command = frame->getCommand();
    if (frame->getType() == FRAME_REPLY) {
        FormPage::onServerFrameEvent(frame);
    } else if (command == FrameCommand::CAMERA_LIST) {
        AccountData::getInstance()->parseCameraList(frame->getBody());
        loadCameras();
    } else if (command == FrameCommand::HUB_EDIT) { // by a viewer
        takeSettings();
    }
}

void HubLayout::onReply(FrameCommand command, const MYJson::Value& reply) {
    if (jsonInt(reply, "status") != 1) {
        showRefusal(reply);
        return;
    }
    if (command == FrameCommand::CAMERA_LIST) {
        loadCameras();
    } else if (command == FrameCommand::HUB_GET) {
        getHub().updateFromInfo(jsonToString(reply));
        takeSettings();
    } else if (command == FrameCommand::HUB_EDIT) {
        getHub().updateFromHubJson(m_savedSettings);
        showCameras();
    }
}

LateReplyAction HubLayout::getLateAction(FrameCommand command) const {
    if (command != FrameCommand::HUB_EDIT)
        return {};
    return [settings = m_savedSettings](const MYJson::Value&) {
        getHub().updateFromHubJson(settings);
        AccountData::getInstance()->setDeviceListChanged(true);
    };
}

// ---- Views

void HubLayout::clearList() {
    getList()->removeAllItems();
    m_state = nullptr;
    m_cameras = nullptr;
    m_items.clear();
    m_nameRow = nullptr;
    m_sirenRow = nullptr;
}

void HubLayout::showName() {
    const float room = m_contentSize.width - 2 * (2 * PAGE_MARGIN + TOP_BAR_HEIGHT);
    m_topBar->setTitle(ellipsizeText(getHub().getName(), LargeFontSize, room));
}

void HubLayout::showCameras() {
    clearList();
    showName();
    m_topBar->setLeftButtonVisible(m_backLayer != nullptr);
    m_topBar->setRightButtonVisible(true);

    const float width = m_contentSize.width;
    addRow(createLayoutWithSize({width, 50}));
    ui::ImageView* picture = ui::ImageView::create("camera-hub-main-icon.png");
    ui::Layout* pictureRow = addRow(createLayoutWithSize({width, picture->getContentSize().height}));
    picture->setPosition(Vec2(width / 2, pictureRow->getContentSize().height / 2));
    pictureRow->addChild(picture);
    m_state = addRow(UITemplateLayout::create());
    m_state->loadTitle({width, ROW_HEIGHT}, getLangText(TextId::ONLINE));
    showState();
    m_cameras = addRow(createLayoutWithSize({width, 0}));
    loadCameras();
}

void HubLayout::loadCameras() {
    if (isShowingSettings())
        return;
    m_items.clear();
    m_cameras->removeAllChildren();
    for (const CameraRecord& camera : AccountData::getInstance()->getCameraList()) {
        const CameraKind& kind = camera.getKind();
        if ((kind.isThisProgram || kind.isReadByHub) && static_cast<unsigned>(camera.addrId) == getClientAddrId())
            addCamera(camera);
    }
    if (m_items.empty()) {
        UITemplateLayout* hint = UITemplateLayout::create();
        hint->loadLeftTextAtMargin({m_contentSize.width, SmallFontSize + 2}, getLangText(TextId::HUB_MODE_HINT));
        m_cameras->addChild(hint);
        m_cameras->addChild(createLayoutWithSize({m_contentSize.width, 40}));
    }
    layoutChildrenVertically(m_cameras);
    getList()->refreshItems();
    showActivities();
}

void HubLayout::addCamera(const CameraRecord& camera) {
    const std::string place = camera.getKind().isThisProgram ? getLangText(TextId::THIS_DEVICE) : camera.ipAddress;
    HubListItem* item = HubListItem::create({m_contentSize.width, ROW_HEIGHT}, camera.name, place);
    item->setClickCallback([this, id = camera.id](Ref*) { openHubCameraSettings(*this, id); });
    m_cameras->addChild(item);
    m_items[camera.id] = item;
}

void HubLayout::showState() {
    const bool isOnline = LinuxNetMgr::getInstance()->isLoggedIn();
    m_state->getTitle()->setString(getLangText(isOnline ? TextId::ONLINE : TextId::OFFLINE));
}

void HubLayout::showActivities() {
    if (!m_contral) // on the way out
        return;
    for (const auto& [cameraId, item] : m_items)
        item->setActivity(getLangText(findActivity(*m_contral, cameraId)));
}

// ---- Settings

void HubLayout::showSettings() {
    clearList();
    m_topBar->setLeftButtonVisible(true);
    m_topBar->setRightButtonVisible(false);
    m_nameRow = addRow(ItemPopEditBox::create(getLangText(TextId::HUB_NAME), getHub().getName()));
    m_sirenRow = addRow(ItemSwitchButtonStd::create(getLangText(TextId::SIREN), getHub().isSirenOn()));
    addLine();
    if (!m_backLayer)
        addWaysOut();
    addRow(createLayoutWithSize({m_contentSize.width, 50}));
    addRow(BottomButton::create({m_contentSize.width, 80}, getLangText(TextId::SAVE), [this](Ref*) { save(); }));
    getList()->refreshItems();

    MYJson::Value body;
    body["hubId"] = getHub().getRecord().id;
    request(FrameCommand::HUB_GET, body);
}

void HubLayout::takeSettings() {
    showName();
    if (!isShowingSettings())
        return;
    m_nameRow->setValue(getHub().getName());
    m_sirenRow->getSwitch()->setSelected(getHub().isSirenOn());
}

void HubLayout::addWaysOut() {
    auto* mode = addRow(
        UIEditCellButton::createValueCell({m_contentSize.width, ROW_HEIGHT}, getLangText(TextId::SWITCH_APP_TYPE)));
    mode->setSelectCallback([this](Ref*) { confirmModeChange(); });
    addLogoutRow([this] { logout(); });
}

void HubLayout::save() {
    if (m_nameRow->getValue().empty()) {
        showText(TextId::HUB_NAME_MISSING);
        return;
    }
    const HubRecord hub = getHub().getRecord();
    MYJson::Value parameters = stringToObject(hub.parameters);
    parameters["siren"] = m_sirenRow->getSwitch()->isSelected() ? 1 : 0;
    MYJson::Value body;
    body["hubId"] = hub.id;
    body["name"] = m_nameRow->getValue();
    body["parameters"] = jsonToString(parameters);
    m_savedSettings = jsonToString(body);
    int number = 0;
    if (!LinuxNetMgr::getInstance()->sendFrame(FrameCommand::HUB_EDIT, FRAME_REQUEST, m_savedSettings, FRAME_AES,
                                               SERVER_ADDR_ID, &number)) {
        showText(TextId::SERVER_UNREACHABLE);
        return;
    }
    awaitReply(FrameCommand::HUB_EDIT, number);
    showBusyUntil(FrameCommand::HUB_EDIT);
}

void HubLayout::confirmModeChange() {
    PopListView::showConfirm(this, getLangText(TextId::CONFIRM_HUB_MODE_EXIT), [this] { changeMode(); });
}

void HubLayout::changeMode() {
    m_contral = nullptr; // ends every stream
    goToModeChange();
    leaveMode();
}

void HubLayout::logout() {
    m_contral = nullptr; // ends every stream, as long as the account is known
    signOff();
    goToModeChoice();
}
