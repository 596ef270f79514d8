#pragma once

#include <string>

namespace Json {
class Value;
}

// What the screens on both sides of a sign-in share. Main thread only.

/// The body of a sign-in with new credentials, which the caller adds. The frames that follow it use its fresh key.
Json::Value createSignInRequest();

/// Goes on at the server that the gateway has named for an account.
void switchToServer(const Json::Value& server);

/// Opens the main screen of a `DeviceMode`. False for any other number.
bool openMainScreen(int mode);
/// The same for the mode that the server's yes to a sign-in names. Keeps what that tells of this phone as a camera.
bool openMainScreenOf(const Json::Value& signInReply);

/// Tells the server, forgets the session and goes back to the gateway. The caller shows the next screen.
void signOff();

/// The server's command 0: the session has ended, or the connection must be made anew.
void followConnectionNotice(const std::string& body);
