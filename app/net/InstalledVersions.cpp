#include "app/net/InstalledVersions.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/StringHelpers.h"
#include "engine/platform/UserDefault.h"

#include <array>
#include <json/value.h>

using engine::UserDefault;

namespace {

constexpr int VERSION_CODE = 1'000'000;
constexpr std::array KEYS = {"version_0", "version_1", "version_2"};

std::string versionText(const char* key) {
    return intToString(UserDefault::getInstance()->getInt(key), 0);
}

} // namespace

void noteInstalledVersion() {
    UserDefault* settings = UserDefault::getInstance();
    if (settings->getString("VERSION") != APP_VERSION)
        settings->setString("VERSION", APP_VERSION);
    if (settings->getInt("VERSIONCODE") != VERSION_CODE)
        settings->setInt("VERSIONCODE", VERSION_CODE);
    if (getInstalledVersion() == VERSION_CODE)
        return;
    settings->setInt(KEYS[2], settings->getInt(KEYS[1]));
    settings->setInt(KEYS[1], settings->getInt(KEYS[0]));
    settings->setInt(KEYS[0], VERSION_CODE);
}

int getInstalledVersion() {
    return UserDefault::getInstance()->getInt(KEYS[0]);
}

void addInstalledVersions(Json::Value& body) {
    for (const char* key : KEYS)
        body[key] = versionText(key);
}

std::string getInstalledVersionsQuery() {
    std::string query;
    for (const char* key : KEYS)
        query += std::string("&") + key + '=' + versionText(key);
    return query;
}
