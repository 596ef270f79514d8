#pragma once

#include "engine/core/Geometry.h"
#include "engine/renderer/CustomCommand.h"

#include <GLES2/gl2.h>

#include <array>

namespace engine {
class Renderer;
}

namespace engine::ui {

/// Limits what is drawn between `begin` and `end` to an upright rectangle of the screen. Within another scissor
/// clipping the caller gives the intersection of both.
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
    std::array<GLint, 4> m_outerBox{}; // in pixels
};

} // namespace engine::ui
