#include "app/account/UpdatePassword.h"

#include "app/account/UserPages.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/net/FrameCommands.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/UIEditInfoCellLayout.h"
#include "engine/ui/Button.h"

using namespace engine;

UpdatePassword* UpdatePassword::create(Size size, int userId) {
    auto page = makeRef<UpdatePassword>();
    return page->init(size, userId) ? page.autorelease() : nullptr;
}

bool UpdatePassword::init(Size size, int userId) {
    if (!FormPage::init(size, getLangText(TextId::UPDATE_PASSWORD_TITLE)))
        return false;
    m_userId = userId == -1 ? AccountData::getInstance()->getLoginUserId() : userId;
    if (isOwnPassword() && AccountData::getInstance()->getUserInfo().hasPassword)
        m_oldPasswordCell = addPasswordField(TextId::OLD_PASSWORD);
    m_newPasswordCell = addPasswordField(TextId::NEW_PASSWORD);
    m_confirmPasswordCell = addPasswordField(TextId::CONFIRM_PASSWORD);

    addRow(createLayoutWithSize({size.width, 0.38f * size.height}));
    ui::Layout* row = addRow(createLayoutWithSize({size.width, ROW_HEIGHT}));
    ui::Button* button = createPageButton(getLangText(TextId::SUBMIT), [this](Ref*) { submit(); });
    button->setPosition(Vec2(size.width / 2, ROW_HEIGHT / 2));
    row->addChild(button);
    return true;
}

UIEditInfoCellLayout* UpdatePassword::addPasswordField(TextId placeholderText) {
    auto* cell = addRow(UIEditInfoCellLayout::createWithIcon({m_contentSize.width, ROW_HEIGHT},
                                                             "account-password-icon.png", getLangText(placeholderText),
                                                             UIEditInfoCellLayout::Input::OPTIONAL));
    cell->setInputFlag(ui::EditBox::InputFlag::PASSWORD);
    addLine();
    return cell;
}

void UpdatePassword::onBack() {
    returnToUserPage(m_userId, m_backLayout);
}

bool UpdatePassword::isOwnPassword() const {
    const AccountData* account = AccountData::getInstance();
    return m_userId == account->getLoginUserId() || !account->getUserInfo().isAdmin();
}

void UpdatePassword::submit() {
    if (!m_oldPasswordCell) {
        changePassword();
        return;
    }
    MYJson::Value body;
    body["password"] = m_oldPasswordCell->getText();
    request(FrameCommand::USER_CHECK_PASSWORD, body);
}

void UpdatePassword::changePassword() {
    const std::string oldPassword = m_oldPasswordCell ? m_oldPasswordCell->getText() : "";
    const std::string newPassword = m_newPasswordCell->getText();
    if (GlobalMethod::isInvalidPassword(newPassword))
        return showText(TextId::WEAK_PASSWORD);
    if (newPassword != m_confirmPasswordCell->getText())
        return showText(TextId::DIFFERENT_PASSWORDS);
    if (newPassword == oldPassword)
        return showText(TextId::SAME_PASSWORD);

    MYJson::Value body;
    if (isOwnPassword())
        body["oldPassword"] = oldPassword;
    else
        body["userId"] = m_userId;
    body["newPassword"] = newPassword;
    request(FrameCommand::USER_SET_PASSWORD, body);
}

void UpdatePassword::onReply(FrameCommand command, const MYJson::Value& reply) {
    const bool isAccepted = jsonInt(reply, "status") == 1;
    if (command == FrameCommand::USER_CHECK_PASSWORD) {
        if (isAccepted && jsonInt(reply, "isVerified") != 0)
            changePassword();
        else
            showText(TextId::WRONG_OLD_PASSWORD);
    } else if (isAccepted) {
        if (isOwnPassword())
            AccountData::getInstance()->markUserHasPassword();
        onBack();
    } else {
        showRefusal(reply);
    }
}

LateReplyAction UpdatePassword::getLateAction(FrameCommand command) const {
    if (command != FrameCommand::USER_SET_PASSWORD || !isOwnPassword())
        return {};
    return [](const MYJson::Value&) { AccountData::getInstance()->markUserHasPassword(); };
}
