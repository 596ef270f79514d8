#pragma once

#include "app/zwave/ZWaveConfigValue.h"
#include "engine/ui/Layout.h"

#include <json/value.h>

#include <functional>

namespace engine::ui {
class Button;
}

class ItemPopEditBox;
class UIEditCellButton;

/// A parameter of a device, with its help and the control that changes it. Main thread only.
class ZWaveConfigRow : public engine::ui::Layout {
public:
    struct Listener {
        std::function<void(const Json::Value&)> onChanged;
        /// A button that acts while it is held: each press is followed by a release, whatever ends it.
        std::function<void()> onPressed;
        std::function<void()> onReleased;
    };
    static ZWaveConfigRow* create(float width, const ZWaveConfigValue& parameter, const Listener& listener);

    /// As the device reports it. What the user has typed and not submitted yet stays.
    void showValue(const std::string& value);

    void onExit() override;

private:
    bool init(float width, const ZWaveConfigValue& parameter, const Listener& listener);
    using Layout::init;

    float addTitle(float bottom);
    void showHelp() const;
    void addControl();
    void addChoice();
    void addEditBox();
    void addSubmit();
    void addMomentaryButton();
    engine::ui::Button* addButton(const std::string& title, float y);

    void openChoices();
    void choose(std::size_t index);
    void hold();
    void letGo();

    ZWaveConfigValue m_parameter;
    Listener m_listener;
    std::vector<std::string> m_choices; // texts; none when there is nothing to choose
    bool m_isHeld = false;
    bool m_awaitsSubmit = false;

    // Children, null unless the parameter has such a control
    UIEditCellButton* m_choice = nullptr;
    ItemPopEditBox* m_editBox = nullptr;
    engine::ui::Button* m_button = nullptr;
};
