#pragma once

#include "engine/core/Geometry.h"
#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"
#include "engine/renderer/PixelFormat.h"

#include <GLES2/gl2.h>

#include <optional>
#include <string>
#include <sys/types.h>
#include <unordered_map>

namespace engine {

class GLProgram;
class Image;
class SpriteFrame;
struct FontDefinition;
struct MipmapInfo;

/// A texture of the GL, filled from an image, from raw pixels or with a text in a system font.
///
/// Each init call replaces what the texture held. When one fails, the texture shows nothing and must not be drawn;
/// calling again is fine. Needs the current GL context; main thread only.
class Texture2D : public Ref {
public:
    using PixelFormat = engine::PixelFormat;

    Texture2D();
    ~Texture2D() override;

    /// Converts the pixels to the default format.
    bool initWithImage(Image* image);
    /// `AUTO` keeps the image's own format, and so do images with mipmaps and compressed ones in any case.
    bool initWithImage(Image* image, PixelFormat format);
    /// Rows follow each other without gaps. The size in points always comes from the pixels, whatever `contentSize`.
    bool initWithData(const void* data, ssize_t dataLength, PixelFormat format, int pixelsWide, int pixelsHigh,
                      const Size& contentSize);
    /// Each level has half the sides of the one before.
    bool initWithMipmaps(const MipmapInfo* mipmaps, int count, PixelFormat format, int pixelsWide, int pixelsHigh);
    /// `definition` is in points. False for an empty text.
    bool initWithString(const char* text, const FontDefinition& definition);
    /// Replaces a rectangle of the first level by pixels in the texture's own format.
    bool updateWithData(const void* data, int offsetX, int offsetY, int width, int height);

    /// For a picture that is drawn much smaller than it is: it comes out smooth. To be called after an upload.
    void generateMipmaps();

    /// 0 before the first upload.
    GLuint getName() const { return m_name; }
    int getPixelsWide() const { return m_pixelsWide; }
    int getPixelsHigh() const { return m_pixelsHigh; }
    const Size& getContentSizeInPixels() const { return m_contentSize; }
    /// In points.
    Size getContentSize() const;
    PixelFormat getPixelFormat() const { return m_pixelFormat; }
    unsigned getBitsPerPixelForFormat() const;
    bool hasPremultipliedAlpha() const { return m_hasPremultipliedAlpha; }
    bool hasMipmaps() const { return m_hasMipmaps; }
    /// Largest texture coordinates of the image.
    float getMaxS() const { return m_maxS; }
    float getMaxT() const { return m_maxT; }

    /// The program that draws the texture by itself; each upload sets the plain one.
    GLProgram* getGLProgram() const { return m_glProgram.get(); }
    void setGLProgram(GLProgram* program);

    /// Nearest pixel. Also holds for later uploads.
    void setAliasFiltering();
    /// Linear, as at first.
    void setAntiAliasFiltering();

    /// Insets of the parts that don't stretch, in points: those of one frame, or of the whole texture for null.
    void addSpriteFrameCapInset(SpriteFrame* spriteFrame, const Rect& capInsets);
    bool hasNinePatchInfo() const { return m_ninePatchInfo.has_value(); }
    /// The whole texture's insets for frames without their own. Only with nine-patch info.
    const Rect& getSpriteFrameCapInset(SpriteFrame* spriteFrame) const;

    virtual std::string getDescription() const;

    /// The format that images and texts are converted to from now on; `AUTO` keeps their own.
    static void setDefaultAlphaPixelFormat(PixelFormat format) { s_defaultAlphaPixelFormat = format; }
    static PixelFormat getDefaultAlphaPixelFormat() { return s_defaultAlphaPixelFormat; }

private:
    struct NinePatchInfo {
        Rect capInsetSize;
        std::unordered_map<const SpriteFrame*, Rect> capInsetMap; // frames are only compared
    };

    void setFiltering(bool antialias);
    void applyFiltering(bool mipmaps) const;

    GLuint m_name = 0;
    PixelFormat m_pixelFormat = PixelFormat::AUTO;
    int m_pixelsWide = 0;
    int m_pixelsHigh = 0;
    Size m_contentSize; // pixels
    float m_maxS = 0;
    float m_maxT = 0;
    bool m_hasPremultipliedAlpha = false;
    bool m_hasMipmaps = false;
    bool m_antialiasEnabled = true;
    RefPtr<GLProgram> m_glProgram;
    std::optional<NinePatchInfo> m_ninePatchInfo;

    static PixelFormat s_defaultAlphaPixelFormat;
};

} // namespace engine
