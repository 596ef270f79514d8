#include "app/net/account/SessionData.h"

#include "app/foundation/StringHelpers.h"
#include "app/net/account/StoredPassword.h"
#include "engine/platform/UserDefault.h"

using engine::UserDefault;

namespace {

std::string userAuthKeyName(int accountId, int userId) {
    return int32ToString(accountId) + '-' + int32ToString(userId);
}

} // namespace

void SessionData::markUserHasPassword() {
    UserRecord user = getUserInfo();
    user.hasPassword = true;
    setUserInfo(user);
}

void SessionData::saveCredentials(const std::string& username, const std::string& password) {
    UserDefault* settings = UserDefault::getInstance();
    settings->setString("Username", username);
    settings->setString("Password", sealPassword(password));
    settings->flush();
    setUsername(username);
    setPassword(password);
}

void SessionData::restoreCredentials() {
    setUsername(UserDefault::getInstance()->getString("Username"));
    setPassword(openPassword(UserDefault::getInstance()->getString("Password")));
}

void SessionData::saveUserAuthKey(int userId, const std::string& key) {
    UserDefault::getInstance()->setString(userAuthKeyName(getAccountId(), userId).c_str(), key);
    UserDefault::getInstance()->flush();
}

std::string SessionData::loadUserAuthKey(int userId) const {
    return UserDefault::getInstance()->getString(userAuthKeyName(getAccountId(), userId).c_str());
}

void SessionData::clearSession() {
    ++m_sessionNumber;
    m_values.reset();
    forgetStoredPassword();

    UserDefault* settings = UserDefault::getInstance();
    settings->setInt("Mode", 0);
    settings->setString("Token", "");
    settings->setInt("UserId", 0);
    settings->setString("AppserverIp", "");
    settings->setInt("AppserverPort", 0);
    settings->flush();
}
