#include "app/home/CameraSettingView.h"
#include "app/net/FrameCommands.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/StringHelpers.h"
#include "app/home/CameraEdit.h"
#include "app/home/CameraSettingRows.h"
#include "app/home/Firmware.h"
#include "app/home/WifiForm.h"
#include "app/net/ConnectionValues.h"
#include "app/net/DeviceMode.h"
#include "app/net/FrameFormat.h"
#include "app/net/ServerChangeMgr.h"
#include "app/net/account/FirmwareVersion.h"
#include "app/net/account/ServerRequests.h"
#include "app/net/account/SignIn.h"
#include "app/ui/FirmwareOffer.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/OwnCameraPage.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/TopBar.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/platform/Application.h"
#include "engine/ui/Button.h"
#include "engine/ui/ListView.h"

using namespace engine;

namespace {

constexpr int CONNECTED_CAMERA = 2;
constexpr int OFFLINE_CODE = 37;

constexpr float REQUEST_DELAY = 0.01f; // lets the page show itself first

bool isViewer() {
    return AccountData::getInstance()->getMode() == VIEWER_MODE;
}

MYJson::Value cameraCommand(CameraControl command) {
    MYJson::Value body;
    body["command"] = command;
    return body;
}

void clearStreamBuffer() {
    if (OwnCameraPage* page = OwnCameraPage::getInstance())
        page->clearStreamBuffer();
}

void updatePhoneCamera(const std::string& editBody, bool restarts) {
    AccountData* account = AccountData::getInstance();
    const CameraParameters running = account->getOwnCamera().parameters; // may lag behind what the page began with
    account->getCameraData()->updateFromJson(editBody);
    OwnCameraPage* page = OwnCameraPage::getInstance();
    if (!page)
        return;
    if (!restarts && !restartsStream(running, account->getOwnCamera().parameters)) {
        page->applyCameraSettings();
    } else if (account->getOwnCamera().isOn()) {
        page->restartCamera();
    } else {
        page->stopCamera();
        page->setLiveSwitch(false);
    }
}

} // namespace

// ---- Life

CameraSettingView* CameraSettingView::create(Size size, const AccountData::CameraRecord& camera,
                                             SettingsOpener opener) {
    auto page = makeRef<CameraSettingView>();
    page->m_opener = opener;
    return page->init(size, camera) ? page.autorelease() : nullptr;
}

CameraSettingView* CameraSettingView::createForPhone(Size size, const AccountData::CameraRecord& camera) {
    auto page = makeRef<CameraSettingView>();
    page->m_isPhoneCamera = true;
    return page->init(size, camera) ? page.autorelease() : nullptr;
}

CameraSettingView::CameraSettingView() = default;

CameraSettingView::~CameraSettingView() = default;

bool CameraSettingView::init(Size size, const AccountData::CameraRecord& camera) {
    if (!FormPage::init(size, getLangText(TextId::CAMERA_SETTINGS_TITLE)))
        return false;
    m_camera = camera;
    if (!isViewer()) // there the page is a scene of its own
        addBackground();
    addDoneButton();
    return true;
}

void CameraSettingView::setBackLayer(Ref* layer) {
    if (auto* node = dynamic_cast<Node*>(layer))
        m_backLayer = node;
}

void CameraSettingView::onEnter() {
    FormPage::onEnter();
    scheduleOnce([this](float) { requestCameraInfo(); }, REQUEST_DELAY, "show");
}

void CameraSettingView::requestCameraInfo() {
    m_pendingReplies = 2;
    MYJson::Value body;
    body["cameraId"] = static_cast<unsigned>(m_camera.id);
    if (m_isPhoneCamera)
        request(FrameCommand::CAMERA_LIST, MYJson::objectValue);
    request(FrameCommand::SUBSCRIPTION_LIST, body);
    request(FrameCommand::CAMERA_GET, body);
}

// ---- Replies

