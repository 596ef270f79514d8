#pragma once

#include <cstdint>
#include <functional>
#include <string>

/// What the connection and the account's data tell the program, and ask of it: they know no screens. The program's
/// start fills it in. Without one, nobody listens.
class ClientDelegate {
public:
    /// Never null.
    static ClientDelegate* getInstance();
    /// The caller keeps the object alive until another, or null, is set.
    static void setInstance(ClientDelegate* delegate);

    virtual ~ClientDelegate() = default;

    // ---- Main thread

    virtual void onDevicesChanged() {}
    virtual void onSchedulesChanged() {}
    /// Armed, disarmed or ringing.
    virtual void onSecurityChanged() {}
    virtual void showAlarm() {}
    virtual void hideAlarm() {}

    /// The server knows the session no more, and the account's data are gone.
    virtual void onSessionEnded() {}
    /// The server has signed a viewer out, who has to sign in by hand. The account's data are gone.
    virtual void onSignedOut(const std::string& reason) {}
    /// The connection is made anew after a sleep, or in another network.
    virtual void onAwake() {}
    /// `onAnswer` gets the user's choice.
    virtual void offerUpgrade(const std::function<void(bool)>& onAnswer) {}
    /// The account's storage on Google Drive.
    virtual void onDriveAccess(const std::string& accessToken, const std::string& refreshToken,
                               const std::string& folderId) {}

    // ---- This device as a camera or as a hub of cameras. Any thread.

    /// Somebody watches this camera directly.
    virtual void startP2PPlay() {}
    virtual void stopP2PPlay() {}

    /// An IP camera of this hub has seen something.
    virtual void onCameraMotion(int cameraId) {}
    /// It has sent a clip, which ended at `endTime`, in milliseconds since 1970, and belongs to that session.
    virtual void recordClip(const std::string& path, int cameraId, std::int64_t endTime, int session) {}
};
