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
class LanSetup : public LanDevices {
public:
    /// States of adding a camera
    enum CameraState { CAMERA_IDLE = 0, CAMERA_ASKED = 1, CAMERA_ACCEPTED = 2 };
    /// States of binding a device. The last is set by the screens in place of SEARCHING, on their second way.
    enum BindState { BIND_IDLE = 0, SEARCHING = 1, BOUND = 2, BIND_CONFIRMED = 3, SEARCHING_AGAIN = 4 };

    /// Takes what a device has sent.
    void handleLanMessage(int command, int type, const std::string& body, const std::string& sender);
    /// Lets devices answer to more than being looked for.
    bool isAddingCamera() const { return m_addingCamera; }
    void setAddingCamera(bool adding) { m_addingCamera = adding; }

    /// Tells the others that this device works as a camera. Heard for a moment only, so it's to be repeated.
    static void announceCamera(int cameraId);

    /// Hands a camera or a TV box its settings, encrypted for it. Only that device's answer counts from then on. False
    /// when they can't be sent.
    bool sendLanSettings(const std::string& address, const std::string& settings);
    /// The same again while the device hasn't answered, as datagrams get lost.
    void repeatLanSettings(const std::string& settings) const;
    /// Hands the home's network to a camera that is its own access point, which this device has joined.
    static void sendWifi(const std::string& name, const std::string& password);
    int getCameraSetupState() const { return m_cameraState; }
    void setCameraSetupState(int state) { m_cameraState = state; }
    int getLanBindState() const { return m_bindState; }
    void setLanBindState(int state) { m_bindState = state; }

    // Set before the state that tells of them

    /// The camera that has taken its settings.
    int getSetupCameraId() const { return m_cameraId; }
    void setSetupCameraId(int id) { m_cameraId = id; }
    int getSetupCameraAddrId() const { return m_cameraAddrId; }
    void setSetupCameraAddrId(int id) { m_cameraAddrId = id; }
    /// The device that has let itself be bound.
    std::string getBoundDeviceAddress() const { return m_boundAddress.get(); }
    void setBoundDeviceAddress(const std::string& address) { m_boundAddress.set(address); }

protected:
    void clearLanSetup();

private:
    void handleAnswer(int command, const Json::Value& body, const std::string& sender);
    bool hasSettings(const std::string& sender) const;

    std::atomic<bool> m_addingCamera = false;
    std::atomic<int> m_cameraState = CAMERA_IDLE;
    std::atomic<int> m_bindState = BIND_IDLE;
    std::atomic<int> m_cameraId = 0;
    std::atomic<int> m_cameraAddrId = 0;
    SharedText m_boundAddress;
    SharedText m_settingsAddress; // where they were sent last
};
