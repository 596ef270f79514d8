#include "app/net/account/LanSetup.h"

#include "app/foundation/JsonHelpers.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"

#include <string_view>

namespace {

enum Command { AddCamera = 1, Find = 2, Bind = 3, ConfirmBinding = 4 };

// Types of frames
constexpr int Settings = 1;
constexpr int Answer = 2;
constexpr int Found = 3;

/// A camera that is its own access point. It is asked for by this address, so it needn't be found.
constexpr std::string_view AccessPointAddress = "192.168.20.2";

/// -1 for devices of other makers.
int kindOf(const std::string& name) {
    static constexpr struct {
        std::string_view name;
        int kind;
    } kinds[] = {{"brindlemar_camera", 0},
                 {"brindlemar_camera-mode_3", 1},
                 {"brindlemar_camera-ring", 2},
                 {"brindlemar_appletv", 3},
                 {"brindlemar_googletv", 4}};
    for (const auto& each : kinds) {
        if (each.name == name)
            return each.kind;
    }
    return -1;
}

LanDevice readDevice(const MYJson::Value& body, const std::string& sender, int kind) {
    LanDevice device;
    device.address = sender;
    device.publicKey = jsonText(body, "publickey");
    device.associated = jsonInt(body, "association") != 0;
    device.serialNumber = jsonText(body, "serial_number");
    device.kind = kind;
    return device;
}

/// Nobody acknowledges an acknowledgement, so the important ones go out several times.
void acknowledge(int command, const std::string& address, int times) {
    for (int i = 0; i < times; ++i) {
        LinuxNetMgr::getInstance()->sendLanFrameTo(command, Answer, FramePlain, "{}", address);
    }
}

/// Unless a screen has changed the state meanwhile.
void advance(std::atomic<int>& state, int from, int to) {
    state.compare_exchange_strong(from, to);
}

} // namespace

void LanSetup::handleMessage(int command, int type, const std::string& text, const std::string& sender) {
    if (command != Find && !addingCamera)
        return;
    // Broadcasts come back to their sender.
    if (sender == LinuxNetMgr::getInstance()->getLocalAddress())
        return;
    MYJson::Value body;
    if (!parseJson(text, body))
        return;

    if (command == Find && type == Found) {
        const int kind = kindOf(jsonText(body, "name"));
        if (kind >= 0 && sender != AccessPointAddress)
            devices.addOrUpdate(readDevice(body, sender, kind));
    } else if (type == Answer && jsonInt(body, "status") == 1) {
        handleAnswer(command, body, sender);
    }
}

void LanSetup::handleAnswer(int command, const MYJson::Value& body, const std::string& sender) {
    const int binding = bindState;
    if (command == AddCamera && cameraState == CameraAsked && hasSettings(sender)) {
        acknowledge(AddCamera, sender, 3);
        cameraId = jsonInt(body, "id");
        cameraAddrId = jsonInt(body, "src");
        advance(cameraState, CameraAsked, CameraAccepted);
    } else if (command == Bind && (binding == Searching || binding == SearchingAgain)) {
        devices.addOrUpdate(readDevice(body, sender, 1));
        boundAddress.set(sender);
        advance(bindState, binding, Bound);
        acknowledge(Bind, sender, 3);
    } else if (command == ConfirmBinding) {
        acknowledge(ConfirmBinding, sender, 1);
        advance(bindState, Searching, BindConfirmed);
    }
}

bool LanSetup::sendSettings(const std::string& address, const std::string& settings) {
    m_settingsAddress.set(address);
    cameraState = CameraAsked; // before the answer can come
    return LinuxNetMgr::getInstance()->sendLanFrameTo(AddCamera, Settings, FrameRSA, settings, address) == 1;
}

bool LanSetup::hasSettings(const std::string& sender) const {
    const bool isIPv6 = sender.find(':') != std::string::npos; // there they go to everyone
    return isIPv6 || sender == m_settingsAddress.get();
}