bool CameraSettingView::expectsReply(FrameCommand command) const {
    switch (command) {
    case FrameCommand::CAMERA_CONTROL_DONE:
    case FrameCommand::DRIVE_ACCESS_DONE:
        return true;
    case FrameCommand::CAMERA_GET: // a refusal doesn't say which camera it is about
        return !m_hasCameraInfo || FormPage::expectsReply(command);
    case FrameCommand::CAMERA_CONTROL: // likewise
        return m_view == View::FIRMWARE || FormPage::expectsReply(command);
    default:
        return FormPage::expectsReply(command);
    }
}

bool CameraSettingView::isMeantForAnother(const EventCustonServerFrame& frame, const MYJson::Value& reply) const {
    const MYJson::Value& info = jsonMember(reply, "info");
    const bool isOfAnotherCamera =
        frame.getCommand() == FrameCommand::CAMERA_GET && info.isObject() && jsonInt(info, "id") != m_camera.id;
    return isOfAnotherCamera || frame.isFromDeviceOtherThan(m_camera.addrId);
}

void CameraSettingView::onReply(FrameCommand command, const MYJson::Value& reply) {
    switch (command) {
    case FrameCommand::CONNECTION_STATE:
        onOnline(reply);
        break;
    case FrameCommand::FIRMWARE_VERSIONS:
        offerFirmware(reply);
        break;
    case FrameCommand::CAMERA_DELETE:
    case FrameCommand::HUB_DELETE:
        onDeleted(reply);
        break;
    case FrameCommand::CAMERA_EDIT:
        onSaved(reply);
        break;
    case FrameCommand::CAMERA_GET:
    case FrameCommand::SUBSCRIPTION_LIST:
        onCameraInfo(command, reply);
        break;
    case FrameCommand::CAMERA_LIST:
        if (jsonInt(reply, "status") != 1)
            showRefusal(reply);
        break;
    case FrameCommand::CAMERA_CONTROL:
        onCameraCommand(reply);
        break;
    case FrameCommand::CAMERA_CONTROL_DONE:
        stopWaiting();
        if (jsonInt(reply, "status") == 1)
            leave();
        else
            showText(TextId::DEVICE_OFFLINE);
        break;
    case FrameCommand::DRIVE_ACCESS:
        openDrivePage(reply);
        break;
    case FrameCommand::DRIVE_ACCESS_DONE:
        stopWaiting();
        break;
    default:
        break;
    }
}

/// The account has taken in the list of storages already.
void CameraSettingView::onCameraInfo(FrameCommand command, const MYJson::Value& reply) {
    --m_pendingReplies;
    const bool isAccepted = jsonInt(reply, "status") == 1;
    if (!isAccepted)
        showRefusal(reply);
    const MYJson::Value& info = jsonMember(reply, "info");
    if (isAccepted && command == FrameCommand::CAMERA_GET && info.isObject()) {
        const int type = m_camera.type;
        m_camera = readCameraRecord(info);
        m_camera.type = type;
        m_hasCameraInfo = true;
    } else if (command == FrameCommand::CAMERA_GET && m_isPhoneCamera) {
        m_hasCameraInfo = true; // deleted, maybe, but the ways out of the mode must be there
    }
    if (m_pendingReplies <= 0 && m_hasCameraInfo)
        loadLayout();
}

// ---- Views

void CameraSettingView::clearList(View view) {
    m_view = view;
    m_topBar->setRightButtonVisible(view == View::LIST);
    if (m_rows) {
        m_editedCamera = getEditedCamera();
        m_storage = m_rows->getStorage();
    }
    m_rows = nullptr;
    getList()->removeAllItems();
}

CameraRecord CameraSettingView::getEditedCamera() const {
    if (!m_rows)
        return m_editedCamera.value_or(m_camera);
    CameraRecord camera = m_camera;
    m_rows->writeTo(camera.parameters);
    if (!m_rows->getStorage().isKnown()) { // the camera may have one that it hasn't told yet, or the service
        camera.parameters.savesOnCamera = m_camera.parameters.savesOnCamera;
        camera.parameters.savesEncrypted = m_camera.parameters.savesEncrypted;
        camera.parameters.recordsContinuously = m_camera.parameters.recordsContinuously;
    }
    camera.name = m_rows->getName();
    return camera;
}

