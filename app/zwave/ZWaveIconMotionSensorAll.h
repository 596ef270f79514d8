#pragma once

#include "app/net/EventCustonListenerManager.h"
#include "app/zwave/ZWaveMainIcon.h"
#include "app/zwave/ZWaveNotificationTracker.h"

#include <optional>

/// The home page's tile of a motion sensor: whether something moves. Main thread only.
class ZWaveIconMotionSensorAll : public ZWaveMainIcon, public ovq::EventCustomDelegate {
public:
    static ZWaveIconMotionSensorAll* create(int deviceId);

    void onEnter() override;
    void onExit() override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

protected:
    void askDevice() override;

private:
    void loadDevice(const ZWaveData::t_ZWaveDevice& device);
    void takeNotification(int index, unsigned value);
    void showMotion(bool moves);

    bool m_moves = false;
    std::optional<ZWaveAddress> m_source; // of the state, where the sensor has one
    ZWaveNotificationTracker m_notifications;
};
