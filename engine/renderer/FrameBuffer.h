#pragma once

#include "engine/core/Ref.h"

#include <GLES2/gl2.h>

#include <cstdint>
#include <memory>

namespace engine {

class GLView;
class SurfaceRenderer;

/// Something to draw into: the GL view's frame buffer, which is the default one, or a texture.
///
/// All of them are cleared at the start of each frame. Needs the current context; main thread only.
class FrameBuffer : public Ref {
public:
    /// The frame buffer that is bound when this is first called with a view; null without one. Lives as long as the
    /// director holds it.
    static FrameBuffer* getOrCreateDefault(GLView* view);
    /// A texture of that size in pixels, with depth and stencil. Cameras draw into frame buffers in the order of their
    /// ids, and into the default one after those below 127. Null when the GL can't draw into that size.
    static FrameBuffer* create(std::uint8_t id, int width, int height);

    ~FrameBuffer() override;

    /// Does nothing when there is no default frame buffer.
    static void applyDefault();
    static void clearAllFrameBuffers();
    static bool isDefaultAlone();

    void applyFBO() const;
    /// Leaves the default frame buffer bound.
    void clearFBO() const;

    std::uint8_t getFID() const { return m_fid; }
    int getWidth() const;
    int getHeight() const;
    GLuint getTexture() const;

private:
    FrameBuffer(GLuint fbo, std::uint8_t id, std::unique_ptr<SurfaceRenderer> surface);

    const GLuint m_fbo;
    const std::uint8_t m_fid;
    const std::unique_ptr<SurfaceRenderer> m_surface; // null for the default one: its view owns what it needs
};

} // namespace engine
