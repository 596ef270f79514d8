#pragma once

#include "engine/platform/SecretStore.h"

namespace engine {

/// Secrets in the default keyring of the desktop's Secret Service. Every operation fails when there is no service, no
/// default keyring, or when it is locked: nobody is ever asked to unlock it.
class SecretServiceStore : public SecretStore {
public:
    /// Each kind has its own keys and sees no secrets of the other.
    enum class Kind { SETTING, KEYCHAIN_ITEM };

    explicit SecretServiceStore(Kind kind = Kind::SETTING) : m_kind(kind) {}

    bool load(Secrets& secrets) override;
    bool store(const std::string& key, const std::string& secret) override;
    bool remove(const std::string& key) override;

private:
    Kind m_kind;
};

} // namespace engine
