#pragma once

#include <cstdint>

namespace engine {

struct Mat4;

/// What a node asks the renderer to draw.
///
/// A command is a member of whoever queues it, is filled anew in each frame, and must live until the frame is drawn.
class RenderCommand {
public:
    enum class Type { NONE = 0, QUAD = 1, CUSTOM = 2, BATCH = 3, GROUP = 4, TRIANGLES = 7 };

    virtual ~RenderCommand() = default;

    /// Takes the node's global Z order, its model-view transform and the flags of its visit.
    void init(float globalOrder, const Mat4& modelView, std::uint32_t flags);

    /// Notes all that decides about its pixels, see `FrameDigest`.
    virtual void describe() const {}

    Type getType() const { return m_type; }
    /// Commands below 0 draw before those at 0, which keep the order of the visit; those above 0 draw last.
    float getGlobalOrder() const { return m_globalOrder; }

    /// Whether it must not share a draw call with its neighbours.
    bool isSkipBatching() const { return m_skipBatching; }
    void setSkipBatching(bool skipBatching) { m_skipBatching = skipBatching; }

    bool is3D() const { return m_is3D; }
    /// Transparent 3D commands draw after the opaque ones, from far to near.
    bool isTransparent() const { return m_transparent; }
    void setTransparent(bool transparent) { m_transparent = transparent; }
    /// Distance in front of the visiting camera; only for 3D commands.
    float getDepth() const { return m_depth; }

protected:
    explicit RenderCommand(Type type) : m_type(type) {}

    float m_globalOrder = 0;

private:
    Type m_type;
    bool m_transparent = true;
    bool m_skipBatching = false;
    bool m_is3D = false;
    float m_depth = 0;
};

} // namespace engine
