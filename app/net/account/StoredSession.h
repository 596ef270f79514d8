#pragma once

#include "app/net/ConnectionValues.h"

#include <optional>
#include <string>

namespace Json {
class Value;
}

/// What the settings keep of the last sign-in, to sign in again without a question.
struct StoredSession {
    int mode = 0;
    int userId = 0;
    std::string token;
};

/// Nothing after a sign-off, and before the first sign-in. Main thread only.
std::optional<StoredSession> loadStoredSession();
/// For the next start, which signs in with it.
void saveStoredSession(const StoredSession& session);

/// Where the service has the account, as it told last; port 0 when that isn't known. Main thread only.
ServerAddress loadAccountServer();
/// Takes "server_ip" and "server_port".
void saveAccountServer(const Json::Value& server);
