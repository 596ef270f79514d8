#pragma once

#include <functional>
#include <string>

namespace Json {
class Value;
}

enum class TextId;

/// What follows the server's yes to a sign-in, whichever screen asked for it: keep the session, announce the push
/// tokens, check that the account's key was made for this phone, and open the main screen, or the screens that give
/// this phone a key. Main thread only.
class SignInSequence {
public:
    enum class Outcome {
        LEFT,   // another screen opens
        FAILED, // a box tells why
        STAYED, // the server named a mode without a main screen
    };

    /// Opens the main screen of a mode; false when there is none. The default also keeps what the reply tells of this
    /// phone as a camera.
    std::function<bool(int mode)> openMainScreen;
    /// Called when the user closes the box that tells of a failure. Without it the screen just stays.
    std::function<void()> onFailureClosed;
    /// The second line of that box.
    std::string failureNote;
    /// Nobody has given out a code for an account just registered: none is asked for. If it can't have a key either,
    /// it is signed off when the user closes the box that says so, not before.
    bool isAccountNew = false;

    /// `reply` is a body with status 1.
    Outcome run(const std::string& reply) const;

private:
    Outcome fail(TextId text) const;
    Outcome openWithKey(const Json::Value& reply, const std::string& encryptedKey) const;
    Outcome authorise(const Json::Value& reply, const std::string& text) const;
};
