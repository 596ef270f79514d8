#include "engine/platform/SettingsStore.h"

#include "engine/core/Log.h"
#include "engine/platform/FileUtils.h"
#include "engine/platform/PropertyList.h"
#include "engine/platform/WholeFile.h"

#include <algorithm>
#include <glib.h>

namespace engine {

namespace {

constexpr unsigned SAVE_DELAY = 1000; // milliseconds

/// Besides the two named keys, an account's users have their authorisation keys under "<account>-<user>".
bool isSecret(const std::string& key) {
    return key == "Token" || key == "Password" ||
           (key.find_first_not_of("0123456789-") == std::string::npos && key.find('-', 1) != std::string::npos);
}

bool isSetting(const std::string& key) {
    return !isSecret(key);
}

} // namespace

SettingsStore::SettingsStore(std::string path, std::string secretsPath, std::unique_ptr<SecretStore> keyring)
    : m_path(std::move(path)),
      m_keyring(std::move(keyring)),
      m_secretFile(std::move(secretsPath)) {
    const std::string xml = FileUtils::getInstance()->readTextFile(m_path);
    const Value list = PropertyList::parse(xml, PropertyList::DataElements::AS_STRINGS);
    m_values = list.asValueMap(); // empty on the first start
    loadSecrets();
}

SettingsStore::~SettingsStore() {
    flush();
}

void SettingsStore::loadSecrets() {
    SecretStore::Secrets secrets;
    if (!m_keyring->load(secrets))
        m_keyring = nullptr;
    // What a start without the keyring left in the file is newer, and moves to the keyring now.
    SecretStore::Secrets fromFile;
    m_secretFile.load(fromFile);
    for (const auto& [key, secret] : fromFile) {
        secrets.insert_or_assign(key, secret);
        if (m_keyring)
            markUnsaved(key);
    }
    m_values.insert(secrets.begin(), secrets.end());
}

const Value* SettingsStore::find(const std::string& key) const {
    const auto found = m_values.find(key);
    return found == m_values.end() ? nullptr : &found->second;
}

void SettingsStore::set(const std::string& key, Value value) {
    m_values.insert_or_assign(key, std::move(value));
    markUnsaved(key);
}

void SettingsStore::remove(const std::string& key) {
    if (m_values.erase(key) > 0)
        markUnsaved(key);
}

bool SettingsStore::isUnsaved(const std::string& key) const {
    return m_unsaved.contains(key);
}

void SettingsStore::markUnsaved(const std::string& key) {
    m_unsaved.insert(key);
    if (m_saveTimer == 0) {
        const auto save = [](void* store) -> gboolean {
            static_cast<SettingsStore*>(store)->m_saveTimer = 0;
            static_cast<SettingsStore*>(store)->flush();
            return G_SOURCE_REMOVE;
        };
        m_saveTimer = g_timeout_add(SAVE_DELAY, save, this);
    }
}

bool SettingsStore::flush() {
    if (m_saveTimer != 0)
        g_source_remove(std::exchange(m_saveTimer, 0));
    std::erase_if(m_unsaved, [this](const std::string& key) { return isSecret(key) && saveSecret(key); });
    if (std::any_of(m_unsaved.begin(), m_unsaved.end(), isSetting) && saveSettings())
        std::erase_if(m_unsaved, isSetting);
    return m_unsaved.empty();
}

bool SettingsStore::saveSettings() const {
    ValueMap settings = m_values;
    std::erase_if(settings, [](const auto& entry) { return isSecret(entry.first); });
    return writeFileAtomically(m_path, PropertyList::serialize(settings), 0600);
}

bool SettingsStore::saveSecret(const std::string& key) {
    const Value* secret = find(key);
    if (!secret) {
        const bool removed = !m_keyring || m_keyring->remove(key);
        return m_secretFile.remove(key) && removed;
    }
    if (m_keyring && m_keyring->store(key, secret->asString()))
        return m_secretFile.remove(key);
    if (!m_toldOfFile) {
        m_toldOfFile = true;
        log("No unlocked keyring: tokens and passwords are kept in a file that only this user can read");
    }
    return m_secretFile.store(key, secret->asString());
}

} // namespace engine
