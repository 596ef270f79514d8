#pragma once

#include <string>

/// Where a ringing door bell is shown and heard. The user's answer goes to `DoorbellCall`.
class CallScreen {
public:
    virtual ~CallScreen() = default;
    /// Takes the place of the call that is shown. `place` says where the caller is; it may be empty. The camera's id
    /// goes back with the answer.
    virtual void showIncomingCall(const std::string& caller, const std::string& place, int cameraId) = 0;
    virtual void hide() = 0;
};
