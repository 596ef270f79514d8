#include "app/net/account/SignIn.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/NativeProxy.h"
#include "app/foundation/RandomIds.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ClientKeys.h"
#include "app/net/DeviceMode.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/ServerChangeMgr.h"
#include "app/net/account/ServerRequests.h"
#include "app/net/account/StoredPassword.h"
#include "engine/platform/UserDefault.h"

using engine::UserDefault;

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

void queueSignInRequest(FrameCommand command, const MYJson::Value& body) {
    ServerChangeMgr::getInstance()->sendFrame(command, FRAME_REQUEST, jsonToString(body), FRAME_RSA, SERVER_ADDR_ID);
}

void switchToServer(const MYJson::Value& server) {
    ServerChangeMgr::getInstance()->switchServer(jsonText(server, "server_ip"),
                                                 static_cast<std::uint16_t>(jsonInt(server, "server_port")));
}

void leaveMode() {
    AccountData::getInstance()->setMode(0);
    // The next mode needs the session. Whoever starts the program or signs in before it is chosen gets a viewer: this
    // device mustn't film again without being asked.
    SelectedMode = VIEWER_MODE;
    UserDefault::getInstance()->setInt("Mode", VIEWER_MODE);
    UserDefault::getInstance()->flush();
    forgetStoredPassword(); // whoever chooses that mode may be somebody else
    queueForServer(FrameCommand::USER_SET_MODE, R"({"mode":0})");
}

void signOff() {
    LinuxNetMgr::getInstance()->sendFrame(FrameCommand::USER_LOGOUT, FRAME_REQUEST, "{}", FRAME_PLAIN, SERVER_ADDR_ID);
    AccountData::getInstance()->clearSession();
    ServerChangeMgr::getInstance()->resetToGateway();
}
