#pragma once

#include "app/ui/FormPage.h"

/// A device's page: a tile for each thing that it can do. Main thread only.
class ZWaveDeviceView : public FormPage {
public:
    static ZWaveDeviceView* create(engine::Size size, unsigned deviceId);

    void onBack() override;

protected:
    /// The tiles have their own.
    void onReply(FrameCommand command, const Json::Value& reply) override {}

private:
    void loadLayout(unsigned deviceId);
};
