#include "engine/renderer/RenderTexture.h"

#include "engine/core/Configuration.h"
#include "engine/core/Director.h"
#include "engine/platform/FileUtils.h"
#include "engine/renderer/FrameDigest.h"
#include "engine/renderer/Renderer.h"
#include "engine/renderer/Sprite.h"
#include "engine/renderer/Texture2D.h"

#include <GLES2/gl2ext.h>

#include <algorithm>
#include <memory>
#include <new>

namespace engine {

namespace {

constexpr std::size_t BYTES_PER_PIXEL = 4;

GLint getInteger(GLenum name) {
    GLint value = 0;
    glGetIntegerv(name, &value);
    return value;
}

/// Null when there is no memory.
std::unique_ptr<unsigned char[]> allocateZeroed(std::size_t size) {
    return std::unique_ptr<unsigned char[]>(new (std::nothrow) unsigned char[size]());
}

void clearBuffers(GLbitfield flags, const Color4F& color, float depth, int stencil) {
    std::array<GLfloat, 4> oldColor{};
    GLfloat oldDepth = 0;
    GLboolean writesDepth = GL_FALSE;
    glGetFloatv(GL_COLOR_CLEAR_VALUE, oldColor.data());
    glGetFloatv(GL_DEPTH_CLEAR_VALUE, &oldDepth);
    glGetBooleanv(GL_DEPTH_WRITEMASK, &writesDepth);
    const GLint oldStencil = getInteger(GL_STENCIL_CLEAR_VALUE);

    glClearColor(color.r, color.g, color.b, color.a);
    glClearDepthf(depth);
    glClearStencil(stencil);
    glDepthMask(GL_TRUE); // or the depth would stay
    glClear(flags);

    glClearColor(oldColor[0], oldColor[1], oldColor[2], oldColor[3]);
    glClearDepthf(oldDepth);
    glClearStencil(oldStencil);
    glDepthMask(writesDepth);
}

} // namespace

RenderTexture* RenderTexture::create(int width, int height) {
    auto renderTexture = makeRef<RenderTexture>();
    return renderTexture->initWithWidthAndHeight(width, height, PixelFormat::RGBA8888, 0) ? renderTexture.autorelease()
                                                                                          : nullptr;
}

RenderTexture::RenderTexture() = default;

RenderTexture::~RenderTexture() {
    if (m_frameBuffer)
        glDeleteFramebuffers(1, &m_frameBuffer);
    if (m_depthStencilBuffer)
        glDeleteRenderbuffers(1, &m_depthStencilBuffer);
}

bool RenderTexture::initWithWidthAndHeight(int width, int height, PixelFormat format, GLuint depthStencilFormat) {
    const float scale = m_director->getContentScaleFactor();
    const auto pixelsWide = static_cast<int>(static_cast<float>(width) * scale);
    const auto pixelsHigh = static_cast<int>(static_cast<float>(height) * scale);
    if (std::min(pixelsWide, pixelsHigh) < 1 ||
        std::max(pixelsWide, pixelsHigh) > Configuration::getInstance()->getMaxTextureSize())
        return false;
    const std::size_t dataLength = BYTES_PER_PIXEL * pixelsWide * pixelsHigh;
    const auto data = allocateZeroed(dataLength);
    m_texture = makeRef<Texture2D>();
    if (!data || !m_texture->initWithData(data.get(), static_cast<ssize_t>(dataLength), format, pixelsWide, pixelsHigh,
                                          Size(static_cast<float>(pixelsWide), static_cast<float>(pixelsHigh)))) {
        m_texture = nullptr;
        return false;
    }
    m_texture->setAliasFiltering();
    if (!createFrameBuffer(depthStencilFormat))
        return false;

    m_sprite = Sprite::createWithTexture(m_texture);
    m_sprite->setFlippedY(true); // the GL draws from the lowest row up
    m_sprite->setBlendFunc(BlendFunc::ALPHA_PREMULTIPLIED);
    addChild(m_sprite);
    return true;
}

bool RenderTexture::createFrameBuffer(GLuint depthStencilFormat) {
    const GLint oldFrameBuffer = getInteger(GL_FRAMEBUFFER_BINDING);
    const GLint oldRenderBuffer = getInteger(GL_RENDERBUFFER_BINDING);

    glGenFramebuffers(1, &m_frameBuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, m_frameBuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_texture->getName(), 0);
    if (depthStencilFormat) {
        glGenRenderbuffers(1, &m_depthStencilBuffer);
        glBindRenderbuffer(GL_RENDERBUFFER, m_depthStencilBuffer);
        glRenderbufferStorage(GL_RENDERBUFFER, depthStencilFormat, m_texture->getPixelsWide(),
                              m_texture->getPixelsHigh());
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, m_depthStencilBuffer);
        if (depthStencilFormat == GL_DEPTH24_STENCIL8_OES)
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_RENDERBUFFER, m_depthStencilBuffer);
    }
    const bool complete = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;

    glBindRenderbuffer(GL_RENDERBUFFER, oldRenderBuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, oldFrameBuffer);
    return complete;
}

