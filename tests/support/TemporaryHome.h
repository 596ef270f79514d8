#pragma once

#include "app/net/account/StoredSecrets.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

/// An empty home for one test: the program's own files, its cache and its secrets lie here and vanish with it. Make it
/// before anything asks for a directory. Unless a keyring is wanted, the session bus is out of reach.
class TemporaryHome {
public:
    enum class Keyring { NONE, OF_SESSION };

    explicit TemporaryHome(Keyring keyring = Keyring::NONE) {
        std::string pattern = std::filesystem::temp_directory_path() / "brindlemar-XXXXXX";
        m_path = std::string(::mkdtemp(pattern.data())) + '/';
        ::setenv("XDG_DATA_HOME", (m_path + "data").c_str(), 1);
        ::setenv("XDG_CACHE_HOME", (m_path + "cache").c_str(), 1);
        if (keyring == Keyring::NONE)
            ::setenv("DBUS_SESSION_BUS_ADDRESS", "disabled:", 1);
        protectStoredSecrets(); // as the program does at its start
    }

    ~TemporaryHome() {
        std::error_code error;
        std::filesystem::remove_all(m_path, error);
    }

    TemporaryHome(const TemporaryHome&) = delete;
    TemporaryHome& operator=(const TemporaryHome&) = delete;

    /// Ends with "/".
    const std::string& path() const { return m_path; }

    /// Writes a file and the directories it needs; gives its full path.
    std::string write(const std::string& name, const std::string& contents) const {
        const std::string file = m_path + name;
        std::filesystem::create_directories(std::filesystem::path(file).parent_path());
        std::ofstream(file, std::ios::binary) << contents;
        return file;
    }

    std::string read(const std::string& name) const {
        std::ifstream file(m_path + name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

private:
    std::string m_path;
};
