#include "app/net/StreamAddress.h"

#include "app/foundation/StringHelpers.h"

#include <algorithm>

namespace {

constexpr auto NOWHERE = std::string_view::npos;

const char* getUsualPort(std::string_view scheme) {
    if (scheme == "rtsp")
        return "554";
    return scheme == "https" ? "443" : "80";
}

} // namespace

std::string encodeCredentials(const std::string& username, const std::string& password) {
    return percentEncode(username) + ':' + percentEncode(password) + '@';
}

std::string insertCredentials(const std::string& path, const std::string& username, const std::string& password) {
    return replaceAll(replaceAll(path, "[USERNAME]", percentEncode(username)), "[PASSWORD]", percentEncode(password));
}

std::string placeOnCamera(const std::string& host, int port, const std::string& path) {
    return host + ':' + std::to_string(port) + (path.starts_with('/') ? "" : "/") + path;
}

std::optional<UrlParts> splitUrl(std::string_view url) {
    const auto isEnd = [](unsigned char each) { return each <= ' ' || each == 0x7F; };
    url = url.substr(0, static_cast<std::size_t>(std::find_if(url.begin(), url.end(), isEnd) - url.begin()));
    const std::size_t schemeEnd = url.find("://");
    if (schemeEnd == NOWHERE)
        return std::nullopt;
    const std::string_view scheme = url.substr(0, schemeEnd);
    url.remove_prefix(schemeEnd + 3);

    const std::size_t pathStart = std::min(url.find('/'), url.size());
    std::string_view host = url.substr(0, pathStart);
    host.remove_prefix(host.rfind('@') + 1); // also when there is none
    const std::size_t bracket = host.rfind(']');
    const std::size_t colon = host.find(':', bracket == NOWHERE ? 0 : bracket);
    const std::string_view port = colon == NOWHERE ? std::string_view() : host.substr(colon + 1);
    host = host.substr(0, colon);
    if (host.empty())
        return std::nullopt;
    return UrlParts{.scheme = std::string(scheme),
                    .host = std::string(host),
                    .port = port.empty() ? getUsualPort(scheme) : std::string(port),
                    .path = pathStart == url.size() ? "/" : std::string(url.substr(pathStart))};
}
