#pragma once

#include <string>
#include <vector>

/// What the program asks of the machine besides the engine's own platform services. The host installs one at launch;
/// a machine that can't tell or do something leaves that operation as it is here. Main thread only.
class NativeProxy {
public:
    /// Null before the host has installed one.
    static NativeProxy* getInstance();
    /// The caller keeps the object alive until another, or null, is set.
    static void setInstance(NativeProxy* proxy);

    virtual ~NativeProxy() = default;

    virtual std::string getSystemName() { return {}; }
    virtual std::string getSystemVersion() { return {}; }
    virtual std::string getDeviceName() { return {}; }
    virtual std::string getDeviceModel() { return {}; }
    virtual std::string getDeviceUUID() { return {}; }
    virtual std::string getLocalTimeZoneName() { return {}; }
    virtual std::vector<std::string> getKnownTimeZoneNames() { return {}; }
    virtual std::string getNetworkName() { return {}; }
    virtual float getStatusBarHeight() { return 0; }
    virtual void setStatusBarHidden(bool /*hidden*/) {}
    virtual void setKeptAwake(bool /*isKept*/) {}
    virtual void saveToPhotoAlbum(const std::string& /*path*/) {}
    virtual bool isTorchAvailable() { return false; }
    virtual void endCallKitCall() {}
    virtual void showAlarmNotification(const std::string& /*title*/) {}
    virtual void hideAlarmNotification() {}
    virtual void openUrlInSafariView(const std::string& /*url*/) {}
    virtual void initHelpCenter(const std::string& /*userIdentifier*/) {}
    virtual void openHelpCenter() {}
};

// The same as plain functions; without a proxy they give nothing and do nothing.

std::string getSystemName();
/// As text, for example "12.4".
std::string getSystemVersion();
std::string getSystemVersionString();
/// At least 9 on a known system: older ones lack a way to sign in.
float getSystemVersionFloat();
std::string getDeviceName();
std::string getDeviceModel();
/// The identifier that outlives the program's settings; empty before one was stored.
std::string getDeviceUUID();

/// An identifier such as "Asia/Tokyo".
std::string getLocalTimeZoneName();
std::vector<std::string> getKnownTimeZoneNames();

/// Differs between any two networks, so that a change of it means a change of network. Never waits.
std::string getNetworkName();

/// In points; 0 when hidden.
float getStatusBarHeight();
void setStatusBarHidden(bool hidden);

/// A machine that is kept awake doesn't fall asleep by itself, not even behind a locked screen.
void setKeptAwake(bool isKept);

/// Moves a file there: one that ends in "mp4" as a video, any other as a picture. Tells the user whether it could.
void saveToPhotoAlbum(const char* path);
bool isTorchAvailable();
void endCallKitCall();
void openUrlInSafariView(const char* url);

/// Beside the program's own screen, for a user who doesn't see that. It leads there.
void showAlarmNotification(const std::string& title);
void hideAlarmNotification();

/// Once after each sign-in, before `openHelpCenter`.
void initHelpCenter(const std::string& userIdentifier);
void openHelpCenter();
