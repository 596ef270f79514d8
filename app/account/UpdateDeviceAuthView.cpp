#include "app/account/UpdateDeviceAuthView.h"
#include "app/net/FrameCommands.h"

#include "app/account/DeviceAuthItem.h"
#include "app/account/UserPages.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/TimeText.h"
#include "app/net/AccountData.h"
#include "app/net/ConnectionValues.h"
#include "app/net/FrameFormat.h"
#include "app/net/LoggedBody.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/core/Log.h"
#include "engine/ui/ListView.h"

using namespace engine;

namespace {

MYJson::Value createRequest(int userId) {
    MYJson::Value body;
    body["accountId"] = AccountData::getInstance()->getAccountId();
    body["userId"] = userId;
    return body;
}

/// An IPv4 address may stand behind an IPv6 prefix.
std::string shortAddress(const std::string& address) {
    return address.substr(address.rfind(':') + 1);
}

} // namespace

UpdateDeviceAuthView* UpdateDeviceAuthView::create(Size size, int userId) {
    auto page = makeRef<UpdateDeviceAuthView>();
    return page->init(size, userId) ? page.autorelease() : nullptr;
}

bool UpdateDeviceAuthView::init(const Size& size, int userId) {
    m_userId = userId;
    return FormPage::init(size, getLangText(TextId::ASSOCIATED_DEVICES_TITLE));
}

void UpdateDeviceAuthView::onEnter() {
    FormPage::onEnter();
    request(FrameCommand::USER_DEVICE_LIST, createRequest(m_userId));
}

void UpdateDeviceAuthView::onBack() {
    returnToUserPage(m_userId, m_backLayout);
}

bool UpdateDeviceAuthView::expectsReply(FrameCommand command) const {
    // An empty list doesn't say whose it is.
    return command == FrameCommand::USER_DEVICE_LIST || FormPage::expectsReply(command);
}

bool UpdateDeviceAuthView::isMeantForAnother(const EventCustonServerFrame& frame, const MYJson::Value& reply) const {
    const int userId = jsonInt(jsonElement(jsonMember(reply, "data"), 0), "user_id");
    return frame.getCommand() == FrameCommand::USER_DEVICE_LIST && userId > 0 && userId != m_userId;
}

void UpdateDeviceAuthView::onReply(FrameCommand command, const MYJson::Value& reply) {
    const bool succeeded = jsonInt(reply, "status") == 1;
    if (command == FrameCommand::USER_DEVICE_LIST) {
        if (succeeded && reply.isMember("data"))
            showDevices(reply["data"]);
        return;
    }
    engine::log("%s", loggedBody(jsonToString(reply), FRAME_AES).c_str());
    if (succeeded)
        removeDevice(m_pendingAddrId);
    else
        showRefusal(reply);
}

void UpdateDeviceAuthView::showDevices(const MYJson::Value& devices) {
    getList()->removeAllItems();
    for (unsigned i = 0; devices.isArray() && i < devices.size(); ++i)
        addDevice(devices[i]);
    if (getList()->getItems().empty())
        addEmptyNote();
    getList()->refreshItems();
}

void UpdateDeviceAuthView::addDevice(const MYJson::Value& device) {
    const int addrId = jsonInt(device, "addr_id");
    auto* row = addRow(DeviceAuthItem::create({m_contentSize.width, ROW_HEIGHT}, jsonText(device, "name"),
                                              formatDateTimeSeconds(jsonInt64(device, "last_login"), 0, 0),
                                              shortAddress(jsonText(device, "last_ip")),
                                              [this, addrId] { onDeleteDevice(addrId); }));
    row->setTag(addrId);
}

void UpdateDeviceAuthView::addEmptyNote() {
    auto* note = addRow(UITemplateLayout::create());
    note->loadSmallTitle({m_contentSize.width, ROW_HEIGHT}, getLangText(TextId::NO_DEVICE));
    note->setTitleFontSize(static_cast<int>(LargeFontSize));
}

void UpdateDeviceAuthView::onDeleteDevice(int addrId) {
    if (addrId == static_cast<int>(getClientAddrId()))
        return showText(TextId::OWN_DEVICE_NOT_DELETABLE);
    m_pendingAddrId = addrId;
    MYJson::Value body = createRequest(m_userId);
    body["addrId"] = addrId;
    request(FrameCommand::USER_REMOVE_DEVICE, body);
}

void UpdateDeviceAuthView::removeDevice(int addrId) {
    Node* row = getList()->getChildByTag(addrId);
    if (!row)
        return;
    getList()->removeChild(row);
    if (getList()->getItems().empty())
        addEmptyNote();
    getList()->refreshItems();
}
