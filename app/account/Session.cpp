#include "app/account/Session.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/RandomIds.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ClientKeys.h"
#include "app/net/DeviceMode.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/ServerChangeMgr.h"
#include "app/phonecam/CameraMain.h"
#include "app/phonecam/HubLayout.h"
#include "app/shell/GlobalConfiguration.h"
#include "app/shell/GlobalMethod.h"
#include "app/shell/platform/NativeProxy.h"
#include "app/shell/widgets/LayoutHelpers.h"
#include "app/shell/widgets/PopListView.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"

using namespace engine;

namespace {
constexpr int LOGIN_AGAIN_TEXT = 568;
} // namespace

MYJson::Value createSignInRequest() {
    const std::string key = randomBytes(16);
    AccountData::getInstance()->setAESKey(key);
    MYJson::Value request;
    request["publicKey"] = readClientPublicKey();
    request["timezone"] = getLocalTimeZoneName();
    request["mode"] = SelectedMode;
    request["token"] = bytesToHex(key);
    return request;
}

void switchToServer(const MYJson::Value& server) {
    ServerChangeMgr::getInstance()->switchServer(jsonText(server, "server_ip"),
                                                 static_cast<std::uint16_t>(jsonInt(server, "server_port")));
}

bool openMainScreen(int mode) {
    switch (mode) {
    case VIEWER_MODE:
        GlobalMethod::enterMainScene();
        return true;
    case CAMERA_MODE:
        Director::getInstance()->replaceScene(CameraMain::createScene());
        return true;
    case HUB_MODE:
        Director::getInstance()->replaceScene(createSceneWith(HubLayout::create(VisibleSize)));
        return true;
    default:
        return false;
    }
}

bool openMainScreenOf(const MYJson::Value& signInReply) {
    const int mode = jsonInt(signInReply, "mode");
    if (mode == CAMERA_MODE)
        AccountData::getInstance()->setOwnCameraInfo(jsonToString(jsonMember(signInReply, "modeInfo")));
    return openMainScreen(mode);
}

void signOff() {
    LinuxNetMgr::getInstance()->sendFrame(29, FrameRequest, "{}", FramePlain, ServerAddrId);
    AccountData::getInstance()->clearSession();
    ServerChangeMgr::getInstance()->resetToGateway();
}

void followConnectionNotice(const std::string& body) {
    switch (jsonInt(stringToJson(body), "code")) {
    case 1:
    case 2:
        LinuxNetMgr::getInstance()->requestReconnect();
        break;
    case 3:
        GlobalMethod::autoLoginOrLogin();
        break;
    case 4:
    case 5:
    case 6:
    case 7:
        PopListView::showMessage(getLangText(LOGIN_AGAIN_TEXT), "", [](Ref*) {
            AccountData::getInstance()->clearSession();
            GlobalMethod::goToLogin();
        });
        break;
    default:
        break;
    }
}
