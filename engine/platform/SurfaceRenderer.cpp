#include "engine/platform/SurfaceRenderer.h"

#include "engine/core/Log.h"
#include "engine/renderer/FrameDigest.h"
#include "engine/renderer/GLStateCache.h"

#include <GLES3/gl3.h>

#include <utility>

namespace engine {

namespace {

// One triangle that covers the whole frame buffer; its corners come from the vertex numbers 0 to 2.
constexpr const char* SCREEN_VERTEX_SHADER = R"(#version 300 es
out highp vec2 v_texCoord;
void main() {
    v_texCoord = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;
    gl_Position = vec4(v_texCoord * 2.0 - 1.0, 0.0, 1.0);
}
)";

// Blending in the engine's scenes leaves an alpha below 1, through which a desktop would show.
constexpr const char* SCREEN_FRAGMENT_SHADER = R"(#version 300 es
uniform lowp sampler2D u_picture;
in highp vec2 v_texCoord;
out lowp vec4 color;
void main() {
    color = vec4(texture(u_picture, v_texCoord).rgb, 1.0);
}
)";

/// Switches a capability off for as long as it lives.
class Disabled {
public:
    explicit Disabled(GLenum capability) : m_capability(capability), m_wasEnabled(glIsEnabled(capability)) {
        glDisable(capability);
    }
    ~Disabled() {
        if (m_wasEnabled)
            glEnable(m_capability);
    }
    Disabled(const Disabled&) = delete;
    Disabled& operator=(const Disabled&) = delete;

private:
    GLenum m_capability;
    bool m_wasEnabled;
};

GLuint integerFromGL(GLenum name) {
    GLint value = 0;
    glGetIntegerv(name, &value);
    return static_cast<GLuint>(value);
}

void attachShader(GLuint program, GLenum kind, const char* source) {
    const GLuint shader = glCreateShader(kind);
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    glAttachShader(program, shader);
    glDeleteShader(shader); // lives on as long as the program
}

} // namespace

std::unique_ptr<SurfaceRenderer> SurfaceRenderer::create() {
    std::unique_ptr<SurfaceRenderer> renderer(new SurfaceRenderer);
    glGenFramebuffers(1, &renderer->m_defaultFramebuffer);
    glGenTextures(1, &renderer->m_colorTexture);
    glGenRenderbuffers(1, &renderer->m_depthStencilBuffer);
    if (!renderer->m_defaultFramebuffer || !renderer->m_colorTexture || !renderer->m_depthStencilBuffer) {
        log("Can't create the surface's frame buffer: GL error 0x%04X", glGetError());
        return nullptr;
    }

    renderer->bind();
    GLStateCache::bindTexture2D(renderer->m_colorTexture);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return renderer;
}

SurfaceRenderer::~SurfaceRenderer() {
    glDeleteFramebuffers(1, &m_defaultFramebuffer);
    GLStateCache::deleteTexture(m_colorTexture);
    glDeleteRenderbuffers(1, &m_depthStencilBuffer);
    glDeleteProgram(m_screenProgram);
    glDeleteVertexArrays(1, &m_screenVertexArray);
}

bool SurfaceRenderer::resize(int width, int height) {
    while (glGetError() != GL_NO_ERROR) {
        // Others' errors: what is left below is this operation's.
    }
    bind();
    GLStateCache::bindTexture2D(m_colorTexture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_colorTexture, 0);
    glBindRenderbuffer(GL_RENDERBUFFER, m_depthStencilBuffer);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, m_depthStencilBuffer);

    // A refused size leaves the old storage in place, so the frame buffer may be complete all the same.
    const GLenum error = glGetError();
    if (error != GL_NO_ERROR || glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
        log("The surface can't have %d x %d pixels: GL error 0x%04X", width, height, error);
        m_backingWidth = m_backingHeight = 0;
        return false;
    }
    m_backingWidth = width;
    m_backingHeight = height;

    FrameDigest::noteChange();
    // New storage holds what the memory held before, and a window may show it before the next frame.
    const Disabled scissor(GL_SCISSOR_TEST);
    const GLfloat transparentBlack[4] = {};
    glClearBufferfv(GL_COLOR, 0, transparentBlack);
    return true;
}

void SurfaceRenderer::bind() const {
    glBindFramebuffer(GL_FRAMEBUFFER, m_defaultFramebuffer);
}

bool SurfaceRenderer::createScreenProgram() {
    m_screenProgram = glCreateProgram();
    attachShader(m_screenProgram, GL_VERTEX_SHADER, SCREEN_VERTEX_SHADER);
    attachShader(m_screenProgram, GL_FRAGMENT_SHADER, SCREEN_FRAGMENT_SHADER);
    glLinkProgram(m_screenProgram);
    GLint linked = GL_FALSE;
    glGetProgramiv(m_screenProgram, GL_LINK_STATUS, &linked);
    if (!linked) {
        log("The program that shows the picture doesn't link");
        glDeleteProgram(std::exchange(m_screenProgram, 0));
        return false;
    }
    glGenVertexArrays(1, &m_screenVertexArray);
    return true;
}

void SurfaceRenderer::drawToScreen(int width, int height) {
    if (!m_screenProgram && !createScreenProgram())
        return;

    const GLuint program = integerFromGL(GL_CURRENT_PROGRAM);
    const GLuint vertexArray = integerFromGL(GL_VERTEX_ARRAY_BINDING);
    const GLuint activeTexture = integerFromGL(GL_ACTIVE_TEXTURE);
    GLint viewport[4];
    glGetIntegerv(GL_VIEWPORT, viewport);
    GLboolean colorMask[4];
    glGetBooleanv(GL_COLOR_WRITEMASK, colorMask);
    {
        const Disabled blending(GL_BLEND), culling(GL_CULL_FACE), depthTest(GL_DEPTH_TEST), scissor(GL_SCISSOR_TEST),
            stencilTest(GL_STENCIL_TEST);
        glActiveTexture(GL_TEXTURE0);
        const GLuint texture = integerFromGL(GL_TEXTURE_BINDING_2D);
        glBindTexture(GL_TEXTURE_2D, m_colorTexture);
        glUseProgram(m_screenProgram);
        glBindVertexArray(m_screenVertexArray);
        glViewport(0, 0, width, height);
        glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);

        glDrawArrays(GL_TRIANGLES, 0, 3);

        glBindTexture(GL_TEXTURE_2D, texture);
    }
    glColorMask(colorMask[0], colorMask[1], colorMask[2], colorMask[3]);
    glViewport(viewport[0], viewport[1], viewport[2], viewport[3]);
    glActiveTexture(activeTexture);
    glBindVertexArray(vertexArray);
    glUseProgram(program);
}

} // namespace engine
