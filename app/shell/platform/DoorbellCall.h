#pragma once

#include <string>

/// Where a ringing door bell is shown and heard. The user's answer comes back through `DoorbellCall`.
class CallScreen {
public:
    virtual ~CallScreen() = default;
    virtual void showIncomingCall(const std::string& caller) = 0;
    virtual void hide() = 0;
};

/// Turns the service's door-bell pushes into a call that the user answers or declines. Main thread only.
class DoorbellCall {
public:
    static DoorbellCall* getInstance();

    /// The caller keeps the object alive until another, or null, is set. Without one nothing rings.
    void setScreen(CallScreen* screen);

    /// A push with {"aps": {"c": camera id}}. A call that rings already gives way.
    void receivePush(const std::string& payload);

    // The user's answer
    void answer();
    void decline();

    /// Ends the call, if there is one: the user left its live picture.
    void end();
};
