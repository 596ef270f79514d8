#pragma once

#include <string>

// What the screens on both sides of a sign-in share. Main thread only.

/// Opens the main screen of a mode: 1 the home page, 2 the phone camera, 3 the camera hub. False for any other.
bool openMainScreen(int mode);

/// Tells the server, forgets the session and goes back to the gateway. The caller shows the next screen.
void signOff();

/// The server's command 0: the session has ended, or the connection must be made anew.
void followConnectionNotice(const std::string& body);
