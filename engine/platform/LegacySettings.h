#pragma once

#include <optional>
#include <string>

namespace engine {

/// The XML file that older versions kept their settings in. It is only ever emptied: settings are moved out one by one,
/// and the file is deleted when none is left.
class LegacySettings {
public:
    explicit LegacySettings(std::string path);

    /// The setting's text, empty for an empty element. Nothing when the file doesn't hold the key.
    std::optional<std::string> find(const std::string& key) const;
    void remove(const std::string& key) const;

private:
    std::string m_path;
};

} // namespace engine
