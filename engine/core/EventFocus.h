#pragma once

#include "engine/core/Event.h"

namespace engine {

namespace ui {
class Widget;
}

/// The focus moved from one widget to another; either may be null.
class EventFocus : public Event {
public:
    EventFocus(ui::Widget* widgetLoseFocus, ui::Widget* widgetGetFocus);

    ui::Widget* getWidgetGetFocus() const { return m_widgetGetFocus; }
    ui::Widget* getWidgetLoseFocus() const { return m_widgetLoseFocus; }

private:
    ui::Widget* m_widgetGetFocus;
    ui::Widget* m_widgetLoseFocus;
};

} // namespace engine
