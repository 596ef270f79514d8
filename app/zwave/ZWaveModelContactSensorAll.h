#pragma once

#include "app/zwave/ZWaveDeviceModel.h"
#include "app/zwave/ZWaveNotificationTracker.h"

namespace engine::ui {
class ImageView;
class Text;
} // namespace engine::ui

/// The tile of a contact at a door or window, whichever way the sensor reports. Main thread only.
class ZWaveModelContactSensorAll : public ZWaveDeviceModel {
public:
    static ZWaveModelContactSensorAll* create(int deviceId) { return createTile<ZWaveModelContactSensorAll>(deviceId); }

    bool init() override;

protected:
    void loadDevice(const ZWaveData::t_ZWaveDevice& device) override;
    void onReport(const ZWaveReport& report) override;

private:
    /// A value that tells neither leaves the state.
    void takeValue(const ZWaveAddress& address, const Json::Value& value);
    void takeNotification(int index, unsigned value);
    void updateView();

    bool m_isOpen = false;
    ZWaveNotificationTracker m_notifications;

    // Children
    engine::ui::ImageView* m_picture = nullptr;
    engine::ui::Text* m_state = nullptr;
};
