#include "app/net/account/SignInReply.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/Md5Hasher.h"
#include "app/foundation/NativeProxy.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/SecurityData.h"
#include "app/net/account/StoredSession.h"
#include "engine/platform/UserDefault.h"

using engine::UserDefault;

namespace {

void takeRecordingStorage(const std::string& type, AccountData& account) {
    if (type == "s3_remote")
        account.setRecordingStorage(AccountData::REMOTE_S3_STORAGE);
    else if (type == "s3_local")
        account.setRecordingStorage(AccountData::S3_STORAGE);
    else if (type == "b2")
        account.setRecordingStorage(AccountData::B2_STORAGE);
}

void takeAccountInfo(const MYJson::Value& info, AccountData& account) {
    if (!info.isObject())
        return;
    account.setAccountId(jsonInt(info, "id"));
    account.setAccountName(jsonText(info, "name"));
    account.setAddressLine1(jsonText(info, "address_line1"));
    account.setAddressLine2(jsonText(info, "address_line2"));
    account.setState(jsonText(info, "state"));
    account.setCountry(jsonText(info, "country"));
    account.setPostCode(jsonText(info, "post_code"));
    account.setDateCreated(jsonText(info, "date_created"));
    account.setDateUpdated(jsonText(info, "date_updated"));
    account.setServerKey(hexToBytes(jsonText(info, "server_key")));
    account.setFtpPassword(jsonText(info, "ftp_password"));
    account.setRegion(jsonText(info, "region"));
    takeRecordingStorage(jsonText(info, "recording_type"), account);
}

void takeUserInfo(const MYJson::Value& info, AccountData& account) {
    if (!info.isObject())
        return;
    account.setAuthKey(jsonText(info, "auth_key"));
    account.setToken(UserDefault::getInstance()->getString("Token"));
    account.setUserInfo(readUserRecord(info));
}

void takeSecurityStatus(const MYJson::Value& panel, AccountData& account) {
    account.getSecurityData()->takeStatus(stringToJson(jsonText(panel, "status")));
}

} // namespace

void takeModeInfo(const MYJson::Value& info, AccountData& account) {
    if (jsonMember(info, "cameraInfo").isObject())
        account.setOwnCameraInfo(jsonToString(info));
    if (jsonMember(info, "hubInfo").isObject())
        account.setOwnHubInfo(jsonToString(info));
    account.parseCameras(jsonMember(info, "cameraList"));
    account.parseHubs(jsonMember(info, "hubList"));
    account.getHubData()->setOutdated(false);
}

void takeSignInReply(const MYJson::Value& reply, AccountData& account) {
    account.setSocketId(jsonText(reply, "socketId"));
    saveStoredSession({jsonInt(reply, "mode"), jsonInt(reply, "userId"), jsonText(reply, "token")});
    FtpServerHost = jsonText(reply, "ftp_server");
    FtpServerPort = jsonInt(reply, "ftp_port");
    account.setLoginUserId(jsonInt(reply, "userId"));
    account.setUserId(jsonInt(reply, "userId"));

    takeAccountInfo(jsonMember(reply, "accountInfo"), account);
    takeUserInfo(jsonMember(reply, "userInfo"), account);
    account.takeCloudPlans(jsonMember(reply, "planList"));
    takeSecurityStatus(jsonMember(reply, "panel"), account);

    AccountIdText = int32ToString(account.getAccountId());
    takeModeInfo(jsonMember(reply, "modeInfo"), account);
    initHelpCenter(AccountIdText + '_' + md5Hex(AccountIdText + HelpCenterSalt));
}
