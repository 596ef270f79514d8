#pragma once

#include "engine/core/EventCustom.h"
#include "engine/core/Geometry.h"

namespace engine {

/// A wheel was turned, or fingers moved on a touchpad. Goes to the custom listeners of its name.
class EventScroll : public EventCustom {
public:
    static constexpr const char* NAME = "scroll";

    enum class Kind {
        WHEEL,    ///< in whole steps: what scrolls moves on smoothly
        FINGERS,  ///< the content stays below them
        RELEASED, ///< they left the touchpad while they moved: the way is that of a second
    };

    /// `point` is in GL coordinates. `way` is in notches of a wheel, right and down towards the content's end.
    EventScroll(Kind kind, const Vec2& point, const Vec2& way);

    Kind getKind() const { return m_kind; }
    const Vec2& getPoint() const { return m_point; }
    const Vec2& getWay() const { return m_way; }

private:
    Kind m_kind;
    Vec2 m_point;
    Vec2 m_way;
};

} // namespace engine
