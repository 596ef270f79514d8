#pragma once

#include "app/net/EventCustonListenerManager.h"
#include "app/net/zwave/ZWaveReport.h"

#include <json/value.h>

#include <optional>
#include <string>
#include <vector>

/// What a device can be: how the home page and the device's page show it.
struct t_ZWaveDeviceTypeGroup {
    unsigned icon = 0;
    std::string name;
    std::vector<unsigned> models;
    unsigned deviceClass = 0;
};

/// The account's Z-Wave controllers and their devices, with the values last reported. Main thread only.
///
/// It hears of each frame before any page does, and reads a notice once for all of them.
class ZWaveData final : public ovq::EventCustomDelegate {
public:
    struct t_ZWaveController {
        unsigned id = 0;
        unsigned accountId = 0;
        unsigned addrId = 0; // the hub's
        unsigned homeId = 0;
        unsigned hubId = 0;
        std::string hubName;
        Json::Value parameters;
    };
    struct t_ZWaveDevice {
        unsigned id = 0;
        unsigned addrId = 0;
        unsigned homeId = 0;
        int nodeId = 0;
        std::string name;
        Json::Value customConfig; // an object: what the next three are read from
        unsigned icon = 0;
        std::vector<unsigned> models; // the tiles of its page
        unsigned sensorType = 0;
        Json::Value parameters; // an object, with the values under "classes"

        bool operator==(const t_ZWaveDevice&) const = default;
    };

    /// The first call lets the server's frames in, for good.
    static ZWaveData* getInstance();

    void clear();

    /// Both in the server's order.
    const std::vector<t_ZWaveController>& getControllers() const { return m_controllers; }
    const std::vector<t_ZWaveDevice>& getDevices() const { return m_devices; }

    /// A record with id 0 when there is none; likewise for controllers.
    t_ZWaveDevice getDevice(unsigned id) const;
    t_ZWaveController getController(unsigned homeId, unsigned addrId) const;
    static bool hasClassValue(const Json::Value& parameters, const ZWaveAddress& address);
    /// Null when the device has no such value.
    static Json::Value getClassValue(const Json::Value& parameters, const ZWaveAddress& address);
    /// What a device of that generic device class can be.
    static std::vector<t_ZWaveDeviceTypeGroup> getDeviceTypeGroups(unsigned deviceClass);

    void removeDevice(unsigned id);
    void changeDevice(unsigned id, const std::string& name, const Json::Value& customConfig);

    // ---- While a frame is being delivered

    /// The body of a hub's notice; null during any other frame.
    const Json::Value& getNotice() const { return m_notice; }
    /// The value that the notice reports, if it does.
    const std::optional<ZWaveReport>& getReport() const { return m_report; }
    /// Whether the frame has brought all devices anew, with values that changed while there was no connection.
    bool hasNewDevices() const { return m_hasNewDevices; }

    void onServerFrameEvent(EventCustonServerFrame* frame) override;

private:
    ZWaveData() = default;

    void takeControllers(const Json::Value& list);
    void takeDevices(const Json::Value& list);
    void takeNotice();
    void keepReport();
    /// The next device may get its node.
    void forgetReports(const t_ZWaveDevice& removed);
    void storeValue(const ZWaveReport& report);

    std::vector<t_ZWaveController> m_controllers;
    std::vector<t_ZWaveDevice> m_devices;
    Json::Value m_notice;
    std::optional<ZWaveReport> m_report;
    bool m_hasNewDevices = false;
    std::vector<ZWaveReport> m_latestReports; // of each value, since the sign-in: the service's list may be older
};

/// "type" of a hub's notice.
enum ZWaveNoticeType : int {
    VALUE_REPORTED = 2,
    PAIRING_PROGRESS = 3, // or that of another request to the hub
    DEVICE_INCLUDED = 4,
    DEVICE_DELETED = 5,
};
