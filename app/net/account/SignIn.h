#pragma once

#include "app/net/FrameCommands.h"

namespace Json {
class Value;
}

// What signing in and off takes, apart from the screens. Main thread only.

/// The body of a sign-in with new credentials, which the caller adds. The frames that follow it use its fresh key.
Json::Value createSignInRequest();

/// For those who have no session yet: see `ServerChangeMgr::sendFrame`. The server's own key encrypts it.
void queueSignInRequest(FrameCommand command, const Json::Value& body);

/// Goes on at the server that the gateway has named for an account.
void switchToServer(const Json::Value& server);

/// Tells the server that this device is nothing in particular any more.
void leaveMode();

/// Tells the server, forgets the session and goes back to the gateway. The caller shows the next screen.
void signOff();
