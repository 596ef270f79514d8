#pragma once

#include <optional>
#include <string>

/// Small secrets that outlive the program's settings: in the user's keyring or, where none is open, in a file that only
/// the user can read. Nobody is asked to unlock anything. Main thread only.
class CMKeyChain {
public:
    /// Replaces what was kept under the key.
    static void save(const std::string& key, const std::string& data);
    static std::optional<std::string> load(const std::string& key);
    static void remove(const std::string& key);
};
