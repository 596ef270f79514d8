#pragma once

#include "app/net/account/LanDevices.h"
#include "app/net/account/SharedText.h"

#include <atomic>
#include <string>

namespace Json {
class Value;
}

/// Follows the handshakes by which devices in the local network are found, added and bound. The screens begin them and
/// watch the states; the answers come on the network's thread.
class LanSetup {
public:
    /// States of adding a camera
    enum CameraState { CAMERA_IDLE = 0, CAMERA_ASKED = 1, CAMERA_ACCEPTED = 2 };
    /// States of binding a device. The last is set by the screens in place of `Searching`, on their second way.
    enum BindState { BIND_IDLE = 0, SEARCHING = 1, BOUND = 2, BIND_CONFIRMED = 3, SEARCHING_AGAIN = 4 };

    void handleMessage(int command, int type, const std::string& body, const std::string& sender);

    /// Hands a camera or a TV box its settings, encrypted for it. Only that device's answer counts from then on. False
    /// when they can't be sent.
    bool sendSettings(const std::string& address, const std::string& settings);

    LanDevices devices;

    std::atomic<bool> addingCamera = false; // else devices are found, but no more
    std::atomic<int> cameraState = CAMERA_IDLE;
    std::atomic<int> bindState = BIND_IDLE;

    // Set before the state that tells of them
    std::atomic<int> cameraId = 0;
    std::atomic<int> cameraAddrId = 0;
    SharedText boundAddress;

private:
    void handleAnswer(int command, const Json::Value& body, const std::string& sender);
    bool hasSettings(const std::string& sender) const;

    SharedText m_settingsAddress; // where they were sent last
};
