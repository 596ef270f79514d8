#pragma once

#include "engine/platform/SecretStore.h"

#include <memory>

typedef struct _SecretCollection SecretCollection;
typedef struct _SecretService SecretService;

namespace engine {

/// Secrets in the default keyring of the desktop's Secret Service.
class SecretServiceStore : public SecretStore {
public:
    /// Null when there is no service, no default keyring, or when it is locked: nobody is ever asked to unlock it.
    static std::unique_ptr<SecretServiceStore> open();

    ~SecretServiceStore() override;

    bool load(Secrets& secrets) override;
    bool store(const std::string& key, const std::string& secret) override;
    bool remove(const std::string& key) override;

private:
    SecretServiceStore(SecretService* service, SecretCollection* collection);

    SecretService* m_service;       // owned
    SecretCollection* m_collection; // owned
};

} // namespace engine
