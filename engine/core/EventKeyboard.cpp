#include "engine/core/EventKeyboard.h"

namespace engine {

EventKeyboard::EventKeyboard(KeyCode keyCode, bool pressed)
    : Event(Type::KEYBOARD),
      m_keyCode(keyCode),
      m_pressed(pressed) {}

} // namespace engine
