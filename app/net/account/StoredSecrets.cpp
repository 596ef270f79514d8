#include "app/net/account/StoredSecrets.h"

#include "app/net/DeviceMode.h"
#include "engine/platform/UserDefault.h"

using namespace engine;

namespace {

constexpr char TOKEN[] = "Token";

/// Besides the two named keys, an account's users have their authorisation keys under "<account>-<user>".
bool isSecret(const std::string& key) {
    return key == TOKEN || key == "Password" ||
           (key.find_first_not_of("0123456789-") == std::string::npos && key.find('-', 1) != std::string::npos);
}

/// A camera or a hub must sign in again by itself after a power cut, when nobody unlocks the keyring.
std::string findAlwaysNeeded(const ValueMap& settings) {
    const auto mode = settings.find("Mode");
    const bool isNeeded = settings.contains(TOKEN) && mode != settings.end() && isCameraOrHub(mode->second.asInt());
    return isNeeded ? TOKEN : "";
}

} // namespace

void protectStoredSecrets() {
    UserDefault::setSecretRules({isSecret, findAlwaysNeeded});
}
