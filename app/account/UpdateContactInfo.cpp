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

constexpr int TITLE_TEXT = 517;
constexpr int CODE_TEXT = 525;
constexpr int WRONG_EMAIL_TEXT = 531;
constexpr int WRONG_USERNAME_TEXT = 532;
constexpr int USER_ADDED_TEXT = 537;
constexpr int CODE_USED_TEXT = 538;
constexpr int CODE_NOT_KEPT_TEXT = 586;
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
    if (!UserForm::init(size, getLangText(TITLE_TEXT)))
        return false;
    addDoneButton();
    addPersonRows();
    addLine();
    addEmailRow(false);
    addGap();
    addUsernameRow(true);
    addLine();
    addLinkRow("account-password-icon.png", 7, [id = m_userId] { openPasswordPage(id); });
    addLinkRow("account-password-icon.png", 524, [id = m_userId] { openDevicesPage(id); });
    if (isAdmin())
        addAdministratorRows();
    return true;
}

void UpdateContactInfo::addAdministratorRows() {
    const float width = m_contentSize.width;
    addLinkRow("account-password-icon.png", CODE_TEXT, [this] { showCode(); });
    m_activeRow = addRow(ItemSwitchButtonStd::create(
        getLangText(514), [this](Ref*) { sendActivation(); }, false, "YES", "NO", "ListView/SwitchButton_BG.png",
        "ListView/SwitchButton_Btn.png"));
    addLine();

    auto* remove = addRow(ui::Button::create());
    remove->setNineSliceEnabled(true);
    remove->setContentSize({width, TOP_BAR_HEIGHT});
    remove->setTitleFontName(AppFontFile);
    remove->setTitleFontSize(LargeFontSize);
    remove->setTitleText(getLangText(529));
    remove->setClickCallback([this](Ref*) { askToRemove(); });
    addRow(createLayoutWithSize({width, 20}));
}

void UpdateContactInfo::onEnter() {
    UserForm::onEnter();
    sendRequest(FrameCommand::USER_GET_INFO, createRequest(m_userId));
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
        return showText(WRONG_USERNAME_TEXT);
    if (!getEmail().empty() && GlobalMethod::isInvalidEmail(getEmail()))
        return showText(WRONG_EMAIL_TEXT);
    MYJson::Value user = readUser();
    user["userId"] = m_userId;
    sendRequest(FrameCommand::USER_SET_INFO, user);
}

void UpdateContactInfo::sendActivation() {
    MYJson::Value request = createRequest(m_userId);
    request["isActivated"] = m_activeRow->getSwitch()->isSelected();
    sendRequest(FrameCommand::USER_SET_ACTIVATED, request);
}

void UpdateContactInfo::askToRemove() const {
    const auto remove = [id = m_userId](Ref*, PopListView::ButtonType) {
        sendRequest(FrameCommand::USER_REMOVE, createRequest(id));
    };
    PopListView::showConfirm(getLangText(530), "", nullptr, remove, PopListView::ButtonCallback());
}

void UpdateContactInfo::showCode() {
    m_code.showBox(*this, CODE_TEXT, [this] { sendRequest(FrameCommand::USER_SET_KEY, m_code.renew()); });
}

// Replies

bool UpdateContactInfo::expectsReply(FrameCommand command) const {
    return command == FrameCommand::USER_REMOVE || command == FrameCommand::USER_SET_INFO ||
           command == FrameCommand::USER_SET_ACTIVATED || command == FrameCommand::USER_GET_INFO ||
           command == FrameCommand::USER_SET_KEY;
}

void UpdateContactInfo::onServerFrameEvent(EventCustonServerFrame* frame) {
    if (frame->getType() != FRAME_REPLY || frame->getCommand() != FrameCommand::USER_ADD)
        return UserForm::onServerFrameEvent(frame);
    // The page that asked has been left: the busy indicator, if there is one, waits for another reply.
    const MYJson::Value reply = stringToJson(frame->getBody());
    if (jsonInt(reply, "status") == 1)
        showText(USER_ADDED_TEXT);
    else
        showRefusal(reply);
}

void UpdateContactInfo::onReply(FrameCommand command, const MYJson::Value& reply) {
    if (jsonInt(reply, "status") != 1)
        onRefusal(command, reply);
    else if (command == FrameCommand::USER_REMOVE)
        openUserList();
    else if (command == FrameCommand::USER_SET_INFO)
        goHome();
    else if (command == FrameCommand::USER_GET_INFO)
        showUserRecord(readUserRecord(jsonMember(reply, "userInfo")));
    else if (command == FrameCommand::USER_SET_KEY && m_code.onRenewed())
        showCode();
}

void UpdateContactInfo::onRefusal(FrameCommand command, const MYJson::Value& reply) {
    if (command == FrameCommand::USER_REMOVE)
        return;
    if (command == FrameCommand::USER_SET_KEY)
        m_code.setText(jsonText(reply, "message"));
    if (command == FrameCommand::USER_SET_ACTIVATED && m_activeRow)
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
        m_code.setText(getLangText(CODE_USED_TEXT));
    else if (state == UserCode::State::MISSING)
        m_code.setText(getLangText(CODE_NOT_KEPT_TEXT));
    else if (state == UserCode::State::OUTDATED)
        m_code.setText(OUTDATED_CODE);
}
