#include "app/account/UpdateAccountInfo.h"
#include "app/net/FrameCommands.h"

#include "app/account/UserPages.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/net/LinuxNetMgr.h"
#include "app/ui/widgets/BottomButton.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/TopBar.h"
#include "app/ui/widgets/UIEditInfoCellLayout.h"

using namespace engine;

UpdateAccountInfo* UpdateAccountInfo::create(Size size) {
    auto page = makeRef<UpdateAccountInfo>();
    return page->init(size) ? page.autorelease() : nullptr;
}

UpdateAccountInfo::UpdateAccountInfo()
    : EditUserForm(AccountData::getInstance()->getLoginUserId(), TextId::SECURITY_CODE) {}

bool UpdateAccountInfo::init(const Size& size) {
    if (!EditUserForm::init(size, getLangText(TextId::EDIT_ACCOUNT_TITLE)))
        return false;
    addDoneButton();
    loadCode();
    loadAccountView();
    return true;
}

bool UpdateAccountInfo::loadCode() {
    return m_code.load(AccountData::getInstance()->getAuthKey(), getLangText(TextId::SECURITY_CODE_OUTDATED));
}

void UpdateAccountInfo::loadAccountView() {
    removeRows();
    m_passwordRow = nullptr;
    m_topBar->setRightButtonVisible(true);
    addPersonRows();
    addGap();
    addEmailRow(Input::REQUIRED);
    addLine();
    addUsernameRow(Input::OPTIONAL);
    addLine();
    addAccountLinks();
    addLinkRow("account-auth-code-icon.png", TextId::SECURITY_CODE, [this] { loadPasswordCheckView(); });
    showUser(m_user, m_user.email);
}

void UpdateAccountInfo::loadPasswordCheckView() {
    removeRows();
    m_topBar->setRightButtonVisible(false);
    const float width = m_contentSize.width;
    addRow(createLayoutWithSize({width, 0.33f * m_contentSize.height}));
    m_passwordRow = addRow(UIEditInfoCellLayout::create({width, ROW_HEIGHT}, getLangText(TextId::INPUT_PASSWORD)));
    m_passwordRow->setInputFlag(ui::EditBox::InputFlag::PASSWORD);
    addRow(createLayoutWithSize({width, 20}));
    addRow(BottomButton::create({width, 60}, getLangText(TextId::NEXT), [this](Ref*) { sendPassword(); }));
}

void UpdateAccountInfo::onEnter() {
    EditUserForm::onEnter();
    requestUser();
}

void UpdateAccountInfo::onBack() {
    if (m_passwordRow)
        loadAccountView();
    else
        openUserList();
}

void UpdateAccountInfo::requestUser() {
    request(FrameCommand::USER_GET_INFO, MYJson::objectValue);
}

void UpdateAccountInfo::sendPassword() {
    if (!m_passwordRow || m_passwordRow->getText().empty())
        return;
    MYJson::Value body;
    body["password"] = m_passwordRow->getText();
    request(FrameCommand::USER_CHECK_PASSWORD, body);
}

void UpdateAccountInfo::onServerFrameEvent(EventCustonServerFrame* frame) {
    EditUserForm::onServerFrameEvent(frame);
    if (frame->getCommand() != FrameCommand::USER_RELOGIN || !LinuxNetMgr::getInstance()->isLoggedIn())
        return;
    // The renewed sign-in tells the key, and so what became of a code whose answer was lost.
    const bool wasBeingRenewed = m_code.isBeingRenewed();
    const std::string shownCode = m_code.getText();
    if (loadCode() && wasBeingRenewed)
        loadPasswordCheckView();
    else if (m_code.getText() != shownCode && PopListView::closeOn(*this))
        showCode();
}

void UpdateAccountInfo::onReply(FrameCommand command, const MYJson::Value& reply) {
    if (command != FrameCommand::USER_CHECK_PASSWORD)
        return EditUserForm::onReply(command, reply);
    if (jsonInt(reply, "status") != 1 || jsonInt(reply, "isVerified") == 0)
        return showText(TextId::WRONG_PASSWORD);
    loadCode(); // another may count since the page was opened
    loadAccountView();
    showCode();
}

void UpdateAccountInfo::onSaved() {
    openUserList();
}

void UpdateAccountInfo::onUserReceived(const UserRecord& user) {
    m_user = user;
    fillRowsOnce(user, user.email);
}

void UpdateAccountInfo::onCodeRenewed() {
    AccountData::getInstance()->setAuthKey(m_code.getEncryptedKey());
    loadPasswordCheckView();
}
