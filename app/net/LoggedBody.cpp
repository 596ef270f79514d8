#include "app/net/LoggedBody.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LoggedAddress.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/FrameFormat.h"

#include <algorithm>
#include <array>

namespace {

bool isSecret(const std::string& member) {
    constexpr std::array WORDS = {"password", "token", "auth", "key", "secret"};
    for (const char* word : WORDS)
        if (findIgnoreCase(member, word))
            return true;
    return member == "value"; // of a device's setting: it may be the code of a lock
}

/// Of the account's people. As requests call it, and as records do.
bool isPersonal(const std::string& member) {
    constexpr std::array MEMBERS = {"firstName", "first_name", "lastName", "last_name",    "username",
                                    "mobile",    "phone",      "email",    "contact_email"};
    return std::find(MEMBERS.begin(), MEMBERS.end(), member) != MEMBERS.end();
}

bool isAddress(const std::string& member) {
    return findIgnoreCase(member, "address") || findIgnoreCase(member, "url");
}

void hideSecrets(MYJson::Value& value) {
    if (value.isObject()) {
        for (const std::string& member : value.getMemberNames())
            if (isSecret(member) || isPersonal(member))
                value[member] = "***";
            else if (isAddress(member) && value[member].isString())
                value[member] = hideValues(hideCredentials(value[member].asString()));
            else
                hideSecrets(value[member]);
    } else if (value.isArray()) {
        for (MYJson::Value& element : value)
            hideSecrets(element);
    } else if (value.isString()) {
        // Device parameters travel as JSON within a text.
        MYJson::Value inner;
        if (parseJson(value.asString(), inner) && (inner.isObject() || inner.isArray())) {
            hideSecrets(inner);
            value = inner;
        } else {
            value = hideCredentials(value.asString());
        }
    }
}

} // namespace

std::string loggedBody(const std::string& body, FrameEncryption encryption) {
    MYJson::Value value;
    if (encryption == FRAME_RSA || !parseJson(body, value))
        return {};
    hideSecrets(value);
    std::string text = jsonToString(value);
    text.pop_back(); // the line feed
    return text;
}
