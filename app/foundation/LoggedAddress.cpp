#include "app/foundation/LoggedAddress.h"

#include <algorithm>
#include <string_view>

std::string hideCredentials(std::string text) {
    constexpr std::string_view SCHEME_END = "://";
    constexpr std::string_view HIDDEN = "***:***";
    std::size_t start = 0;
    while ((start = text.find(SCHEME_END, start)) != std::string::npos) {
        start += SCHEME_END.size();
        const std::size_t end = std::min(text.find_first_of(" \t\n'\"", start), text.size());
        std::string address = text.substr(start, end - start);
        // An '@' that was not encoded may stand in a password, so the last one counts.
        const std::size_t at = address.rfind('@');
        if (at != std::string::npos && address.find('=') < at) // who knows where the password ends
            address = "***";
        else if (at != std::string::npos)
            address.replace(0, at, HIDDEN);
        text.replace(start, end - start, hideValues(address));
    }
    return text;
}

std::string hideValues(const std::string& path) {
    std::string shown;
    for (std::size_t start = 0; start < path.size();) {
        const std::size_t end = std::min(path.find('&', start), path.size() - 1) + 1;
        const std::string part = path.substr(start, end - start);
        const std::size_t value = part.find('=');
        shown += value == std::string::npos ? part : part.substr(0, value) + "=***" + (part.back() == '&' ? "&" : "");
        start = end;
    }
    return shown;
}
