#include "app/home/UpdateCameraInfo.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/StringHelpers.h"
#include "app/home/CameraInfoRows.h"
#include "app/net/DeviceMode.h"
#include "app/net/FrameCommands.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/UPnPClient.h"
#include "app/ui/AlarmTriggerSetup.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/TopBar.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/ui/ListView.h"

#include <algorithm>

using namespace engine;

namespace {

bool isViewer() {
    return AccountData::getInstance()->getMode() == VIEWER_MODE;
}

bool isOnThisNetwork(const std::string& address) {
    return stripLastDotPart(LinuxNetMgr::getInstance()->getLocalAddress()) == stripLastDotPart(address);
}

/// Where this device reaches the camera's own web page.
std::string findWebAddress(const CameraParameters& parameters) {
    const std::string& address = parameters.localAddress;
    const std::string& publicAddress = parameters.publicAddress;
    return isOnThisNetwork(address) || publicAddress.empty() ? address : publicAddress;
}

} // namespace

// Life

UpdateCameraInfo* UpdateCameraInfo::create(Size size, int cameraId, SettingsOpener opener) {
    auto page = makeRef<UpdateCameraInfo>();
    return page->init(size, cameraId, opener) ? page.autorelease() : nullptr;
}

UpdateCameraInfo::~UpdateCameraInfo() = default;

bool UpdateCameraInfo::init(Size size, int cameraId, SettingsOpener opener) {
    if (!FormPage::init(size, getLangText(TextId::CAMERA_SETTINGS_TITLE)))
        return false;
    m_cameraId = cameraId;
    m_opener = opener;
    addBackground();
    addDoneButton();
    return true;
}

void UpdateCameraInfo::setBackLayer(Ref* layer) {
    if (auto* node = dynamic_cast<Node*>(layer))
        m_backLayer = node;
}

void UpdateCameraInfo::onEnter() {
    FormPage::onEnter();
    requestCameraInfo();
}

// Requests and replies

void UpdateCameraInfo::requestCameraInfo() {
    MYJson::Value body;
    body["cameraId"] = static_cast<unsigned>(m_cameraId);
    request(FrameCommand::SUBSCRIPTION_LIST, MYJson::objectValue);
    request(FrameCommand::CAMERA_GET, body);
    request(FrameCommand::HUB_LIST, MYJson::objectValue);
}

bool UpdateCameraInfo::expectsReply(FrameCommand command) const {
    // A refusal doesn't say which camera it is about.
    const bool lacksCamera = m_cameraInfo.id != m_cameraId;
    return (command == FrameCommand::CAMERA_GET && lacksCamera) || FormPage::expectsReply(command);
}

bool UpdateCameraInfo::isMeantForAnother(const EventCustonServerFrame& frame, const MYJson::Value& reply) const {
    const MYJson::Value& info = jsonMember(reply, "info");
    const bool isOfAnotherCamera =
        frame.getCommand() == FrameCommand::CAMERA_GET && info.isObject() && jsonInt(info, "id") != m_cameraId;
    return isOfAnotherCamera || frame.isFromDeviceOtherThan(SERVER_ADDR_ID); // which answers all that the page asks
}

void UpdateCameraInfo::onReply(FrameCommand command, const MYJson::Value& reply) {
    const bool isAccepted = jsonInt(reply, "status") == 1;
    if (!isAccepted)
        showRefusal(reply);
    if (command == FrameCommand::CAMERA_EDIT || command == FrameCommand::CAMERA_DELETE) {
        if (isAccepted)
            onSaved(command);
        return;
    }
    // The account has taken in the cloud storages and the hubs already.
    if (isAccepted && command == FrameCommand::CAMERA_GET)
        takeCamera(jsonMember(reply, "info"));
    if (command == FrameCommand::HUB_LIST) // when it is refused, the account may know them from before
        m_hubList = getCameraHubs(HubChoice::ALL);
    if (!isAwaitingReplies() && m_cameraInfo.id == m_cameraId)
        loadLayout();
}

