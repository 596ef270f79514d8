#include "engine/core/EventScroll.h"

namespace engine {

EventScroll::EventScroll(Kind kind, const Vec2& point, const Vec2& way)
    : EventCustom(NAME),
      m_kind(kind),
      m_point(point),
      m_way(way) {}

} // namespace engine
