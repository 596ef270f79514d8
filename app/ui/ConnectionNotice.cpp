#include "app/ui/ConnectionNotice.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/net/LinuxNetMgr.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/PopListView.h"

using namespace engine;

void followConnectionNotice(const std::string& body) {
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
        PopListView::showMessage(getLangText(TextId::LOGIN_ERROR), [] {
            AccountData::getInstance()->clearSession();
            goToLogin();
        });
        break;
    default:
        break;
    }
}
