#include "app/zwave/ZWaveAddDeviceSetting.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/FrameFormat.h"
#include "app/net/account/CameraParameters.h"
#include "app/ui/widgets/ItemPopEditBox.h"
#include "app/ui/widgets/ItemSelectListStd.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/TopBar.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "app/zwave/ZWavePages.h"

#include <algorithm>

using namespace engine;

namespace {

const std::vector<std::string> ALARM_TYPES{"Perimeter sensor", "Interior sensor", "Bypass", "Alarm sensor"};

bool isSensorClass(unsigned deviceClass) {
    return deviceClass == 7 || deviceClass == 32 || deviceClass == 33 || deviceClass == 161;
}

} // namespace

ZWaveAddDeviceSetting* ZWaveAddDeviceSetting::create(Size size, unsigned deviceId, unsigned addrId, unsigned homeId,
                                                     const std::vector<unsigned>& deviceClasses,
                                                     const std::vector<t_ZWaveDeviceTypeGroup>& groups) {
    auto page = makeRef<ZWaveAddDeviceSetting>();
    if (!page->init(size, "ADD ZWAVE DEVICE"))
        return nullptr;
    page->m_deviceId = deviceId;
    page->m_isSensor = std::any_of(deviceClasses.begin(), deviceClasses.end(), isSensorClass);
    page->m_groups = groups;
    page->loadLayout(ZWaveData::getInstance()->getController(homeId, addrId).hubName);
    return page.autorelease();
}

void ZWaveAddDeviceSetting::loadLayout(const std::string& hubName) {
    m_topBar->setLeftButton(nullptr); // the device is there already: it wants a name
    addDoneButton();
    m_name = addRow(ItemPopEditBox::create(getLangText(TextId::NAME), ""));
    const Size rowSize(getContentSize().width, ROW_HEIGHT);
    addRow(UIEditCellButton::createValueCell(rowSize, getLangText(TextId::HUB), hubName))->setEnabled(false);
    if (!m_isSensor)
        return;
    m_alarmType = addRow(ItemSelectListStd::create("Alarm Type", ALARM_TYPES, 0));
    m_alarmType->addSeparator();
}

// ---- Saving

MYJson::Value ZWaveAddDeviceSetting::createCustomConfig() const {
    MYJson::Value config = ZWaveData::getInstance()->getDevice(m_deviceId).customConfig;
    if (m_groups.size() == 1) {
        config["icon"] = m_groups.front().icon;
        config["models"] = MYJson::arrayValue;
        for (const unsigned model : m_groups.front().models)
            config["models"].append(model);
    }
    config["sensor_type"] = m_alarmType ? m_alarmType->getSelectedIndex() : static_cast<int>(BYPASSED_SENSOR);
    return config;
}

void ZWaveAddDeviceSetting::onDone() {
    if (m_name->getValue().empty()) {
        showText(TextId::NAME_MISSING);
        return;
    }
    MYJson::Value body;
    body["deviceId"] = m_deviceId;
    body["name"] = m_name->getValue();
    body["customConfig"] = jsonToString(createCustomConfig());
    request(FrameCommand::ZWAVE_EDIT_DEVICE, static_cast<unsigned>(SERVER_ADDR_ID), body);
}

bool ZWaveAddDeviceSetting::expectsReply(FrameCommand command) const {
    switch (command) {
    case FrameCommand::ZWAVE_EDIT_DEVICE:
    case FrameCommand::ZWAVE_SET_CONFIGURATION:
    case FrameCommand::ZWAVE_EDIT_NODE:
    case FrameCommand::ZWAVE_CHECK_FAILED_NODE:
    case FrameCommand::ZWAVE_REMOVE_FAILED_NODE:
        return true;
    default:
        return false;
    }
}

void ZWaveAddDeviceSetting::onAnswer(FrameCommand command, bool isSuccess, const MYJson::Value& reply) {
    const bool isAboutFailedNode =
        command == FrameCommand::ZWAVE_CHECK_FAILED_NODE || command == FrameCommand::ZWAVE_REMOVE_FAILED_NODE;
    if (!isSuccess)
        showText(isAboutFailedNode ? TextId::SERVER_UNREACHABLE : TextId::CONTROLLER_OFFLINE);
    else if (command == FrameCommand::ZWAVE_EDIT_DEVICE)
        onSaved(reply);
    else if (command == FrameCommand::ZWAVE_SET_CONFIGURATION && m_isNameSaved)
        showSuccess();
}

void ZWaveAddDeviceSetting::onSaved(const MYJson::Value& reply) {
    ZWaveData::getInstance()->changeDevice(jsonUint(reply, "deviceId"), jsonText(reply, "name"),
                                           stringToObject(jsonText(reply, "customConfig")));
    m_isNameSaved = true;
    showSuccess();
}

void ZWaveAddDeviceSetting::showSuccess() {
    PopListView::showMessage(this, "Saved successfully!", [id = m_deviceId] { openZWaveDevice(id); });
}

// ---- What hubs tell

void ZWaveAddDeviceSetting::onNotice(const MYJson::Value& notice) {
    const int type = jsonInt(notice, "type");
    const unsigned addrId = ZWaveData::getInstance()->getDevice(m_deviceId).addrId;
    if (type == DEVICE_DELETED)
        showDeletion(notice);
    else if (type == PAIRING_PROGRESS && jsonUint(notice, "addrId") == addrId)
        onProgress(jsonMember(notice, "data"));
}

/// Of the removal of a device that doesn't answer any more.
void ZWaveAddDeviceSetting::onProgress(const MYJson::Value& progress) {
    enum HubCommand : int { REMOVE_FAILED = 5, CHECK_FAILED = 6 };
    enum HubState : int { NOT_REMOVED = 8, WORKS = 9, HAS_FAILED = 10 };
    if (jsonInt(progress, "commandError") != 0)
        return;
    const int command = jsonInt(progress, "command");
    const int state = jsonInt(progress, "commandStata");
    if (command == CHECK_FAILED && state == WORKS) {
        showText(TextId::WORKING_DEVICE_NOT_DELETABLE);
    } else if (command == CHECK_FAILED && state == HAS_FAILED) {
        const ZWaveData::t_ZWaveDevice device = ZWaveData::getInstance()->getDevice(m_deviceId);
        MYJson::Value body;
        body["nodeId"] = device.nodeId;
        request(FrameCommand::ZWAVE_REMOVE_FAILED_NODE, device.addrId, body);
    } else if (command == REMOVE_FAILED && state == NOT_REMOVED) {
        showText(TextId::DELETION_FAILED);
    }
}
