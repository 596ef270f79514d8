#pragma once

#include "engine/platform/SecretStore.h"

namespace engine {

/// Secrets in a property list that only its owner can read: for machines without a keyring.
class SecretFile : public SecretStore {
public:
    explicit SecretFile(std::string path);

    bool load(Secrets& secrets) override;
    bool store(const std::string& key, const std::string& secret) override;
    bool remove(const std::string& key) override;

private:
    bool write(const Secrets& secrets) const;

    std::string m_path;
};

} // namespace engine
