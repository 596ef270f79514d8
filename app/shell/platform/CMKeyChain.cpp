#include "app/shell/platform/CMKeyChain.h"

#include "engine/platform/SecretFile.h"
#include "engine/platform/SecretServiceStore.h"
#include "engine/platform/UserDirectories.h"

using namespace engine;

namespace {

SecretServiceStore keyring() {
    return SecretServiceStore(SecretServiceStore::Kind::KEYCHAIN_ITEM);
}

SecretFile file() {
    return SecretFile(userDataDirectory() + "keychain.plist");
}

std::optional<std::string> find(SecretStore&& store, const std::string& key) {
    SecretStore::Secrets secrets;
    store.load(secrets);
    const auto found = secrets.find(key);
    return found == secrets.end() ? std::nullopt : std::optional(found->second);
}

} // namespace

void CMKeyChain::save(const std::string& key, const std::string& data) {
    if (keyring().store(key, data))
        file().remove(key);
    else
        file().store(key, data);
}

std::optional<std::string> CMKeyChain::load(const std::string& key) {
    // The file holds what the keyring refused, which is newer than anything in there.
    const std::optional<std::string> refused = find(file(), key);
    return refused ? refused : find(keyring(), key);
}

void CMKeyChain::remove(const std::string& key) {
    keyring().remove(key);
    file().remove(key);
}
