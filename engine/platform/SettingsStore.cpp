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

} // namespace

SettingsStore::SettingsStore(std::string path, std::string secretsPath, std::unique_ptr<SecretStore> keyring,
                             SecretRules rules)
    : m_path(std::move(path)),
      m_keyring(std::move(keyring)),
      m_secretFile(std::move(secretsPath)),
      m_rules(rules) {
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
    if (!m_keyring->load(secrets)) {
        m_keyring = nullptr;
        if (m_values.emplace(KEYRING_WAS_LOCKED, true).second)
            markUnsaved(KEYRING_WAS_LOCKED);
    }
    // What a start without the keyring left in the file is newer, and moves to the keyring now.
    SecretStore::Secrets fromFile;
    m_secretFile.load(fromFile);
    for (const auto& [key, secret] : fromFile) {
        secrets.insert_or_assign(key, secret);
        if (m_keyring)
            markUnsaved(key);
    }
    m_values.insert(secrets.begin(), secrets.end());
    if (const std::string needed = m_rules.findAlwaysNeeded(m_values); !needed.empty() && !fromFile.contains(needed))
        markUnsaved(needed); // older versions left it in the keyring alone
}

const Value* SettingsStore::find(const std::string& key) const {
    const auto found = m_values.find(key);
    return found == m_values.end() ? nullptr : &found->second;
}

void SettingsStore::set(const std::string& key, Value value) {
    const std::string neededBefore = m_rules.findAlwaysNeeded(m_values);
    m_values.insert_or_assign(key, std::move(value));
    markUnsaved(key);
    if (const std::string needed = m_rules.findAlwaysNeeded(m_values); needed != neededBefore)
        markUnsaved(needed.empty() ? neededBefore : needed);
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
    std::erase_if(m_unsaved, [this](const std::string& key) { return m_rules.isSecret(key) && saveSecret(key); });
    const auto isSetting = [this](const std::string& key) { return !m_rules.isSecret(key); };
    if (std::any_of(m_unsaved.begin(), m_unsaved.end(), isSetting) && saveSettings())
        std::erase_if(m_unsaved, isSetting);
    return m_unsaved.empty();
}

bool SettingsStore::saveSettings() const {
    ValueMap settings = m_values;
    std::erase_if(settings, [this](const auto& entry) { return m_rules.isSecret(entry.first); });
    return writeFileAtomically(m_path, PropertyList::serialize(settings), 0600);
}

bool SettingsStore::saveSecret(const std::string& key) {
    const Value* secret = find(key);
    if (!secret) {
        const bool removed = !m_keyring || m_keyring->remove(key);
        return m_secretFile.remove(key) && removed;
    }
    const bool isInKeyring = m_keyring && m_keyring->store(key, secret->asString());
    if (isInKeyring && key != m_rules.findAlwaysNeeded(m_values))
        return m_secretFile.remove(key);
    if (!isInKeyring && !m_toldOfFile) {
        m_toldOfFile = true;
        log("No unlocked keyring: tokens and passwords are kept in a file that only this user can read");
    }
    return m_secretFile.store(key, secret->asString());
}

} // namespace engine
