#pragma once

#include "engine/core/Geometry.h"
#include "engine/core/Ref.h"

#include <cstdint>

namespace engine {

/// One finger on the surface, from its first contact until it is lifted, or a press of the mouse's button. The GL view
/// owns it and releases it after the last event of the finger: listeners must not keep it.
class Touch : public Ref {
public:
    enum class DispatchMode {
        ALL_AT_ONCE = 0,
        ONE_BY_ONE = 1,
    };

    /// What hosts call the mouse among their fingers.
    static constexpr std::intptr_t MOUSE_ID = 0;

    explicit Touch(bool isMouse = false) : m_isMouse(isMouse) {}

    /// Whether it is the mouse's, which points more exactly than a finger and never swipes.
    bool isMouse() const { return m_isMouse; }

    /// The slot the GL view gave the finger, 0 to 14. Slots are used again by later fingers.
    int getSlot() const { return m_slot; }

    /// Points in GL coordinates: design points, origin at the bottom left.
    Vec2 getLocation() const;
    Vec2 getPreviousLocation() const;
    Vec2 getDelta() const;

    /// Whether lifting the finger clicks what it lies on. Not any more after a swipe or a scroll, even if it came back.
    bool mayClick() const { return m_mayClick; }
    void forbidClick() { m_mayClick = false; }

    /// Moves the finger; x and y are in view coordinates: design points, origin at the top left.
    void updatePoint(int slot, float x, float y);

private:
    const bool m_isMouse;
    int m_slot = 0;
    bool m_mayClick = true;
    bool m_startPointCaptured = false;
    // In view coordinates.
    Vec2 m_startPoint;
    Vec2 m_point;
    Vec2 m_previousPoint;
};

} // namespace engine
