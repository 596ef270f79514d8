#pragma once

#include <GLES2/gl2.h>

#include <memory>

namespace engine {

/// The frame buffer that the engine draws into: a colour texture with 24 bits of depth and 8 of stencil.
///
/// A window shows the texture with `drawToScreen`; headless code reads the frame buffer back. Every operation,
/// the destructor too, needs the context that was current at its creation.
class SurfaceRenderer {
public:
    /// Makes a frame buffer without storage and binds it. Null, with a log line, when the GL has none to give.
    static std::unique_ptr<SurfaceRenderer> create();
    ~SurfaceRenderer();

    SurfaceRenderer(const SurfaceRenderer&) = delete;
    SurfaceRenderer& operator=(const SurfaceRenderer&) = delete;

    /// Gives the buffers a size in pixels; the frame buffer is then bound and its picture clear. It keeps its name.
    /// False when the GL can't draw into buffers of that size.
    bool resize(int width, int height);

    /// Makes the frame buffer current, as it must be whenever the engine draws.
    void bind() const;

    /// Fills the frame buffer that is bound now, `width` x `height` pixels, with the picture, opaque. Leaves the
    /// GL's other state as it was, for the engine remembers it.
    void drawToScreen(int width, int height);

    int getBackingWidth() const { return m_backingWidth; }
    int getBackingHeight() const { return m_backingHeight; }
    GLuint getDefaultFramebuffer() const { return m_defaultFramebuffer; }
    GLuint getColorTexture() const { return m_colorTexture; }

private:
    SurfaceRenderer() = default;

    bool createScreenProgram();

    GLuint m_defaultFramebuffer = 0;
    GLuint m_colorTexture = 0;
    GLuint m_depthStencilBuffer = 0;
    int m_backingWidth = 0;
    int m_backingHeight = 0;

    // For drawToScreen, made at its first use.
    GLuint m_screenProgram = 0;
    GLuint m_screenVertexArray = 0;
};

} // namespace engine
