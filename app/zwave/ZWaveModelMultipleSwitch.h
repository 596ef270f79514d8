#pragma once

#include "app/zwave/ZWaveSwitchModel.h"
#include "engine/ui/Slider.h"

/// The tile of a dimmer. Its sliders count from the brightest level down. Main thread only.
class ZWaveModelMultipleSwitch : public ZWaveSwitchModel {
public:
    static ZWaveModelMultipleSwitch* create(int deviceId) { return createTile<ZWaveModelMultipleSwitch>(deviceId); }

    bool init() override;

protected:
    void loadDevice(const ZWaveData::t_ZWaveDevice& device) override;
    void onReport(const ZWaveReport& report) override;
    void onSwitched(bool on) override;

private:
    engine::ui::Slider* addSlider(const std::string& track, const std::string& thumb);
    void updateView(const Json::Value& value);
    void onControlMoved(engine::ui::Slider::EventType type);
    void switchOn();
    void switchOff();
    void sendLevel(int level);
    /// Lets the display slider walk to the level asked for, until the device reports one.
    void falseMove();

    int m_level = 0; // as last reported
    bool m_isControlHeld = false;
    int m_savedPercent = 99; // where the slider stood when it was switched off; 99 for nowhere

    // Children
    engine::ui::Slider* m_controlSlider = nullptr;
    engine::ui::Slider* m_displaySlider = nullptr; // on top, not to be touched
};
