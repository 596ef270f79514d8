#include "app/net/account/LanSetup.h"

#include "app/foundation/JsonHelpers.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"

#include <string_view>

namespace {

enum Command { ADD_CAMERA = 1, FIND = 2, BIND = 3, CONFIRM_BINDING = 4 };

// Types of frames
constexpr int SETTINGS = 1;
constexpr int ANSWER = 2;
constexpr int FOUND = 3;

/// A camera that is its own access point. It is asked for by this address, so it needn't be found.
constexpr std::string_view ACCESS_POINT_ADDRESS = "192.168.20.2";

constexpr char CAMERA_NAME[] = "brindlemar_camera";

/// -1 for devices of other makers.
int kindOf(const std::string& name) {
    static constexpr struct {
        std::string_view name;
        int kind;
    } KINDS[] = {{CAMERA_NAME, LanDevice::CAMERA},
                 {"brindlemar_camera-mode_3", LanDevice::CAMERA_IN_MODE_3},
                 {"brindlemar_camera-ring", LanDevice::BELL_CAMERA},
                 {"brindlemar_appletv", LanDevice::APPLE_TV},
                 {"brindlemar_googletv", LanDevice::GOOGLE_TV}};
    for (const auto& each : KINDS)
        if (each.name == name)
            return each.kind;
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
    for (int i = 0; i < times; ++i)
        LinuxNetMgr::getInstance()->sendLanFrameTo(command, ANSWER, FRAME_PLAIN, "{}", address);
}

/// Unless a screen has changed the state meanwhile.
void advance(std::atomic<int>& state, int from, int to) {
    state.compare_exchange_strong(from, to);
}

} // namespace

void LanSetup::handleLanMessage(int command, int type, const std::string& text, const std::string& sender) {
    if (command != FIND && !m_addingCamera)
        return;
    // Broadcasts come back to their sender.
    if (sender == LinuxNetMgr::getInstance()->getLocalAddress())
        return;
    MYJson::Value body;
    if (!parseJson(text, body))
        return;

    if (command == FIND && type == FOUND) {
        const int kind = kindOf(jsonText(body, "name"));
        if (kind >= 0 && sender != ACCESS_POINT_ADDRESS)
            addOrUpdateLanDevice(readDevice(body, sender, kind));
    } else if (type == ANSWER && jsonInt(body, "status") == 1) {
        handleAnswer(command, body, sender);
    }
}

void LanSetup::handleAnswer(int command, const MYJson::Value& body, const std::string& sender) {
    const int binding = m_bindState;
    if (command == ADD_CAMERA && m_cameraState == CAMERA_ASKED && hasSettings(sender)) {
        acknowledge(ADD_CAMERA, sender, 3);
        m_cameraId = jsonInt(body, "id");
        m_cameraAddrId = jsonInt(body, "src");
        advance(m_cameraState, CAMERA_ASKED, CAMERA_ACCEPTED);
    } else if (command == BIND && (binding == SEARCHING || binding == SEARCHING_AGAIN)) {
        const LanDevice device = readDevice(body, sender, 1);
        addOrUpdateLanDevice(device);
        m_boundAddress.set(getLanDeviceBySerial(device.serialNumber).address); // in the list it keeps its first one
        advance(m_bindState, binding, BOUND);
        acknowledge(BIND, sender, 3);
    } else if (command == CONFIRM_BINDING) {
        acknowledge(CONFIRM_BINDING, sender, 1);
        advance(m_bindState, SEARCHING, BIND_CONFIRMED);
    }
}

void LanSetup::announceCamera(int cameraId) {
    MYJson::Value camera;
    camera["name"] = CAMERA_NAME;
    camera["serial_number"] = std::to_string(cameraId);
    camera["publickey"] = "";
    camera["association"] = true;
    LinuxNetMgr::getInstance()->sendLanFrame(FIND, FOUND, FRAME_PLAIN, jsonToString(camera));
}

bool LanSetup::sendLanSettings(const std::string& address, const std::string& settings) {
    m_settingsAddress.set(address);
    m_cameraState = CAMERA_ASKED; // before the answer can come
    return LinuxNetMgr::getInstance()->sendLanFrameTo(ADD_CAMERA, SETTINGS, FRAME_RSA, settings, address);
}

void LanSetup::repeatLanSettings(const std::string& settings) const {
    if (m_cameraState == CAMERA_ASKED)
        LinuxNetMgr::getInstance()->sendLanFrameTo(ADD_CAMERA, SETTINGS, FRAME_RSA, settings, m_settingsAddress.get());
}

void LanSetup::sendWifi(const std::string& name, const std::string& password) {
    MYJson::Value wifi;
    wifi["wifissid"] = name;
    wifi["wifipassword"] = password;
    LinuxNetMgr::getInstance()->sendLanFrameTo(BIND, SETTINGS, FRAME_PLAIN, jsonToString(wifi),
                                               std::string(ACCESS_POINT_ADDRESS));
}

bool LanSetup::hasSettings(const std::string& sender) const {
    const bool isIPv6 = sender.find(':') != std::string::npos; // there they go to everyone
    return isIPv6 || sender == m_settingsAddress.get();
}

void LanSetup::clearLanSetup() {
    clearLanDevices();
    m_cameraState = CAMERA_IDLE;
    m_bindState = BIND_IDLE;
    m_cameraId = 0;
    m_cameraAddrId = 0;
    m_boundAddress.set("");
    m_settingsAddress.set("");
}
