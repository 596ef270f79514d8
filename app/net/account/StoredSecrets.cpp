#include "app/net/account/StoredSecrets.h"

#include "app/net/DeviceMode.h"
#include "engine/platform/UserDefault.h"

using namespace engine;

namespace {

constexpr char TOKEN[] = "Token";

/// Besides the two named keys, an account's users have their authorisation keys under "<account>-<user>", and the next
/// ones, until the service has taken them, under "<account>-<user>-2".
bool isSecret(const std::string& key) {
    return key == TOKEN || key == "Password" ||
           (key.find_first_not_of("0123456789-") == std::string::npos && key.find('-', 1) != std::string::npos);
}

/// A camera or a hub must sign in again by itself after a power cut, when nobody unlocks the keyring. So must a viewer
/// that has found it locked, or a tablet on the wall would show no alarm.
std::string findAlwaysNeeded(const ValueMap& settings) {
    const auto mode = settings.find("Mode");
    const bool isUnattended = mode != settings.end() && isCameraOrHub(mode->second.asInt());
    const bool isNeeded = isUnattended || settings.contains(SettingsStore::KEYRING_WAS_LOCKED);
    return isNeeded && settings.contains(TOKEN) ? TOKEN : "";
}

} // namespace

void protectStoredSecrets() {
    UserDefault::setSecretRules({isSecret, findAlwaysNeeded});
}
