#include "app/account/UpdateAccountInfo.h"

#include "app/account/UserPages.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/net/FrameCommands.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/BottomButton.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/TopBar.h"
#include "app/ui/widgets/UIEditInfoCellLayout.h"

using namespace engine;

namespace {

constexpr int NEXT_TEXT = 2;
constexpr int WRONG_PASSWORD_TEXT = 468;
constexpr int TITLE_TEXT = 518;
constexpr int CODE_TEXT = 526;
constexpr int ASK_PASSWORD_TEXT = 528;
constexpr int WRONG_EMAIL_TEXT = 531;
constexpr int WRONG_USERNAME_TEXT = 532;
constexpr int CODE_NOT_KEPT_TEXT = 586;
constexpr int CODE_OUTDATED_TEXT = 587;

} // namespace

UpdateAccountInfo* UpdateAccountInfo::create(Size size) {
    auto page = makeRef<UpdateAccountInfo>();
    return page->init(size) ? page.autorelease() : nullptr;
}

UpdateAccountInfo::UpdateAccountInfo() : m_userId(AccountData::getInstance()->getLoginUserId()), m_code(m_userId) {}

bool UpdateAccountInfo::init(const Size& size) {
    if (!UserForm::init(size, getLangText(TITLE_TEXT)))
        return false;
    addDoneButton();
    loadCode();
    loadAccountView();
    return true;
}

void UpdateAccountInfo::loadCode() {
    const UserCode::State state = m_code.load(AccountData::getInstance()->getAuthKey());
    if (state == UserCode::State::MISSING)
        m_code.setText(getLangText(CODE_NOT_KEPT_TEXT));
    else if (state == UserCode::State::OUTDATED)
        m_code.setText(getLangText(CODE_OUTDATED_TEXT));
}

void UpdateAccountInfo::loadAccountView() {
    removeRows();
    m_passwordRow = nullptr;
    m_topBar->setRightButtonVisible(true);
    addPersonRows();
    addGap();
    addEmailRow(true);
    addLine();
    addUsernameRow(false);
    addLine();
    addLinkRow("account-password-icon.png", 7, [id = m_userId] { openPasswordPage(id); });
    addLinkRow("account-password-icon.png", 524, [id = m_userId] { openDevicesPage(id); });
    addLinkRow("account-auth-code-icon.png", CODE_TEXT, [this] { loadPasswordCheckView(); });
    showUser(m_user, m_user.email);
}

void UpdateAccountInfo::loadPasswordCheckView() {
    removeRows();
    m_topBar->setRightButtonVisible(false);
    const float width = m_contentSize.width;
    addRow(createLayoutWithSize({width, 0.33f * m_contentSize.height}));
    m_passwordRow = addRow(UIEditInfoCellLayout::create({width, ROW_HEIGHT}, getLangText(ASK_PASSWORD_TEXT), "",
                                                        "loginLayer/login_input_box.png"));
    m_passwordRow->setInputFlag(ui::EditBox::InputFlag::PASSWORD);
    addRow(createLayoutWithSize({width, 20}));
    addRow(BottomButton::create({width, 60}, "", getLangText(NEXT_TEXT), BottomButton::ClickCallback(),
                                [this](Ref*) { sendPassword(); }));
}

void UpdateAccountInfo::onEnter() {
    UserForm::onEnter();
    sendRequest(FrameCommand::USER_GET_INFO, MYJson::objectValue);
}

void UpdateAccountInfo::onBack(Ref* /*sender*/) {
    if (m_passwordRow)
        loadAccountView();
    else
        openUserList();
}

void UpdateAccountInfo::onDone() {
    if (!getUsername().empty() && GlobalMethod::isInvalidUserName(getUsername()))
        return showText(WRONG_USERNAME_TEXT);
    if (GlobalMethod::isInvalidEmail(getEmail()))
        return showText(WRONG_EMAIL_TEXT);
    MYJson::Value user = readUser();
    user["userId"] = m_userId;
    sendRequest(FrameCommand::USER_SET_INFO, user);
}

void UpdateAccountInfo::sendPassword() const {
    if (!m_passwordRow || m_passwordRow->getText().empty())
        return;
    MYJson::Value request;
    request["password"] = m_passwordRow->getText();
    sendRequest(FrameCommand::USER_CHECK_PASSWORD, request);
}

void UpdateAccountInfo::showCode() {
    m_code.showBox(*this, CODE_TEXT, [this] { sendRequest(FrameCommand::USER_SET_KEY, m_code.renew()); });
}

bool UpdateAccountInfo::expectsReply(FrameCommand command) const {
    return command == FrameCommand::USER_SET_INFO || command == FrameCommand::USER_GET_INFO ||
           command == FrameCommand::USER_SET_KEY || command == FrameCommand::USER_CHECK_PASSWORD;
}

void UpdateAccountInfo::onReply(FrameCommand command, const MYJson::Value& reply) {
    const bool succeeded = jsonInt(reply, "status") == 1;
    if (command == FrameCommand::USER_CHECK_PASSWORD) {
        if (!succeeded || jsonInt(reply, "isVerified") == 0)
            return showText(WRONG_PASSWORD_TEXT);
        loadAccountView();
        showCode();
    } else if (!succeeded) {
        if (command == FrameCommand::USER_SET_KEY)
            m_code.setText(jsonText(reply, "message"));
        showRefusal(reply);
    } else if (command == FrameCommand::USER_SET_INFO) {
        openUserList();
    } else if (command == FrameCommand::USER_GET_INFO) {
        m_user = readUserRecord(jsonMember(reply, "userInfo"));
        showUser(m_user, m_user.email);
    } else if (command == FrameCommand::USER_SET_KEY && m_code.onRenewed()) {
        AccountData::getInstance()->setAuthKey(m_code.getEncryptedKey());
        loadPasswordCheckView();
    }
}
