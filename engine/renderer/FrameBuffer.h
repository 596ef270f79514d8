#pragma once

#include "engine/core/Ref.h"

#include <GLES2/gl2.h>

#include <cstdint>

namespace engine {

class GLView;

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

    void applyFBO() const;
    /// Leaves the default frame buffer bound.
    void clearFBO() const;

    std::uint8_t getFID() const { return m_fid; }
    int getWidth() const { return m_width; }
    int getHeight() const { return m_height; }
    GLuint getTexture() const { return m_texture; }

private:
    FrameBuffer();

    bool createAttachments();
    bool isDefault() const;

    GLuint m_fbo = 0;
    // Not for the default one, whose view owns them.
    GLuint m_texture = 0;
    GLuint m_depthStencilBuffer = 0;
    int m_width = 0;
    int m_height = 0;
    std::uint8_t m_fid = 0;
};

} // namespace engine
