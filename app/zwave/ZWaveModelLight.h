#pragma once

#include "app/zwave/ZWaveSwitchModel.h"

/// The tile of a light that is on or off. Main thread only.
class ZWaveModelLight : public ZWaveBinarySwitchModel {
public:
    static ZWaveModelLight* create(int deviceId) { return createTile<ZWaveModelLight>(deviceId); }

    bool init() override;

protected:
    void showState(bool isOn) override;
    void onSwitched(bool on) override { sendValue(ADDRESS, on, getNode().addrId); }
};
