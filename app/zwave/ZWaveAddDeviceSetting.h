#pragma once

#include "app/net/zwave/ZWaveData.h"
#include "app/zwave/ZWavePage.h"

#include <vector>

class ItemPopEditBox;
class ItemSelectListStd;

/// Names a device that was just included, and says what a sensor's alarms mean. Main thread only.
class ZWaveAddDeviceSetting : public ZWavePage {
public:
    /// What the device is stands in `groups`, if it is only one.
    static ZWaveAddDeviceSetting* create(engine::Size size, unsigned deviceId, unsigned addrId, unsigned homeId,
                                         const std::vector<unsigned>& deviceClasses,
                                         const std::vector<t_ZWaveDeviceTypeGroup>& groups);

protected:
    void onDone() override;
    /// Also to what concerns a device that has failed.
    bool expectsReply(FrameCommand command) const override;
    void onAnswer(FrameCommand command, bool isSuccess, const Json::Value& reply) override;
    void onNotice(const Json::Value& notice) override;

private:
    void loadLayout(const std::string& hubName);
    Json::Value createCustomConfig() const;
    void onSaved(const Json::Value& reply);
    void showSuccess();
    void onProgress(const Json::Value& progress);

    unsigned m_deviceId = 0;
    bool m_isSensor = false;
    bool m_isNameSaved = false;
    std::vector<t_ZWaveDeviceTypeGroup> m_groups;

    // Within the page's list
    ItemPopEditBox* m_name = nullptr;
    ItemSelectListStd* m_alarmType = nullptr; // null unless the device is a sensor
};
