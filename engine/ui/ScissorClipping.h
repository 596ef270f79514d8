#pragma once

#include "engine/core/Geometry.h"
#include "engine/renderer/CustomCommand.h"

namespace engine {
class Renderer;
}

namespace engine::ui {

/// Limits what is drawn between `begin` and `end` to an upright rectangle of the screen. Whoever clips within another
/// clipping gives the intersection.
class ScissorClipping {
public:
    ScissorClipping();

    /// Queues the commands; both at the same global Z. The rectangle is in world points.
    void begin(Renderer* renderer, float globalZOrder, const Rect& clipRect);
    void end(Renderer* renderer, float globalZOrder);

private:
    Rect m_clipRect;
    CustomCommand m_before;
    CustomCommand m_after;

    // What held outside.
    bool m_outerEnabled = false;
    Rect m_outerRect;
};

} // namespace engine::ui