void CameraSettingView::loadLayout() {
    const CameraRecord camera = getEditedCamera();
    clearList(View::LIST);
    m_rows = std::make_unique<CameraSettingRows>(
        *this, *getList(), camera, [this] { requestDriveToken(); }, m_storage);
    const bool takesCommands = m_camera.getKind().takesCommands;
    if (takesCommands)
        addCommandRows();
    if (m_isPhoneCamera && !takesCommands)
        addPhoneCameraRows();
    else
        addDeleteButton();
    addRow(createLayoutWithSize({m_contentSize.width, 20}));
    getList()->refreshItems();
}

void CameraSettingView::addActionRow(TextId title, void (CameraSettingView::*action)()) {
    auto* row = addRow(UIEditCellButton::createValueCell({m_contentSize.width, ROW_HEIGHT}, getLangText(title)));
    row->setSelectCallback([this, action](Ref*) { (this->*action)(); });
}

void CameraSettingView::addCommandRows() {
    addActionRow(TextId::UPDATE_WIFI, &CameraSettingView::showLayout3);
    addActionRow(TextId::UPDATE_FIRMWARE, &CameraSettingView::checkFirmware);
    m_rows->addVideoStandard();
    addActionRow(TextId::REBOOT, &CameraSettingView::confirmReboot);
}

void CameraSettingView::addPhoneCameraRows() {
    addActionRow(TextId::SWITCH_APP_TYPE, &CameraSettingView::confirmLeaveCameraMode);
    addLogoutRow(logout);
}

void CameraSettingView::showWaysOut() {
    m_hasCameraInfo = true; // a late answer mustn't move the rows under the user's finger
    clearList(View::WAYS_OUT);
    addPhoneCameraRows();
    getList()->refreshItems();
}

void CameraSettingView::addDeleteButton() {
    auto* button = addRow(ui::Button::create());
    button->setNineSliceEnabled(true);
    button->setContentSize({m_contentSize.width, 80});
    button->setTitleFontName(AppFontFile);
    button->setTitleFontSize(LargeFontSize);
    button->setTitleText(getLangText(TextId::DELETE_CAMERA));
    button->setClickCallback([this](Ref*) { confirmDelete(); });
}

void CameraSettingView::showLayout3() {
    clearList(View::WIFI);
    addRow(createWifiForm(m_contentSize.width, [this](const std::string& name, const std::string& password) {
        MYJson::Value body = cameraCommand(JOIN_NETWORK);
        body["wifissid"] = name;
        body["wifipassword"] = password;
        queueForCamera(m_camera.addrId, FrameCommand::CAMERA_CONTROL, jsonToString(body));
        showBusyUntil(FrameCommand::CAMERA_CONTROL);
    }));
    getList()->refreshItems();
}

void CameraSettingView::showFirmwareUpdating() {
    clearList(View::FIRMWARE);
    m_topBar->setTitle(getLangText(TextId::UPDATE_FIRMWARE_TITLE));
    addRow(createFirmwareProgress(m_contentSize));
    getList()->refreshItems();
}

// ---- Saving

void CameraSettingView::save() {
    if (!m_rows) // the camera was never told
        return requestCameraInfo();
    if (m_rows->getName().empty()) {
        showText(TextId::ENTER_CAMERA_NAME);
        return;
    }
    if (!isViewer()) {
        sendEdit();
        return;
    }
    if (static_cast<unsigned>(m_camera.addrId) == getClientAddrId()) {
        showText(TextId::CAMERA_OFFLINE);
    } else if (m_checksOnline) {
        MYJson::Value body;
        body["addrId"] = static_cast<unsigned>(m_camera.addrId);
        request(FrameCommand::CONNECTION_STATE, body);
    } else {
        sendEdit();
    }
}

void CameraSettingView::onOnline(const MYJson::Value& reply) {
    if (jsonInt(reply, "status") != 1 || jsonInt(reply, "mode") != CONNECTED_CAMERA) {
        showText(TextId::DEVICE_OFFLINE);
        return;
    }
    m_checksOnline = false;
    save();
}

