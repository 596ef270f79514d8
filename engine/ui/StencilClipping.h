#pragma once

#include "engine/core/Geometry.h"
#include "engine/core/Mat4.h"
#include "engine/core/RefPtr.h"
#include "engine/renderer/CustomCommand.h"
#include "engine/renderer/GroupCommand.h"

#include <cstdint>

namespace engine {
class DrawNode;
class Renderer;
} // namespace engine

namespace engine::ui {

/// Limits what is drawn between `begin` and `end` to a rectangle, in any position on the screen. Clippings within each
/// other show their intersection; each takes a bit of the stencil buffer.
class StencilClipping {
public:
    StencilClipping();
    ~StencilClipping();

    void setSize(const Size& size);
    void setCameraMask(unsigned short mask);

    /// Queues the commands; both at the same global Z. `transform` leads from the rectangle's space to eye space.
    void begin(Renderer* renderer, float globalZOrder, const Mat4& transform, std::uint32_t flags);
    void end(Renderer* renderer, float globalZOrder);

private:
    RefPtr<DrawNode> m_shape;
    Mat4 m_transform; // of the shape
    GroupCommand m_groupCommand;
    CustomCommand m_beforeShape;
    CustomCommand m_afterShape;
    CustomCommand m_afterContent;
};

} // namespace engine::ui