// Queueing

void RenderTexture::queue(CustomCommand& command, void (RenderTexture::*operation)()) {
    command.init(m_globalZOrder);
    command.func = [this, operation] { (this->*operation)(); };
    m_director->getRenderer()->addCommand(&command);
}

void RenderTexture::begin() {
    m_director->pushMatrix(MatrixStackType::PROJECTION);
    m_director->pushMatrix(MatrixStackType::MODEL_VIEW);
    m_outerViewport = Camera::defaultViewport;
    applyProjection();
    const Size& size = m_texture->getContentSizeInPixels();
    Camera::defaultViewport = {0, 0, size.width, size.height}; // lines and letters go to its pixels, not the window's
    m_projection = m_director->getMatrix(MatrixStackType::PROJECTION);
    m_modelView = m_director->getMatrix(MatrixStackType::MODEL_VIEW);

    Renderer* renderer = m_director->getRenderer();
    m_groupCommand.init(m_globalZOrder);
    renderer->addCommand(&m_groupCommand);
    renderer->pushGroup(m_groupCommand.getRenderQueueID());
    queue(m_beginCommand, &RenderTexture::onBegin);
}

void RenderTexture::applyProjection() const {
    // What fills the window is to fill the texture.
    m_director->setProjection(m_director->getProjection());
    const Size window = m_director->getWinSizeInPixels();
    const Size& texture = m_texture->getContentSizeInPixels();
    const float right = texture.width / window.width;
    const float top = texture.height / window.height;
    Mat4 scale;
    Mat4::createOrthographic(-right, right, -top, top, -1, 1, &scale);
    m_director->multiplyMatrix(MatrixStackType::PROJECTION, scale);
}

void RenderTexture::beginWithClear(float r, float g, float b, float a) {
    beginWithClear(r, g, b, a, 0, 0, GL_COLOR_BUFFER_BIT);
}

