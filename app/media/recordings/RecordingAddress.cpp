#include "app/media/recordings/RecordingAddress.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/net/ConnectionValues.h"

#include <charconv>
#include <string_view>

std::optional<RecordingAddress> RecordingAddress::parse(const std::string& url) {
    const std::string_view text = url;
    const std::size_t schemeEnd = text.find("://");
    if (schemeEnd == std::string_view::npos)
        return std::nullopt;
    const std::string_view scheme = text.substr(0, schemeEnd);
    std::string_view rest = text.substr(schemeEnd + 3);
    const std::size_t slash = rest.find('/');
    if ((scheme != "http" && scheme != "https") || slash == 0 || slash == std::string_view::npos)
        return std::nullopt;
    const std::string_view server = rest.substr(0, slash);
    const std::string_view path = rest.substr(slash, rest.find_first_of(";?#", slash) - slash);

    RecordingAddress address;
    address.fileName = path.substr(path.rfind('/') + 1);
    const std::size_t colon = server.rfind(':');
    if (colon == std::string_view::npos)
        return address;
    const std::string_view port = server.substr(colon + 1);
    const auto [end, error] = std::from_chars(port.data(), port.data() + port.size(), address.deviceId);
    if (error != std::errc() || end != port.data() + port.size())
        return std::nullopt;
    if (server.substr(0, colon) == LocalStorageHost)
        address.place = address.deviceId == getClientAddrId() ? Place::THIS_DEVICE : Place::OTHER_DEVICE;
    return address;
}
