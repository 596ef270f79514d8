#pragma once

#include "engine/core/Event.h"

namespace engine {

class EventKeyboard : public Event {
public:
    /// The platform's own number for the key. Those named here are the same everywhere.
    enum class KeyCode : int {
        NONE = 0,
        BACK = 6,
        TAB = 8,
        BACK_TAB = 9,
        MENU = 18,
        LEFT = 26,
        RIGHT = 27,
        UP = 28,
        DOWN = 29,
        ENTER = 35,
        SPACE = 59,
    };

    EventKeyboard(KeyCode keyCode, bool pressed);

    KeyCode getKeyCode() const { return m_keyCode; }

    /// False for the release of the key.
    bool isPressed() const { return m_pressed; }

private:
    KeyCode m_keyCode;
    bool m_pressed;
};

} // namespace engine