void RenderTexture::beginWithClear(float r, float g, float b, float a, float depth) {
    beginWithClear(r, g, b, a, depth, 0, GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

void RenderTexture::beginWithClear(float r, float g, float b, float a, float depth, int stencil) {
    beginWithClear(r, g, b, a, depth, stencil, GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

void RenderTexture::beginWithClear(float r, float g, float b, float a, float depth, int stencil, GLbitfield flags) {
    m_clearColor = Color4F(r, g, b, a);
    m_clearDepth = depth;
    m_clearStencil = stencil;
    m_clearFlags = flags;
    begin();
    queue(m_clearCommand, &RenderTexture::onClear);
}

void RenderTexture::end() {
    queue(m_endCommand, &RenderTexture::onEnd);
    m_director->getRenderer()->popGroup();
    Camera::defaultViewport = m_outerViewport;
    m_director->popMatrix(MatrixStackType::PROJECTION);
    m_director->popMatrix(MatrixStackType::MODEL_VIEW);
}

void RenderTexture::clearDepth(float depth) {
    m_clearDepth = depth;
    begin();
    queue(m_clearDepthCommand, &RenderTexture::onClearDepth);
    end();
}

void RenderTexture::clearStencil(int stencil) {
    const GLint oldStencil = getInteger(GL_STENCIL_CLEAR_VALUE);
    glClearStencil(stencil);
    glClear(GL_STENCIL_BUFFER_BIT);
    glClearStencil(oldStencil);
}

bool RenderTexture::saveToFile(const std::string& fileName, Image::Format format, bool isRGBA,
                               const SaveFileCallback& callback) {
    m_saveFileCallback = callback;
    m_saveToFileCommand.init(m_globalZOrder);
    m_saveToFileCommand.func = [this, fullPath = FileUtils::getInstance()->getWritablePath() + fileName, isRGBA] {
        onSaveToFile(fullPath, isRGBA);
    };
    m_director->getRenderer()->addCommand(&m_saveToFileCommand);
    return true;
}

// Drawing

void RenderTexture::onBegin() {
    m_oldProjection = m_director->getMatrix(MatrixStackType::PROJECTION);
    m_oldModelView = m_director->getMatrix(MatrixStackType::MODEL_VIEW);
    m_director->loadMatrix(MatrixStackType::PROJECTION, m_projection);
    m_director->loadMatrix(MatrixStackType::MODEL_VIEW, m_modelView);

    glGetIntegerv(GL_VIEWPORT, m_oldViewport.data());
    glViewport(0, 0, m_texture->getPixelsWide(), m_texture->getPixelsHigh());
    m_oldFrameBuffer = getInteger(GL_FRAMEBUFFER_BINDING);
    glBindFramebuffer(GL_FRAMEBUFFER, m_frameBuffer);
    FrameDigest::noteTextureChange(m_texture->getName()); // who was drawn before this in the frame still shows the old
}

void RenderTexture::onEnd() {
    glBindFramebuffer(GL_FRAMEBUFFER, m_oldFrameBuffer);
    glViewport(m_oldViewport[0], m_oldViewport[1], m_oldViewport[2], m_oldViewport[3]);
    m_director->loadMatrix(MatrixStackType::PROJECTION, m_oldProjection);
    m_director->loadMatrix(MatrixStackType::MODEL_VIEW, m_oldModelView);
}

void RenderTexture::onClear() {
    clearBuffers(m_clearFlags, m_clearColor, m_clearDepth, m_clearStencil);
}

void RenderTexture::onClearDepth() {
    clearBuffers(GL_DEPTH_BUFFER_BIT, m_clearColor, m_clearDepth, m_clearStencil);
}

void RenderTexture::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t parentFlags) {
    if (!m_visible)
        return;
    const std::uint32_t flags = applyParentTransform(parentTransform, parentFlags);
    m_director->pushMatrix(MatrixStackType::MODEL_VIEW, m_modelViewTransform);
    m_sprite->visit(renderer, m_modelViewTransform, flags);
    m_director->popMatrix(MatrixStackType::MODEL_VIEW);
}

// Reading back

RefPtr<Image> RenderTexture::newImage(bool flip) {
    if (!m_texture)
        return nullptr;
    const int width = m_texture->getPixelsWide();
    const int height = m_texture->getPixelsHigh();
    const std::size_t rowLength = BYTES_PER_PIXEL * width;
    const std::size_t length = rowLength * height;
    auto image = makeRef<Image>();
    const auto pixels = allocateZeroed(length);
    if (!pixels)
        return image;
    const GLint oldFrameBuffer = getInteger(GL_FRAMEBUFFER_BINDING);
    glBindFramebuffer(GL_FRAMEBUFFER, m_frameBuffer);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.get());
    glBindFramebuffer(GL_FRAMEBUFFER, oldFrameBuffer);

    if (flip) {
        unsigned char* low = pixels.get();
        unsigned char* high = low + length - rowLength;
        for (; low < high; low += rowLength, high -= rowLength)
            std::swap_ranges(low, low + rowLength, high);
    }
    image->initWithRawData(pixels.get(), static_cast<ssize_t>(length), width, height, 8, false);
    return image;
}

void RenderTexture::onSaveToFile(const std::string& fullPath, bool isRGBA) {
    const RefPtr<RenderTexture> thisTexture = this; // the callback may let it go
    if (const RefPtr<Image> image = newImage(true))
        image->saveToFile(fullPath, !isRGBA);
    if (m_saveFileCallback)
        m_saveFileCallback(this, fullPath);
}

} // namespace engine
