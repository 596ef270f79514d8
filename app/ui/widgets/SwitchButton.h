#pragma once

#include "engine/ui/Widget.h"

/// An on-off switch made of a knob and a picture for each state. It changes at once. Main thread only.
class SwitchButton : public engine::ui::Widget {
public:
    /// The parts become children, half way up.
    static SwitchButton* create(const engine::Size& size, engine::Node* knob, engine::Node* onPart,
                                engine::Node* offPart);

    void setOn(bool on);
    bool isOn() const { return m_on; }

private:
    void layoutParts();

    bool m_on = false;
    // Children
    engine::Node* m_knob = nullptr;
    engine::Node* m_onPart = nullptr;
    engine::Node* m_offPart = nullptr;
};
