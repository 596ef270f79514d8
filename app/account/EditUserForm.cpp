#include "app/account/EditUserForm.h"

#include "app/account/UserPages.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/MessageBoxes.h"

namespace {

constexpr int SET_USER = 23;
constexpr int GET_USER = 26;
constexpr int SET_USER_KEY = 124;

} // namespace

void EditUserForm::addAccountLinks() {
    addLinkRow("account-password-icon.png", TextId::PASSWORD, [id = m_userId] { openPasswordPage(id); });
    addLinkRow("account-password-icon.png", TextId::ASSOCIATED_DEVICES, [id = m_userId] { openDevicesPage(id); });
}

void EditUserForm::onDone() {
    if (!checkUsername() || !checkEmail())
        return;
    MYJson::Value user = readUser();
    user["userId"] = m_userId;
    sendRequest(SET_USER, user);
}

void EditUserForm::showCode() {
    m_code.showBox(*this, m_codeTitle, [this] { sendRequest(SET_USER_KEY, m_code.renew()); });
}

bool EditUserForm::expectsReply(int command) const {
    return command == SET_USER || command == GET_USER || command == SET_USER_KEY;
}

void EditUserForm::onReply(int command, const MYJson::Value& reply) {
    if (jsonInt(reply, "status") != 1) {
        if (command == SET_USER_KEY)
            m_code.setText(jsonText(reply, "message"));
        showRefusal(reply);
    } else if (command == SET_USER) {
        onSaved();
    } else if (command == GET_USER) {
        onUserReceived(readUserRecord(jsonMember(reply, "userInfo")));
    } else if (command == SET_USER_KEY && m_code.onRenewed()) {
        onCodeRenewed();
    }
}
