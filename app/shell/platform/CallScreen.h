#pragma once

#include <string>

/// Where a ringing door bell is shown and heard. The user's answer goes to `DoorbellCall`.
class CallScreen {
public:
    virtual ~CallScreen() = default;
    /// Rings, or corrects what is shown of a call that rings already. `place` says where the caller is; it may be
    /// empty. The camera's id goes back with the answer.
    virtual void showIncomingCall(const std::string& caller, const std::string& place, int cameraId) = 0;
    virtual void hide() = 0;
};
