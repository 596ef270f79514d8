#pragma once

#include "engine/ui/Layout.h"

#include <string>

namespace engine::ui {
class Slider;
class Text;
} // namespace engine::ui

class ItemSwitchButtonStd;

/// Whether a camera detects something, and below it how easily: from 0 to 10. Main thread only.
class DetectionRow : public engine::ui::Layout {
public:
    static DetectionRow* create(float width, const std::string& title, const std::string& icon, bool on,
                                int sensitivity);

    bool isOn() const;
    int getSensitivity() const;

private:
    void addSlider(int sensitivity);
    void showSensitivity();

    // Children
    ItemSwitchButtonStd* m_switch = nullptr;
    engine::ui::Slider* m_slider = nullptr;
    engine::ui::Text* m_number = nullptr;
};
