#pragma once

#include <functional>
#include <string>

namespace engine {
class Ref;
}

/// What follows the server's yes to a sign-in, whichever screen asked for it: keep the session, announce the push
/// tokens, check that the account's key was made for this phone, and open the main screen, or the screens that give
/// this phone a key. Main thread only.
class SignInSequence {
public:
    /// Opens the main screen of a mode. The default also keeps what the reply tells of this phone's own camera.
    std::function<void(int mode)> openMainScreen;
    /// Called when the user closes the box that tells of a failure. Without it the screen just stays.
    std::function<void(engine::Ref*)> onFailureClosed;

    /// `reply` is a body with status 1.
    void run(const std::string& reply) const;
};
