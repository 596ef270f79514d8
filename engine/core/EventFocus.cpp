#include "engine/core/EventFocus.h"

namespace engine {

EventFocus::EventFocus(ui::Widget* widgetLoseFocus, ui::Widget* widgetGetFocus)
    : Event(Type::FOCUS),
      m_widgetGetFocus(widgetGetFocus),
      m_widgetLoseFocus(widgetLoseFocus) {}

} // namespace engine
