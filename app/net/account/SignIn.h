#pragma once

#include <string>

namespace Json {
class Value;
}

// What signing in and off takes, apart from the screens. Main thread only.

/// The body of a sign-in with new credentials, which the caller adds. The frames that follow it use its fresh key.
Json::Value createSignInRequest();

/// Goes on at the server that the gateway has named for an account.
void switchToServer(const Json::Value& server);

/// Tells the server, forgets the session and goes back to the gateway. The caller shows the next screen.
void signOff();
