#include "app/account/UpdateContactInfo.h"
#include "app/net/FrameCommands.h"
#include "app/ui/Pages.h"

#include "app/account/UserPages.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "app/ui/widgets/ItemSwitchButtonStd.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/SelectItem.h"
#include "engine/ui/Button.h"

using namespace engine;

namespace {

constexpr char OUTDATED_CODE[] = "Authorization code already update";

bool isAdmin() {
    return AccountData::getInstance()->getUserInfo().isAdmin();
}

MYJson::Value createRequest(int userId) {
    MYJson::Value body;
    body["userId"] = userId;
    return body;
}

} // namespace

UpdateContactInfo* UpdateContactInfo::create(Size size, int userId) {
    auto page = makeRef<UpdateContactInfo>(userId);
    return page->init(size) ? page.autorelease() : nullptr;
}

UpdateContactInfo::UpdateContactInfo(int userId) : EditUserForm(userId, TextId::AUTHORISATION_CODE) {}

bool UpdateContactInfo::init(const Size& size) {
    if (!EditUserForm::init(size, getLangText(TextId::EDIT_CONTACT_TITLE)))
        return false;
    addDoneButton();
    addContactRows();
    addAccountLinks();
    if (isAdmin())
        addAdministratorRows();
    return true;
}

void UpdateContactInfo::addAdministratorRows() {
    const float width = m_contentSize.width;
    addLinkRow("account-password-icon.png", TextId::AUTHORISATION_CODE, [this] {
        if (m_code.isBeingRenewed())
            requestUser(); // which tells the code that counts
        else
            showCode();
    });
    m_activeRow =
        addRow(ItemSwitchButtonStd::create(getLangText(TextId::ACTIVE), false, [this](Ref*) { sendActivation(); }));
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
    EditUserForm::onEnter();
    requestUser();
}

void UpdateContactInfo::onBack() {
    if (isAdmin())
        openUserList();
    else
        goHome();
}

// Requests

void UpdateContactInfo::requestUser() {
    request(FrameCommand::USER_GET_INFO, createRequest(m_userId));
}

void UpdateContactInfo::sendActivation() {
    MYJson::Value body = createRequest(m_userId);
    body["isActivated"] = m_activeRow->getSwitch()->isSelected();
    request(FrameCommand::USER_SET_ACTIVATED, body);
}

/// The switch shows what the service has.
void UpdateContactInfo::undoActivation() {
    if (m_activeRow)
        m_activeRow->getSwitch()->setSelected(!m_activeRow->getSwitch()->isSelected());
}

void UpdateContactInfo::stopWaiting() {
    if (expectsReply(FrameCommand::USER_SET_ACTIVATED))
        undoActivation();
    m_lacksAnswer = m_lacksAnswer || isBusy();
    EditUserForm::stopWaiting();
}

void UpdateContactInfo::askToRemove() {
    const auto remove = [this] { request(FrameCommand::USER_REMOVE, createRequest(m_userId)); };
    PopListView::showWarning(this, getLangText(TextId::CONFIRM_CONTACT_DELETION), remove);
}

// Replies

void UpdateContactInfo::onServerFrameEvent(EventCustonServerFrame* frame) {
    if (m_lacksAnswer && frame->getCommand() == FrameCommand::USER_RELOGIN && LinuxNetMgr::getInstance()->isLoggedIn())
        requestUser(); // which tells what has become of a change
    if (frame->getType() != FRAME_REPLY || frame->getCommand() != FrameCommand::USER_ADD)
        return EditUserForm::onServerFrameEvent(frame);
    // The page that asked has been left: the busy indicator, if there is one, waits for another reply.
    const MYJson::Value reply = stringToJson(frame->getBody());
    if (jsonInt(reply, "status") == 1)
        showText(TextId::USER_ADDED);
    else
        showRefusal(reply);
}

void UpdateContactInfo::onReply(FrameCommand command, const MYJson::Value& reply) {
    const bool succeeded = jsonInt(reply, "status") == 1;
    if (command == FrameCommand::USER_REMOVE) {
        if (succeeded)
            openUserList();
        return;
    }
    if (command == FrameCommand::USER_SET_ACTIVATED && !succeeded)
        undoActivation();
    EditUserForm::onReply(command, reply);
}

void UpdateContactInfo::onSaved() {
    goHome();
}

void UpdateContactInfo::onUserReceived(const UserRecord& user) {
    m_lacksAnswer = false;
    fillRowsOnce(user, user.contactEmail);
    const bool wasBeingRenewed = m_code.isBeingRenewed();
    const bool isCodeNew = m_code.load(user.authKey, OUTDATED_CODE);
    if (user.authKey.empty())
        m_code.setText(getLangText(TextId::APP_ALREADY_INSTALLED));
    if (!m_activeRow)
        return;
    m_activeRow->getSwitch()->setSelected(user.activated != 0);
    if (wasBeingRenewed || isCodeNew) {
        PopListView::closeOn(*this); // which may show the one before
        showCode();
    }
}
