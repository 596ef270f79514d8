#include "app/shell/platform/CMUUIDManager.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/RandomIds.h"
#include "app/foundation/StringHelpers.h"
#include "app/shell/platform/CMKeyChain.h"

#include <glib.h>
#include <json/value.h>
#include <unistd.h>

#include <memory>

namespace {

constexpr char ITEM_KEY[] = "ProjectBundle ID";
constexpr char UUID_MEMBER[] = "ProjectBundleID.uuid";

struct Release {
    void operator()(char* text) const { g_free(text); }
};
using TextPtr = std::unique_ptr<char, Release>;

} // namespace

void CMUUIDManager::saveUUID(const std::string& uuid) {
    Json::Value item;
    item[UUID_MEMBER] = uuid;
    CMKeyChain::save(ITEM_KEY, jsonToString(item));
}

std::string CMUUIDManager::readUUID() {
    return jsonText(stringToJson(CMKeyChain::load(ITEM_KEY).value_or("")), UUID_MEMBER);
}

void CMUUIDManager::deleteUUID() {
    CMKeyChain::remove(ITEM_KEY);
}

std::string CMUUIDManager::getVendorIdentifier() {
    char* machine = nullptr;
    gsize length = 0;
    if (!g_file_get_contents("/etc/machine-id", &machine, &length, nullptr) || length == 0) {
        g_free(machine);
        return makeUuidV4();
    }
    // The machine's own identifier is confidential: it only serves as the key.
    const TextPtr key(machine);
    // Whoever starts the program with a home of its own has a further device.
    const std::string user = "brindlemar " + std::to_string(::getuid()) + ' ' + g_get_home_dir();
    const TextPtr digest(g_compute_hmac_for_string(G_CHECKSUM_SHA256, reinterpret_cast<const guchar*>(key.get()),
                                                   length, user.data(), static_cast<gssize>(user.size())));
    return makeUuidV4(hexToBytes(digest.get()));
}