void CameraSettingView::sendEdit() {
    const CameraParameters& before = m_camera.parameters;
    const CameraParameters after = getEditedCamera().parameters;
    m_changesVideoStandard = before.videoStandard.get() != after.videoStandard.get();
    m_restartsStream = restartsStream(before, after);
    m_rows->keepTriedStorage();
    m_storage = m_rows->getStorage();

    const MYJson::Value body = createEditRequest(m_camera, m_rows->getName(), after);
    if (isViewer()) {
        queueForCamera(m_camera.addrId, FrameCommand::CAMERA_EDIT, jsonToString(body));
    } else {
        m_editBody = jsonToString(body);
        queueForServer(FrameCommand::CAMERA_EDIT, jsonToString(body));
        ServerChangeMgr::getInstance()->sendFrame(FrameCommand::CAMERA_CHANGED, FRAME_REQUEST, jsonToString(body),
                                                  FRAME_AES, VIEWERS_ADDR_ID);
    }
    showBusyUntil(FrameCommand::CAMERA_EDIT);
}

void CameraSettingView::onSaved(const MYJson::Value& reply) {
    if (jsonInt(reply, "status") != 1) {
        if (jsonInt(reply, "code") == OFFLINE_CODE)
            showText(TextId::CAMERA_OFFLINE);
        else
            showRefusal(reply);
        return;
    }
    settleStorage(m_storage);
    if (!isViewer()) {
        if (m_isPhoneCamera)
            updatePhoneCamera(m_editBody, m_restartsStream);
        leave();
    } else if (m_changesVideoStandard) {
        PopListView::showMessage(this, getLangText(TextId::REBOOT_TO_APPLY), [addrId = m_camera.addrId] {
            queueForCamera(addrId, FrameCommand::CAMERA_CONTROL, jsonToString(cameraCommand(REBOOT_CAMERA)));
            goHome();
        });
    } else {
        goHome();
    }
}

LateReplyAction CameraSettingView::getLateAction(FrameCommand command) const {
    if (command != FrameCommand::CAMERA_EDIT)
        return {};
    return [storage = m_storage, isPhoneCamera = m_isPhoneCamera, body = m_editBody,
            restarts = m_restartsStream](const MYJson::Value&) {
        settleStorage(storage);
        if (isPhoneCamera)
            updatePhoneCamera(body, restarts);
    };
}

void CameraSettingView::stopWaiting() {
    // Viewers mustn't hear of an edit that the service never gets.
    if (ServerChangeMgr::getInstance()->isQueued(FrameCommand::CAMERA_EDIT))
        ServerChangeMgr::getInstance()->withdraw(FrameCommand::CAMERA_CHANGED);
    FormPage::stopWaiting();
    if (m_isPhoneCamera && m_view == View::NOTHING)
        showWaysOut();
}

// ---- What the camera or the account does at once

void CameraSettingView::checkFirmware() {
    const std::string& serial = m_camera.parameters.serialNumber;
    const std::size_t end = serial.find('-');
    if (end == std::string::npos) {
        showText(TextId::PLEASE_TRY_AGAIN);
        return;
    }
    MYJson::Value body;
    body["type"] = serial.substr(0, end);
    request(FrameCommand::FIRMWARE_VERSIONS, body);
}

void CameraSettingView::offerFirmware(const MYJson::Value& reply) {
    if (jsonInt(reply, "status") != 1) {
        showRefusal(reply);
        return;
    }
    if (jsonText(reply, "type").empty()) // the list for all models, which nobody here asked for
        return;
    const FirmwareVersion update = findFirmware(reply, m_camera.parameters.serialNumber);
    const std::string& newest = update.number;
    if (newest.empty() || update.url.empty() || update.md5.empty())
        return;
    const std::string& current = m_camera.parameters.firmware;
    if (current == newest || compareFirmwareVersions(current, newest) > 0) {
        PopListView::showMessage(describeFirmware(current, newest));
        return;
    }
    const auto install = [this, update] {
        MYJson::Value body = cameraCommand(UPDATE_FIRMWARE);
        body["url"] = update.url;
        body["downMd5"] = update.md5;
        body["version_number"] = update.number;
        queueForCamera(m_camera.addrId, FrameCommand::CAMERA_CONTROL, jsonToString(body));
        awaitReply(FrameCommand::CAMERA_CONTROL);
        showFirmwareUpdating();
    };
    PopListView::showOffer(this, describeFirmware(current, newest), getLangText(TextId::UPDATE_NOW), install);
}

