#include "app/account/UserPages.h"

#include "app/account/UpdateAccountInfo.h"
#include "app/account/UpdateContactInfo.h"
#include "app/account/UpdateDeviceAuthView.h"
#include "app/account/UpdatePassword.h"
#include "app/account/UserInfoList.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/net/AccountData.h"
#include "app/ui/GlobalMethod.h"

void openUserList() {
    GlobalMethod::loadMainPart(UserInfoList::create(VisibleSize), PageId::USER_LIST);
}

void openUserPage(int userId) {
    const AccountData* account = AccountData::getInstance();
    const bool isAdmin = account->getUserInfo().isAdmin();
    const int ownId = account->getLoginUserId();
    if (isAdmin && userId == ownId) {
        GlobalMethod::loadMainPart(UpdateAccountInfo::create(VisibleSize), PageId::USER);
        return;
    }
    UpdateContactInfo* page = UpdateContactInfo::create(VisibleSize, isAdmin ? userId : ownId);
    GlobalMethod::loadMainPart(page, PageId::USER);
}

void openPasswordPage(int userId, BaseLayout* userPage) {
    UpdatePassword* page = UpdatePassword::create(VisibleSize, userId);
    page->setBackLayout(userPage);
    GlobalMethod::loadMainPart(page, PageId::USER_PASSWORD);
}

void openDevicesPage(int userId, BaseLayout* userPage) {
    UpdateDeviceAuthView* page = UpdateDeviceAuthView::create(VisibleSize, userId);
    page->setBackLayout(userPage);
    GlobalMethod::loadMainPart(page, PageId::USER_DEVICES);
}

void returnToUserPage(int userId, BaseLayout* userPage) {
    if (userPage)
        GlobalMethod::loadMainPart(userPage, PageId::USER);
    else
        openUserPage(userId);
}
