#pragma once

#include <string>

class CallScreen;

/// Turns the service's door-bell pushes into a call that the user answers or declines. Main thread only.
class DoorbellCall {
public:
    static DoorbellCall* getInstance();

    /// The caller keeps the object alive until another, or null, is set. Without one nothing rings.
    void setScreen(CallScreen* screen);

    /// A push with {"aps": {"c": camera id}}, the id also as a text. An earlier call gives way.
    void receivePush(const std::string& payload);

    /// Opens the camera, if a user is signed in; otherwise the automatic sign-in does so. A notification may outlive
    /// the program that sent it: its answer is as good in the next one, where nothing rings.
    void answer(int cameraId);
    void decline();

    /// Ends the call, if there is one: the user left its live picture. The next one may ring already, and goes on.
    void end();

private:
    DoorbellCall() = default;

    void startRinging();
    void showPlace();
    void stopRinging();

    CallScreen* m_screen = nullptr;
    bool m_hasCall = false; // also a declined one, until `end` or the next push
    bool m_isRinging = false;
};
