#include "app/account/UserInfoList.h"
#include "app/net/FrameCommands.h"
#include "app/net/account/ServerRequests.h"
#include "app/ui/Pages.h"

#include "app/account/AddUsers.h"
#include "app/account/UserPages.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/FrameFormat.h"
#include "app/net/LoggedBody.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/TopBar.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "engine/core/Log.h"
#include "engine/ui/Button.h"
#include "engine/ui/ListView.h"

#include <algorithm>

using namespace engine;

namespace {

std::string getDisplayName(const UserRecord& user) {
    if (!user.firstName.empty() || !user.lastName.empty())
        return user.firstName + " " + user.lastName;
    return user.username.empty() ? user.contactEmail : user.username;
}

} // namespace

UserInfoList* UserInfoList::create(Size size) {
    auto page = makeRef<UserInfoList>();
    return page->init(size) ? page.autorelease() : nullptr;
}

bool UserInfoList::init(const Size& size) {
    if (!FormPage::init(size, getLangText(TextId::USER_LIST_TITLE)))
        return false;
    addAddButton();
    return true;
}

void UserInfoList::addAddButton() {
    auto* add = ui::Button::create("schedule-add-icon.png");
    add->setClickCallback([](Ref*) { GlobalMethod::loadMainPart(AddUsers::create(VisibleSize), PageId::NEW_USER); });
    m_topBar->setRightButton(add);
}

void UserInfoList::onEnter() {
    FormPage::onEnter();
    request(FrameCommand::USER_GET_LIST, MYJson::objectValue);
}

void UserInfoList::onBack() {
    goHome();
}

bool UserInfoList::expectsReply(FrameCommand command) const {
    return command == FrameCommand::USER_REMOVE || command == FrameCommand::USER_SET_ACTIVATED ||
           command == FrameCommand::USER_GET_LIST;
}

void UserInfoList::onReply(FrameCommand command, const MYJson::Value& reply) {
    const bool succeeded = jsonInt(reply, "status") == 1;
    if (command == FrameCommand::USER_GET_LIST) {
        engine::log("%s", loggedBody(jsonToString(reply), FRAME_AES).c_str());
        if (succeeded)
            readUsers(jsonMember(reply, "userList"));
    } else if (succeeded == (command == FrameCommand::USER_REMOVE)) {
        // Asked by the page before: the list has changed, or what that page showed of it was wrong.
        queueForServer(FrameCommand::USER_GET_LIST);
    }
}

void UserInfoList::readUsers(const MYJson::Value& userList) {
    AccountData* account = AccountData::getInstance();
    m_users.clear();
    for (unsigned i = 0; userList.isArray() && i < userList.size(); ++i) {
        const UserRecord user = readUserRecord(jsonElement(userList, i));
        if (user.id == account->getUserId())
            account->setAuthKey(user.authKey);
        m_users.push_back(user);
    }
    std::stable_partition(m_users.begin(), m_users.end(), [](const UserRecord& user) { return user.isAdmin(); });
    reloadRows();
}

void UserInfoList::reloadRows() {
    const float width = m_contentSize.width;
    getList()->removeAllItems();
    for (const UserRecord& user : m_users) {
        const std::string name = ellipsizeText(getDisplayName(user), LargeFontSize, width - 160);
        addRow(UIEditCellButton::createIconArrowCell({width, ROW_HEIGHT}, "account-name2-icon.png", name,
                                                     [id = user.id](Ref*) { openUserPage(id); }));
        addLine();
    }
    getList()->refreshItems();
}
