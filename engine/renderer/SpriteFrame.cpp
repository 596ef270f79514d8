#include "engine/renderer/SpriteFrame.h"

#include "engine/core/Director.h"
#include "engine/renderer/Texture2D.h"
#include "engine/renderer/TextureCache.h"

namespace engine {

SpriteFrame* SpriteFrame::createWithTexture(Texture2D* texture, const Rect& rectInPixels, bool rotated,
                                            const Vec2& offsetInPixels, const Size& originalSizeInPixels) {
    auto frame = makeRef<SpriteFrame>();
    frame->initWithTexture(texture, rectInPixels, rotated, offsetInPixels, originalSizeInPixels);
    return frame.autorelease();
}

SpriteFrame::SpriteFrame() = default;

SpriteFrame::~SpriteFrame() = default;

bool SpriteFrame::initWithTexture(Texture2D* texture, const Rect& rectInPixels, bool rotated,
                                  const Vec2& offsetInPixels, const Size& originalSizeInPixels) {
    m_texture = texture;
    setPixelValues(rectInPixels, rotated, offsetInPixels, originalSizeInPixels);
    return true;
}

bool SpriteFrame::initWithTextureFilename(const std::string& filename, const Rect& rectInPixels, bool rotated,
                                          const Vec2& offsetInPixels, const Size& originalSizeInPixels) {
    m_texture = nullptr;
    m_textureFilename = filename;
    setPixelValues(rectInPixels, rotated, offsetInPixels, originalSizeInPixels);
    return true;
}

void SpriteFrame::setPixelValues(const Rect& rect, bool rotated, const Vec2& offset, const Size& originalSize) {
    m_rectInPixels = rect;
    m_rotated = rotated;
    m_offsetInPixels = offset;
    m_originalSizeInPixels = originalSize;

    const float pixelsPerPoint = Director::getInstance()->getContentScaleFactor();
    m_rect = Rect(rect.origin / pixelsPerPoint, rect.size / pixelsPerPoint);
    m_offset = offset / pixelsPerPoint;
    m_originalSize = originalSize / pixelsPerPoint;
}

SpriteFrame* SpriteFrame::clone() const {
    auto frame = makeRef<SpriteFrame>();
    frame->initWithTextureFilename(m_textureFilename, m_rectInPixels, m_rotated, m_offsetInPixels,
                                   m_originalSizeInPixels);
    frame->m_texture = m_texture;
    return frame.autorelease();
}

Texture2D* SpriteFrame::getTexture() const {
    if (!m_texture && !m_textureFilename.empty())
        return Director::getInstance()->getTextureCache()->addImage(m_textureFilename);
    return m_texture.get();
}

void SpriteFrame::setTexture(Texture2D* texture) {
    m_texture = texture;
}

} // namespace engine
