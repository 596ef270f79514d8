#pragma once

#include <optional>
#include <string>
#include <string_view>

/// As they stand in front of a host. Holds the password: never to be logged.
std::string encodeCredentials(const std::string& username, const std::string& password);
/// In the place of "[USERNAME]" and "[PASSWORD]" in a path. Holds the password from then on.
std::string insertCredentials(const std::string& path, const std::string& username, const std::string& password);
/// Where a stream begins on a camera. A "/" leads in the path in any case.
std::string placeOnCamera(const std::string& host, int port, const std::string& path);

/// An address of a device taken apart. User name and password are left out.
struct UrlParts {
    std::string scheme; // as "rtsp"
    std::string host;
    std::string port; // that of the scheme where the address has none
    std::string path; // from the first "/" on
};

/// Nothing for a text that names no host. Ends at the first blank or control character.
std::optional<UrlParts> splitUrl(std::string_view url);
