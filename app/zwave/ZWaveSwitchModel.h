#pragma once

#include "app/zwave/ZWaveDeviceModel.h"

#include <string>

namespace engine::ui {
class Button;
class ImageView;
} // namespace engine::ui

/// A tile with a picture at the left and two buttons at the right, the upper one to switch on. Main thread only.
class ZWaveSwitchModel : public ZWaveDeviceModel {
protected:
    struct Look {
        float height;
        float pictureY;
        float upperButtonY;
        float lowerButtonY;
    };
    bool init(const Look& look, const std::string& picture, const std::string& onTitle, const std::string& offTitle);

    /// Marks the button of the present state.
    void showButtons(bool isOn);
    virtual void onSwitched(bool on) = 0;

    engine::ui::ImageView* m_picture = nullptr; // a child

private:
    engine::ui::Button* addButton(const std::string& title, float y, bool on);

    // Children
    engine::ui::Button* m_onButton = nullptr;
    engine::ui::Button* m_offButton = nullptr;
};

/// A switch that is either on or off. Main thread only.
class ZWaveBinarySwitchModel : public ZWaveSwitchModel {
protected:
    static constexpr ZWaveAddress ADDRESS{1, BINARY_SWITCH, 0};
    static constexpr Look LOOK{200, 100, 150, 50};

    void loadDevice(const ZWaveData::t_ZWaveDevice& device) override;
    void onReport(const ZWaveReport& report) override;
    virtual void showState(bool isOn) = 0;

private:
    void updateView(const Json::Value& value);
};
