#include "app/account/UpdateContactInfo.h"
#include "app/ui/Pages.h"

#include "app/account/UserPages.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/net/FrameFormat.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/ItemSwitchButtonStd.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/SelectItem.h"
#include "engine/ui/Button.h"

using namespace engine;

namespace {

constexpr int ADD_USER = 20;
constexpr int REMOVE_USER = 21;
constexpr int SET_USER = 23;
constexpr int SET_ACTIVATED = 24;
constexpr int GET_USER = 26;
constexpr int SET_USER_KEY = 124;

constexpr char OUTDATED_CODE[] = "Authorization code already update";

bool isAdmin() {
    return AccountData::getInstance()->getUserInfo().isAdmin();
}

MYJson::Value createRequest(int userId) {
    MYJson::Value request;
    request["userId"] = userId;
    return request;
}

} // namespace

UpdateContactInfo* UpdateContactInfo::create(Size size, int userId) {
    auto page = makeRef<UpdateContactInfo>(userId);
    return page->init(size) ? page.autorelease() : nullptr;
}

bool UpdateContactInfo::init(const Size& size) {
    if (!UserForm::init(size, getLangText(TextId::EDIT_CONTACT_TITLE)))
        return false;
    addDoneButton();
    addPersonRows();
    addLine();
    addEmailRow(false);
    addGap();
    addUsernameRow(true);
    addLine();
    addLinkRow("account-password-icon.png", TextId::PASSWORD, [id = m_userId] { openPasswordPage(id); });
    addLinkRow("account-password-icon.png", TextId::ASSOCIATED_DEVICES, [id = m_userId] { openDevicesPage(id); });
    if (isAdmin())
        addAdministratorRows();
    return true;
}

void UpdateContactInfo::addAdministratorRows() {
    const float width = m_contentSize.width;
    addLinkRow("account-password-icon.png", TextId::AUTHORISATION_CODE, [this] { showCode(); });
    m_activeRow = addRow(ItemSwitchButtonStd::create(
        getLangText(TextId::ACTIVE), [this](Ref*) { sendActivation(); }, false, "YES", "NO",
        "ListView/SwitchButton_BG.png", "ListView/SwitchButton_Btn.png"));
    addLine();

    auto* remove = addRow(ui::Button::create());
    remove->setNineSliceEnabled(true);
    remove->setContentSize({width, TOP_BAR_HEIGHT});
    remove->setTitleFontName(AppFontFile);
    remove->setTitleFontSize(LargeFontSize);
    remove->setTitleText(getLangText(TextId::DELETE_CONTACT));
    remove->setClickCallback([this](Ref*) { askToRemove(); });
    addRow(createLayoutWithSize({width, 20}));
}

void UpdateContactInfo::onEnter() {
    UserForm::onEnter();
    sendRequest(GET_USER, createRequest(m_userId));
}

void UpdateContactInfo::onBack(Ref* /*sender*/) {
    if (isAdmin())
        openUserList();
    else
        goHome();
}

// Requests

void UpdateContactInfo::onDone() {
    if (GlobalMethod::isInvalidUserName(getUsername()))
        return showText(TextId::INVALID_USERNAME);
    if (!getEmail().empty() && GlobalMethod::isInvalidEmail(getEmail()))
        return showText(TextId::INVALID_EMAIL);
    MYJson::Value user = readUser();
    user["userId"] = m_userId;
    sendRequest(SET_USER, user);
}

void UpdateContactInfo::sendActivation() {
    MYJson::Value request = createRequest(m_userId);
    request["isActivated"] = m_activeRow->getSwitch()->isSelected();
    sendRequest(SET_ACTIVATED, request);
}

void UpdateContactInfo::askToRemove() const {
    const auto remove = [id = m_userId](Ref*, PopListView::ButtonType) { sendRequest(REMOVE_USER, createRequest(id)); };
    PopListView::showConfirm(getLangText(TextId::CONFIRM_CONTACT_DELETION), "", nullptr, remove,
                             PopListView::ButtonCallback());
}

void UpdateContactInfo::showCode() {
    m_code.showBox(*this, TextId::AUTHORISATION_CODE, [this] { sendRequest(SET_USER_KEY, m_code.renew()); });
}

// Replies

bool UpdateContactInfo::expectsReply(int command) const {
    return command == REMOVE_USER || command == SET_USER || command == SET_ACTIVATED || command == GET_USER ||
           command == SET_USER_KEY;
}

void UpdateContactInfo::onServerFrameEvent(EventCustonServerFrame* frame) {
    if (frame->getType() != FRAME_REPLY || frame->getCommand() != ADD_USER)
        return UserForm::onServerFrameEvent(frame);
    // The page that asked has been left: the busy indicator, if there is one, waits for another reply.
    const MYJson::Value reply = stringToJson(frame->getBody());
    if (jsonInt(reply, "status") == 1)
        showText(TextId::USER_ADDED);
    else
        showRefusal(reply);
}

void UpdateContactInfo::onReply(int command, const MYJson::Value& reply) {
    if (jsonInt(reply, "status") != 1)
        onRefusal(command, reply);
    else if (command == REMOVE_USER)
        openUserList();
    else if (command == SET_USER)
        goHome();
    else if (command == GET_USER)
        showUserRecord(readUserRecord(jsonMember(reply, "userInfo")));
    else if (command == SET_USER_KEY && m_code.onRenewed())
        showCode();
}

void UpdateContactInfo::onRefusal(int command, const MYJson::Value& reply) {
    if (command == REMOVE_USER)
        return;
    if (command == SET_USER_KEY)
        m_code.setText(jsonText(reply, "message"));
    if (command == SET_ACTIVATED && m_activeRow)
        m_activeRow->getSwitch()->setSelected(!m_activeRow->getSwitch()->isSelected());
    showRefusal(reply);
}

void UpdateContactInfo::showUserRecord(const UserRecord& user) {
    showUser(user, user.contactEmail);
    loadCode(user.authKey);
    if (m_activeRow)
        m_activeRow->getSwitch()->setSelected(user.activated != 0);
}

void UpdateContactInfo::loadCode(const std::string& encryptedKey) {
    const UserCode::State state = m_code.load(encryptedKey);
    if (encryptedKey.empty())
        m_code.setText(getLangText(TextId::APP_ALREADY_INSTALLED));
    else if (state == UserCode::State::MISSING)
        m_code.setText(getLangText(TextId::AUTHORISATION_CODE_NOT_KEPT));
    else if (state == UserCode::State::OUTDATED)
        m_code.setText(OUTDATED_CODE);
}
