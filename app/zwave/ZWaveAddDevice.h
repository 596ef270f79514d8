#pragma once

#include "app/net/zwave/ZWaveData.h"
#include "app/zwave/ZWavePairingPage.h"

#include <optional>
#include <set>
#include <vector>

class PopListView;

/// What is known so far of a device that is in.
struct NewDevice {
    unsigned id = 0;
    std::vector<unsigned> classes;
    std::vector<t_ZWaveDeviceTypeGroup> groups; // one, once the user has chosen
};

/// Takes a device into a controller's network, and leads on to its set-up. Main thread only.
class ZWaveAddDevice : public ZWavePairingPage {
public:
    static ZWaveAddDevice* create(engine::Size size, unsigned addrId, unsigned homeId);

    void onEnter() override;
    /// A device that is in gets its set-up in any case.
    void onBack() override;
    void backView() override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

protected:
    void onNotice(const Json::Value& notice) override;
    void onProgress(const Json::Value& progress) override;
    void onFinished() override;
    bool isHubBusy() const override { return !m_isOver; }

private:
    void lookForDevice();
    void takeDevice(unsigned id, std::vector<unsigned> classes);
    void chooseGroup();
    void useGroup(std::ptrdiff_t index);
    void openSetupWhenReady();

    std::set<unsigned> m_knownDevices; // that were there before
    bool m_isAdded = false;            // says the hub
    std::optional<NewDevice> m_device;
    bool m_isOver = false;
};
