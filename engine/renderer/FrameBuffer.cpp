#include "engine/renderer/FrameBuffer.h"

#include "engine/core/RefPtr.h"
#include "engine/platform/SurfaceRenderer.h"

#include <utility>
#include <vector>

namespace engine {

namespace {

std::vector<FrameBuffer*> s_frameBuffers; // all that live
FrameBuffer* s_defaultFrameBuffer = nullptr;

} // namespace

FrameBuffer* FrameBuffer::getOrCreateDefault(GLView* view) {
    if (!s_defaultFrameBuffer && view) {
        GLint bound = 0;
        glGetIntegerv(GL_FRAMEBUFFER_BINDING, &bound);
        s_defaultFrameBuffer = RefPtr<FrameBuffer>::adopt(new FrameBuffer(bound, 0, nullptr)).autorelease();
    }
    return s_defaultFrameBuffer;
}

FrameBuffer* FrameBuffer::create(std::uint8_t id, int width, int height) {
    auto surface = SurfaceRenderer::create();
    const bool complete = surface && surface->resize(width, height);
    applyDefault();
    if (!complete)
        return nullptr;
    const GLuint fbo = surface->getDefaultFramebuffer();
    return RefPtr<FrameBuffer>::adopt(new FrameBuffer(fbo, id, std::move(surface))).autorelease();
}

FrameBuffer::FrameBuffer(GLuint fbo, std::uint8_t id, std::unique_ptr<SurfaceRenderer> surface)
    : m_fbo(fbo),
      m_fid(id),
      m_surface(std::move(surface)) {
    s_frameBuffers.push_back(this);
}

FrameBuffer::~FrameBuffer() {
    std::erase(s_frameBuffers, this);
    if (this == s_defaultFrameBuffer)
        s_defaultFrameBuffer = nullptr;
}

void FrameBuffer::applyDefault() {
    if (s_defaultFrameBuffer)
        s_defaultFrameBuffer->applyFBO();
}

bool FrameBuffer::isDefaultAlone() {
    return s_frameBuffers.size() == 1 && s_frameBuffers.front() == s_defaultFrameBuffer;
}

void FrameBuffer::clearAllFrameBuffers() {
    for (const FrameBuffer* frameBuffer : s_frameBuffers)
        frameBuffer->clearFBO();
}

void FrameBuffer::applyFBO() const {
    glBindFramebuffer(GL_FRAMEBUFFER, m_fbo);
}

void FrameBuffer::clearFBO() const {
    applyFBO();
    glDepthMask(GL_TRUE); // or the depth would stay
    glClearColor(0, 0, 0, 1);
    glClearDepthf(1);
    glClearStencil(0);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    glDepthMask(GL_FALSE);
    if (s_defaultFrameBuffer)
        s_defaultFrameBuffer->applyFBO();
}

int FrameBuffer::getWidth() const {
    return m_surface ? m_surface->getBackingWidth() : 0;
}

int FrameBuffer::getHeight() const {
    return m_surface ? m_surface->getBackingHeight() : 0;
}

GLuint FrameBuffer::getTexture() const {
    return m_surface ? m_surface->getColorTexture() : 0;
}

} // namespace engine
