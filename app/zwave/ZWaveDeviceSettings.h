#pragma once

#include "app/ui/FormPage.h"

/// What a device is called and which hub it belongs to, and the way to its configuration. Main thread only.
class ZWaveDeviceSettings : public FormPage {
public:
    static ZWaveDeviceSettings* create(engine::Size size, unsigned deviceId);

    void onBack() override;

protected:
    /// It asks nothing.
    void onReply(FrameCommand command, const Json::Value& reply) override {}

private:
    void loadLayout();

    unsigned m_deviceId = 0;
};
