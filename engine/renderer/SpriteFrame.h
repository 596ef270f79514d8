#pragma once

#include "engine/core/Clonable.h"
#include "engine/core/Geometry.h"
#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"

#include <string>

namespace engine {

class Texture2D;

/// An image that is part of a texture. Its transparent edges may have been trimmed off, and it may lie there turned by
/// 90 degrees.
class SpriteFrame : public Ref, public Clonable {
public:
    /// `offsetInPixels` leads from the centre of the original image to that of the trimmed one.
    static SpriteFrame* createWithTexture(Texture2D* texture, const Rect& rectInPixels, bool rotated,
                                          const Vec2& offsetInPixels, const Size& originalSizeInPixels);

    SpriteFrame();
    ~SpriteFrame() override;

    bool initWithTexture(Texture2D* texture, const Rect& rectInPixels, bool rotated, const Vec2& offsetInPixels,
                         const Size& originalSizeInPixels);
    /// The file is loaded when the texture is first asked for.
    bool initWithTextureFilename(const std::string& filename, const Rect& rectInPixels, bool rotated,
                                 const Vec2& offsetInPixels, const Size& originalSizeInPixels);
    SpriteFrame* clone() const override;

    /// Null when there is none, or its file can't be loaded.
    Texture2D* getTexture() const;
    void setTexture(Texture2D* texture);

    /// Its size is that of the image the right way up, also in a frame that is stored turned.
    const Rect& getRect() const { return m_rect; }
    const Rect& getRectInPixels() const { return m_rectInPixels; }
    bool isRotated() const { return m_rotated; }
    const Vec2& getOffset() const { return m_offset; }
    const Vec2& getOffsetInPixels() const { return m_offsetInPixels; }
    const Size& getOriginalSize() const { return m_originalSize; }
    const Size& getOriginalSizeInPixels() const { return m_originalSizeInPixels; }

private:
    void setPixelValues(const Rect& rect, bool rotated, const Vec2& offset, const Size& originalSize);

    RefPtr<Texture2D> m_texture;
    std::string m_textureFilename;
    bool m_rotated = false;

    // In points.
    Rect m_rect;
    Vec2 m_offset;
    Size m_originalSize;

    Rect m_rectInPixels;
    Vec2 m_offsetInPixels;
    Size m_originalSizeInPixels;
};

} // namespace engine
