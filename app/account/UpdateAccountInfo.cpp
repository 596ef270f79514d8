#include "app/account/UpdateAccountInfo.h"

#include "app/account/UserPages.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/BottomButton.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/TopBar.h"
#include "app/ui/widgets/UIEditInfoCellLayout.h"

using namespace engine;

namespace {

constexpr int SET_USER = 23;
constexpr int GET_USER = 26;
constexpr int SET_USER_KEY = 124;
constexpr int CHECK_PASSWORD = 125;

} // namespace

UpdateAccountInfo* UpdateAccountInfo::create(Size size) {
    auto page = makeRef<UpdateAccountInfo>();
    return page->init(size) ? page.autorelease() : nullptr;
}

UpdateAccountInfo::UpdateAccountInfo() : m_userId(AccountData::getInstance()->getLoginUserId()), m_code(m_userId) {}

bool UpdateAccountInfo::init(const Size& size) {
    if (!UserForm::init(size, getLangText(TextId::EDIT_ACCOUNT_TITLE)))
        return false;
    addDoneButton();
    loadCode();
    loadAccountView();
    return true;
}

void UpdateAccountInfo::loadCode() {
    const UserCode::State state = m_code.load(AccountData::getInstance()->getAuthKey());
    if (state == UserCode::State::MISSING)
        m_code.setText(getLangText(TextId::AUTHORISATION_CODE_NOT_KEPT));
    else if (state == UserCode::State::OUTDATED)
        m_code.setText(getLangText(TextId::SECURITY_CODE_OUTDATED));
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
    addLinkRow("account-password-icon.png", TextId::PASSWORD, [id = m_userId] { openPasswordPage(id); });
    addLinkRow("account-password-icon.png", TextId::ASSOCIATED_DEVICES, [id = m_userId] { openDevicesPage(id); });
    addLinkRow("account-auth-code-icon.png", TextId::SECURITY_CODE, [this] { loadPasswordCheckView(); });
    showUser(m_user, m_user.email);
}

void UpdateAccountInfo::loadPasswordCheckView() {
    removeRows();
    m_topBar->setRightButtonVisible(false);
    const float width = m_contentSize.width;
    addRow(createLayoutWithSize({width, 0.33f * m_contentSize.height}));
    m_passwordRow = addRow(UIEditInfoCellLayout::create({width, ROW_HEIGHT}, getLangText(TextId::INPUT_PASSWORD), "",
                                                        "loginLayer/login_input_box.png"));
    m_passwordRow->setInputFlag(ui::EditBox::InputFlag::PASSWORD);
    addRow(createLayoutWithSize({width, 20}));
    addRow(BottomButton::create({width, 60}, "", getLangText(TextId::NEXT), BottomButton::ClickCallback(),
                                [this](Ref*) { sendPassword(); }));
}

void UpdateAccountInfo::onEnter() {
    UserForm::onEnter();
    sendRequest(GET_USER, MYJson::objectValue);
}

void UpdateAccountInfo::onBack(Ref* /*sender*/) {
    if (m_passwordRow)
        loadAccountView();
    else
        openUserList();
}

void UpdateAccountInfo::onDone() {
    if (!getUsername().empty() && GlobalMethod::isInvalidUserName(getUsername()))
        return showText(TextId::INVALID_USERNAME);
    if (GlobalMethod::isInvalidEmail(getEmail()))
        return showText(TextId::INVALID_EMAIL);
    MYJson::Value user = readUser();
    user["userId"] = m_userId;
    sendRequest(SET_USER, user);
}

void UpdateAccountInfo::sendPassword() const {
    if (!m_passwordRow || m_passwordRow->getText().empty())
        return;
    MYJson::Value request;
    request["password"] = m_passwordRow->getText();
    sendRequest(CHECK_PASSWORD, request);
}

void UpdateAccountInfo::showCode() {
    m_code.showBox(*this, TextId::SECURITY_CODE, [this] { sendRequest(SET_USER_KEY, m_code.renew()); });
}

bool UpdateAccountInfo::expectsReply(int command) const {
    return command == SET_USER || command == GET_USER || command == SET_USER_KEY || command == CHECK_PASSWORD;
}

void UpdateAccountInfo::onReply(int command, const MYJson::Value& reply) {
    const bool succeeded = jsonInt(reply, "status") == 1;
    if (command == CHECK_PASSWORD) {
        if (!succeeded || jsonInt(reply, "isVerified") == 0)
            return showText(TextId::WRONG_PASSWORD);
        loadAccountView();
        showCode();
    } else if (!succeeded) {
        if (command == SET_USER_KEY)
            m_code.setText(jsonText(reply, "message"));
        showRefusal(reply);
    } else if (command == SET_USER) {
        openUserList();
    } else if (command == GET_USER) {
        m_user = readUserRecord(jsonMember(reply, "userInfo"));
        showUser(m_user, m_user.email);
    } else if (command == SET_USER_KEY && m_code.onRenewed()) {
        AccountData::getInstance()->setAuthKey(m_code.getEncryptedKey());
        loadPasswordCheckView();
    }
}