void UpdateCameraInfo::takeCamera(const MYJson::Value& info) {
    m_cameraInfo = readCameraRecord(info);
    const CameraKind& kind = m_cameraInfo.getKind();
    if (!kind.isReadByService && !kind.isReadByHub)
        m_cameraInfo.type = m_cameraInfo.hubId == -1 ? IP_CAMERA : HUB_CAMERA;
}

void UpdateCameraInfo::onSaved(FrameCommand command) {
    if (command == FrameCommand::CAMERA_EDIT)
        settleStorage(m_rows->getStorage());
    if (command == FrameCommand::CAMERA_DELETE)
        AccountData::getInstance()->removeCameraPicture(static_cast<unsigned>(m_cameraId),
                                                        static_cast<unsigned>(m_cameraInfo.addrId));
    if (isViewer())
        goHome();
    else if (m_backLayer)
        Director::getInstance()->replaceScene(createSceneWith(m_backLayer));
}

LateReplyAction UpdateCameraInfo::getLateAction(FrameCommand command) const {
    if (command != FrameCommand::CAMERA_EDIT)
        return {};
    return [storage = m_rows->getStorage()](const MYJson::Value&) { settleStorage(storage); };
}

// Contents

void UpdateCameraInfo::loadLayout() {
    if (m_rows) {
        m_rows->refresh();
    } else {
        m_rows = CameraInfoRows::create(
            *this, m_cameraInfo, m_hubList,
            {[this] { showLayout2(); }, [this] { resetPortMapping(); }, [this] { confirmRemoval(); }});
    }
    m_topBar->setTitle(getLangText(TextId::CAMERA_SETTINGS_TITLE));
    m_topBar->setRightButtonVisible(true);
    showContent(m_rows);
}

void UpdateCameraInfo::showLayout2() {
    if (!m_alarmTrigger)
        m_alarmTrigger = createAlarmTriggerSetup(m_contentSize.width, m_cameraInfo.id, m_rows->getHub(),
                                                 findWebAddress(m_cameraInfo.parameters));
    m_topBar->setTitle(getLangText(TextId::ALARM_TRIGGER_TITLE));
    m_topBar->setRightButtonVisible(false);
    showContent(m_alarmTrigger);
}

void UpdateCameraInfo::showContent(ui::Layout* layout) {
    getList()->removeAllItems();
    getList()->appendItem(layout);
    getList()->refreshItems();
}

// What the user does

void UpdateCameraInfo::save() {
    if (!m_rows) // the camera was never told
        return requestCameraInfo();
    if (const auto missing = m_rows->findMissing())
        return showText(*missing);
    request(FrameCommand::CAMERA_EDIT, m_rows->createEditRequest());
}

void UpdateCameraInfo::confirmRemoval() {
    const auto remove = [this] {
        MYJson::Value body;
        body["cameraId"] = static_cast<unsigned>(m_cameraInfo.id);
        request(FrameCommand::CAMERA_DELETE, body);
    };
    PopListView::showWarning(this, getLangText(TextId::CONFIRM_CAMERA_DELETION), remove);
}

void UpdateCameraInfo::resetPortMapping() {
    const std::string& address = m_cameraInfo.parameters.localAddress;
    if (!isOnThisNetwork(address)) {
        const std::string message = getLangText(TextId::CONFIRM_SAME_NETWORK) + stripLastDotPart(address) + ".0";
        PopListView::showMessage(message);
        return;
    }
    UPnPClient gateway;
    if (gateway.discover() != 0)
        return;
    m_rows->setPublicIp(gateway.getExternalIPAddress());

    const bool isForwarded =
        gateway.forward({m_rows->getVideoIp(), m_rows->getVideoPort(), m_rows->getPublicPort(), "TCP", ""});
    showText(isForwarded ? TextId::UPNP_SUCCEEDED : TextId::UPNP_FAILED);
}

void UpdateCameraInfo::onBack() {
    if (m_alarmTrigger && m_alarmTrigger->getParent())
        loadLayout();
    else
        leavePage();
}

void UpdateCameraInfo::leavePage() {
    if (!isViewer() && m_backLayer)
        Director::getInstance()->replaceScene(createSceneWith(m_backLayer));
    else
        leaveCameraSettings(m_cameraInfo, m_opener, m_backLayer);
}
