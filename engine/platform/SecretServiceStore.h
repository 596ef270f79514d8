#pragma once

#include "engine/platform/SecretStore.h"

namespace engine {

/// Secrets in the default keyring of the desktop's Secret Service. Every operation fails when there is no service, no
/// default keyring, or when it is locked: nobody is ever asked to unlock it.
class SecretServiceStore : public SecretStore {
public:
    bool load(Secrets& secrets) override;
    bool store(const std::string& key, const std::string& secret) override;
    bool remove(const std::string& key) override;
};

} // namespace engine
