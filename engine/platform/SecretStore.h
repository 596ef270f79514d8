#pragma once

#include <string>
#include <unordered_map>

namespace engine {

/// Keeps small secrets, such as tokens and passwords, apart from the settings. No operation waits for the user.
class SecretStore {
public:
    using Secrets = std::unordered_map<std::string, std::string>;

    virtual ~SecretStore() = default;

    /// Adds every secret kept to `secrets`. False when the store can't be read.
    virtual bool load(Secrets& secrets) = 0;
    /// Stores a secret or replaces it. True when it will outlast the process.
    virtual bool store(const std::string& key, const std::string& secret) = 0;
    /// True when the store doesn't hold the key any more.
    virtual bool remove(const std::string& key) = 0;
};

} // namespace engine
