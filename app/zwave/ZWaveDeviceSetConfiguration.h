#pragma once

#include "app/zwave/ZWaveNode.h"
#include "app/zwave/ZWavePage.h"

#include <vector>

class ZWaveConfigRow;
struct ZWaveConfigValue;

/// Shows and changes the parameters of a device. Main thread only.
class ZWaveDeviceSetConfiguration : public ZWavePage {
public:
    static ZWaveDeviceSetConfiguration* create(engine::Size size, unsigned deviceId);

    void onEnter() override;
    void update(float seconds) override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;
    /// To the device's page; the back button leads to its settings.
    void onBack() override;

protected:
    void onAnswer(FrameCommand command, bool isSuccess, const Json::Value& reply) override;
    void onNotice(const Json::Value& notice) override;
    void stopWaiting() override;

private:
    void loadDevice(unsigned deviceId);
    void addParameter(const ZWaveConfigValue& parameter);
    void showValues();

    struct Parameter {
        ZWaveAddress address;
        ZWaveConfigRow* row; // within the page's list
    };
    std::vector<Parameter> m_parameters;
    ZWaveNode m_node;
    bool m_areValuesOutdated = true;
};
