#pragma once

#include "app/net/FrameFormat.h"
#include "app/zwave/ZWaveSwitchModel.h"

/// The tile of a garage door. Main thread only.
class ZWaveModelGarageDoor : public ZWaveBinarySwitchModel {
public:
    static ZWaveModelGarageDoor* create(int deviceId) { return createTile<ZWaveModelGarageDoor>(deviceId); }

    bool init() override;

protected:
    void showState(bool isOpen) override;
    /// The server passes it on to the hub.
    void onSwitched(bool open) override { sendValue(ADDRESS, open, static_cast<unsigned>(SERVER_ADDR_ID)); }
};
