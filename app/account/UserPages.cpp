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

void openPasswordPage(int userId) {
    GlobalMethod::loadMainPart(UpdatePassword::create(VisibleSize, userId), PageId::USER_PASSWORD);
}

void openDevicesPage(int userId) {
    UpdateDeviceAuthView* page = UpdateDeviceAuthView::create(VisibleSize, userId);
    GlobalMethod::loadMainPart(page, PageId::USER_DEVICES);
}
