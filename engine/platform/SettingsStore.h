#pragma once

#include "engine/core/Value.h"
#include "engine/platform/SecretFile.h"

#include <memory>
#include <string>
#include <unordered_set>

namespace engine {

/// Which of its settings the application keeps from others' eyes.
struct SecretRules {
    bool (*isSecret)(const std::string& key) = nullptr;
    /// The secret that is needed again where nobody may have unlocked the keyring; empty when there is none now.
    std::string (*findAlwaysNeeded)(const ValueMap& settings) = nullptr;
};

/// The typed settings behind UserDefault. They are held in memory and saved to a property list that only its owner can
/// read: on flush(), by the main loop about a second after a change, and at the end.
///
/// Secrets never reach that file: they go to the keyring or, on a machine without one, to an owner-only file of their
/// own. One that is always needed lies there in any case.
class SettingsStore {
public:
    /// The store's own setting: there once a start has found the keyring locked. The next may find it so again, as
    /// where people are logged in automatically.
    static constexpr char KEYRING_WAS_LOCKED[] = "KeyringWasLocked";

    /// A keyring that can't be read at the start is left alone until the next one.
    SettingsStore(std::string path, std::string secretsPath, std::unique_ptr<SecretStore> keyring, SecretRules rules);
    ~SettingsStore();

    SettingsStore(const SettingsStore&) = delete;
    SettingsStore& operator=(const SettingsStore&) = delete;

    /// Null when the key is absent. Valid until the next change.
    const Value* find(const std::string& key) const;
    void set(const std::string& key, Value value);
    void remove(const std::string& key);

    /// Whether the key was set and not yet saved.
    bool isUnsaved(const std::string& key) const;
    /// True when everything is saved. What couldn't be saved is tried again the next time.
    bool flush();

private:
    void loadSecrets();
    void markUnsaved(const std::string& key);
    bool saveSettings() const;
    bool saveSecret(const std::string& key);

    std::string m_path;
    std::unique_ptr<SecretStore> m_keyring; // null when it can't be used
    SecretFile m_secretFile;                // where the keyring refuses, or may be locked at the next start
    SecretRules m_rules;

    ValueMap m_values; // settings and secrets alike
    std::unordered_set<std::string> m_unsaved;
    unsigned m_saveTimer = 0; // id of the pending save on the main loop
    bool m_toldOfFile = false;
};

} // namespace engine