void CameraSettingView::onCameraCommand(const MYJson::Value& reply) {
    const int command = jsonInt(reply, "command");
    const bool isDone = jsonInt(reply, "status") == 1;
    if (command != UPDATE_FIRMWARE) {
        if (!isDone)
            showText(TextId::DEVICE_OFFLINE);
        else if (command == JOIN_NETWORK || command == REBOOT_CAMERA)
            leave();
        return;
    }
    showText(isDone ? TextId::FIRMWARE_UPDATED : TextId::FIRMWARE_UPDATE_FAILED);
    if (m_view == View::FIRMWARE)
        leave();
}

void CameraSettingView::confirmReboot() {
    const auto reboot = [this] {
        queueForCamera(m_camera.addrId, FrameCommand::CAMERA_CONTROL, jsonToString(cameraCommand(REBOOT_CAMERA)));
        showBusyUntil(FrameCommand::CAMERA_CONTROL);
    };
    PopListView::showConfirm(this, getLangText(TextId::CONFIRM_REBOOT), reboot);
}

void CameraSettingView::confirmDelete() {
    const auto remove = [this, id = m_camera.id, hubId = m_camera.hubId] {
        const bool hasHub = AccountData::getInstance()->getHubById(hubId).id != -1;
        MYJson::Value body;
        body[hasHub ? "hubId" : "cameraId"] = hasHub ? hubId : id;
        request(hasHub ? FrameCommand::HUB_DELETE : FrameCommand::CAMERA_DELETE, body);
    };
    PopListView::showWarning(this, getLangText(TextId::CONFIRM_CAMERA_DELETION), remove);
}

void CameraSettingView::onDeleted(const MYJson::Value& reply) {
    if (jsonInt(reply, "status") != 1) {
        showRefusal(reply);
        return;
    }
    AccountData::getInstance()->removeCameraPicture(static_cast<unsigned>(m_camera.id),
                                                    static_cast<unsigned>(m_camera.addrId));
    if (isViewer())
        for (const FrameCommand command :
             {FrameCommand::ZWAVE_DEVICE_LIST, FrameCommand::CAMERA_LIST, FrameCommand::HUB_LIST})
            queueForServer(command);
    leave();
}

void CameraSettingView::requestDriveToken() {
    request(FrameCommand::DRIVE_ACCESS, MYJson::objectValue);
}

/// The user lets the service use the Drive there.
void CameraSettingView::openDrivePage(const MYJson::Value& reply) {
    if (jsonInt(reply, "status") == 1)
        return;
    const std::string account = std::to_string(AccountData::getInstance()->getAccountId());
    Application::getInstance()->openURL(WebBaseUrl + "/token/google?state=" + account);
}

// ---- Ways out

void CameraSettingView::onBack() {
    if (m_view == View::WIFI) {
        loadLayout();
        return;
    }
    if (!isViewer() || m_view == View::FIRMWARE)
        leave();
    else
        leaveCameraSettings(m_camera, m_opener, m_backLayer);
}

void CameraSettingView::leave() {
    if (isViewer())
        goHome();
    else if (m_backLayer)
        Director::getInstance()->replaceScene(createSceneWith(m_backLayer));
    else
        openMainScreen(CAMERA_MODE);
}

void CameraSettingView::confirmLeaveCameraMode() {
    const auto onOk = [] { leaveCameraMode(); };
    PopListView::showConfirm(this, getLangText(TextId::CONFIRM_CAMERA_MODE_EXIT), onOk);
}

void CameraSettingView::leaveCameraMode() {
    clearStreamBuffer();
    goToModeChange();
    leaveMode();
}

void CameraSettingView::logout() {
    clearStreamBuffer();
    signOff();
    goToModeChoice();
}
