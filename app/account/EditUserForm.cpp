#include "app/account/EditUserForm.h"
#include "app/net/FrameCommands.h"

#include "app/account/UserPages.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/ui/widgets/MessageBoxes.h"

#include <utility>

void EditUserForm::addAccountLinks() {
    addLinkRow("account-password-icon.png", TextId::PASSWORD, [this] { openPasswordPage(m_userId, this); });
    addLinkRow("account-password-icon.png", TextId::ASSOCIATED_DEVICES, [this] { openDevicesPage(m_userId, this); });
}

void EditUserForm::fillRowsOnce(const UserRecord& user, const std::string& email) {
    if (!std::exchange(m_areRowsFilled, true))
        showUser(user, email);
}

void EditUserForm::onDone() {
    if (!m_areRowsFilled) // or what never came would be erased
        return requestUser();
    if (!checkUsername() || !checkEmail())
        return;
    MYJson::Value user = readUser();
    user["userId"] = m_userId;
    request(FrameCommand::USER_SET_INFO, user);
}

void EditUserForm::showCode() {
    m_code.showBox(*this, m_codeTitle, [this] { request(FrameCommand::USER_SET_KEY, m_code.renew()); });
}

bool EditUserForm::expectsReply(FrameCommand command) const {
    // A refusal doesn't say which user it is about.
    return (command == FrameCommand::USER_GET_INFO && !m_areRowsFilled) || UserForm::expectsReply(command);
}

bool EditUserForm::isMeantForAnother(const EventCustonServerFrame& frame, const MYJson::Value& reply) const {
    const int id = jsonInt(jsonMember(reply, "userInfo"), "id");
    return frame.getCommand() == FrameCommand::USER_GET_INFO && id > 0 && id != m_userId;
}

void EditUserForm::onReply(FrameCommand command, const MYJson::Value& reply) {
    if (jsonInt(reply, "status") != 1) {
        if (command == FrameCommand::USER_SET_KEY)
            m_code.setText(jsonText(reply, "message"));
        showRefusal(reply);
    } else if (command == FrameCommand::USER_SET_INFO) {
        onSaved();
    } else if (command == FrameCommand::USER_GET_INFO) {
        onUserReceived(readUserRecord(jsonMember(reply, "userInfo")));
    } else if (command == FrameCommand::USER_SET_KEY && m_code.onRenewed()) {
        onCodeRenewed();
    }
}

LateReplyAction EditUserForm::getLateAction(FrameCommand command) const {
    if (command != FrameCommand::USER_SET_KEY)
        return {};
    return [code = m_code, userId = m_userId](const MYJson::Value&) mutable {
        AccountData* account = AccountData::getInstance();
        if (code.onRenewed() && userId == account->getLoginUserId())
            account->setAuthKey(code.getEncryptedKey());
    };
}
