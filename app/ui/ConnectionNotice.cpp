#include "app/ui/ConnectionNotice.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/net/LinuxNetMgr.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/PopListView.h"

using namespace engine;

namespace {

void signInAnew() {
    AccountData::getInstance()->clearSession();
    goToLogin();
}

} // namespace

void followConnectionNotice(const std::string& body, Node* page) {
    switch (jsonInt(stringToJson(body), "code")) {
    case 1:
    case 2:
        LinuxNetMgr::getInstance()->requestReconnect();
        break;
    case 3:
        autoLoginOrLogin();
        break;
    case 4:
    case 5:
    case 6:
    case 7:
        if (page)
            PopListView::showMessageOn(page, getLangText(TextId::LOGIN_ERROR), signInAnew);
        else
            PopListView::showMessage(getLangText(TextId::LOGIN_ERROR), signInAnew);
        break;
    default:
        break;
    }
}
