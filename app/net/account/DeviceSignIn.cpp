#include "app/net/account/DeviceSignIn.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ConnectionValues.h"
#include "app/net/LinuxNetMgr.h"

Json::Value createDeviceSignIn() {
    const AccountData* account = AccountData::getInstance();
    const ServerAddress server = LinuxNetMgr::getInstance()->getLiveServer();
    Json::Value signIn;
    signIn["userId"] = account->getLoginUserId();
    signIn["deviceId"] = getClientAddrId();
    signIn["token"] = bytesToHex(account->getAESKey());
    signIn["camerakey"] = bytesToHex(account->getStreamKey());
    signIn["serverPort"] = DEFAULT_SERVER_PORT;
    signIn["appserverIP"] = server.host;
    signIn["appserverPort"] = server.port;
    return signIn;
}
