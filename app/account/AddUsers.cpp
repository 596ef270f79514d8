#include "app/account/AddUsers.h"

#include "app/account/KeyRecord.h"
#include "app/account/UserPages.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/RandomIds.h"
#include "app/net/AccountData.h"
#include "app/net/FrameCommands.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/UIEditInfoCellLayout.h"

using namespace engine;

AddUsers* AddUsers::create(Size size) {
    auto page = makeRef<AddUsers>();
    return page->init(size) ? page.autorelease() : nullptr;
}

bool AddUsers::init(const Size& size) {
    if (!UserForm::init(size, getLangText(TextId::ADD_CONTACT_TITLE)))
        return false;
    addDoneButton();
    addContactRows();
    m_passwordRow = addEditRow("account-password-icon.png", TextId::PASSWORD, Input::REQUIRED);
    m_passwordRow->setInputFlag(ui::EditBox::InputFlag::PASSWORD);
    addLine();
    m_codeRow = addEditRow("account-auth-code-icon.png", TextId::AUTHORISATION_CODE_SHORT, Input::OPTIONAL);
    m_codeRow->setText(makeRandomKey());
    m_codeRow->setEnabled(false);
    addLine();
    return true;
}

void AddUsers::onBack() {
    openUserList();
}

bool AddUsers::checkPassword() const {
    const bool isInvalid = GlobalMethod::isInvalidPassword(m_passwordRow->getText());
    if (isInvalid)
        showText(TextId::WEAK_PASSWORD);
    return !isInvalid;
}

void AddUsers::onDone() {
    if (!checkUsername() || !checkPassword() || !checkEmail())
        return;
    MYJson::Value user = readUser();
    user["password"] = m_passwordRow->getText();
    user["userAuthKey"] = encryptKeyForUser(AccountData::getInstance()->getStreamKey(), m_codeRow->getText());
    request(FrameCommand::USER_ADD, user);
}

void AddUsers::onReply(FrameCommand /*command*/, const MYJson::Value& reply) {
    if (jsonInt(reply, "status") != 1)
        return showRefusal(reply);
    AccountData::getInstance()->saveUserAuthKey(jsonInt(reply, "id"), m_codeRow->getText());
    openUserList();
}

LateReplyAction AddUsers::getLateAction(FrameCommand /*command*/) const {
    return [code = m_codeRow->getText()](const MYJson::Value& reply) {
        AccountData::getInstance()->saveUserAuthKey(jsonInt(reply, "id"), code);
    };
}
