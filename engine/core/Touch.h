#pragma once

#include "engine/core/Geometry.h"
#include "engine/core/Ref.h"

namespace engine {

/// One finger on the surface, from its first contact until it is lifted. The GL view owns it
/// and releases it after the last event of the finger: listeners must not keep it.
class Touch : public Ref {
public:
    enum class DispatchMode {
        ALL_AT_ONCE = 0,
        ONE_BY_ONE = 1,
    };

    /// The slot the GL view gave the finger, 0 to 14. Slots are used again by later fingers.
    int getSlot() const { return m_slot; }

    /// Points in GL coordinates: design points, origin at the bottom left.
    Vec2 getLocation() const;
    Vec2 getPreviousLocation() const;
    Vec2 getDelta() const;

    /// Moves the finger; x and y are in view coordinates: design points, origin at the top left.
    void updatePoint(int slot, float x, float y);

private:
    int m_slot = 0;
    bool m_startPointCaptured = false;
    // In view coordinates.
    Vec2 m_startPoint;
    Vec2 m_point;
    Vec2 m_previousPoint;
};

} // namespace engine
