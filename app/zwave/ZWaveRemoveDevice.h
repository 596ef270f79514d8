#pragma once

#include "app/zwave/ZWavePairingPage.h"

/// Takes a device out of a controller's network. Main thread only.
class ZWaveRemoveDevice : public ZWavePairingPage {
public:
    static ZWaveRemoveDevice* create(engine::Size size, unsigned addrId, unsigned homeId);

protected:
    void onNotice(const Json::Value& notice) override;
    void onFinished() override;
    bool isHubBusy() const override { return getState() != State::DONE && getState() != State::WORKING; }
};
