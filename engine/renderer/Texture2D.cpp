#include "engine/renderer/Texture2D.h"

#include "engine/core/Configuration.h"
#include "engine/core/Data.h"
#include "engine/core/Director.h"
#include "engine/core/Log.h"
#include "engine/core/StringUtils.h"
#include "engine/platform/Device.h"
#include "engine/platform/Image.h"
#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/FontDefinition.h"
#include "engine/renderer/FrameDigest.h"
#include "engine/renderer/GLProgram.h"
#include "engine/renderer/GLProgramCache.h"
#include "engine/renderer/GLStateCache.h"
#include "engine/renderer/MipmapInfo.h"
#include "engine/renderer/PixelConversion.h"

#include <algorithm>

namespace engine {
namespace {

bool supportsCompressedTextures() {
    const Configuration* configuration = Configuration::getInstance();
    return configuration->supportsPVRTC() || configuration->supportsETC1() || configuration->supportsS3TC() ||
           configuration->supportsATITC();
}

/// Whether every level brings as many bytes as the GL is going to read.
bool areLevelsComplete(const MipmapInfo* mipmaps, int count, const PixelFormatInfo& info, int width, int height) {
    for (int level = 0; level < count; ++level) {
        const std::int64_t size = std::int64_t{width} * height * (info.bitsPerPixel / 8);
        if (!mipmaps[level].address || mipmaps[level].length < size)
            return false;
        width = std::max(width / 2, 1);
        height = std::max(height / 2, 1);
    }
    return true;
}

/// Rows come without gaps, so the GL may assume no more than their length allows.
void setUnpackAlignment(std::int64_t bytesPerRow) {
    const int alignment = bytesPerRow % 8 == 0 ? 8 : bytesPerRow % 4 == 0 ? 4 : bytesPerRow % 2 == 0 ? 2 : 1;
    glPixelStorei(GL_UNPACK_ALIGNMENT, alignment);
}

void forgetErrors() {
    while (glGetError() != GL_NO_ERROR) {
    }
}

/// The alignments' numbers are the halves of `Device::TextAlign`.
Device::TextAlign deviceAlignment(const FontDefinition& definition) {
    static constexpr int HORIZONTAL[] = {1, 3, 2};
    static constexpr int VERTICAL[] = {1, 3, 2};
    return static_cast<Device::TextAlign>(VERTICAL[static_cast<int>(definition.verticalAlignment)] << 4 |
                                          HORIZONTAL[static_cast<int>(definition.alignment)]);
}

} // namespace

Texture2D::PixelFormat Texture2D::s_defaultAlphaPixelFormat = PixelFormat::AUTO;

Texture2D::Texture2D() = default;

Texture2D::~Texture2D() {
    if (m_name != 0)
        GLStateCache::deleteTexture(m_name);
}

bool Texture2D::initWithImage(Image* image) {
    return initWithImage(image, s_defaultAlphaPixelFormat);
}

bool Texture2D::initWithImage(Image* image, PixelFormat format) {
    const int maxSize = Configuration::getInstance()->getMaxTextureSize();
    if (!image || image->getWidth() > maxSize || image->getHeight() > maxSize)
        return false;
    const PixelFormat imageFormat = image->getRenderFormat();
    if (image->getMipmapCount() > 1) {
        return initWithMipmaps(image->getMipmaps(), image->getMipmapCount(), imageFormat, image->getWidth(),
                               image->getHeight());
    }
    if (image->isCompressedFormat() || format == PixelFormat::AUTO || format == PixelFormat::NONE)
        format = imageFormat;
    const ConvertedPixels pixels =
        convertDataToFormat(image->getData(), static_cast<std::size_t>(image->getDataLength()), imageFormat, format);
    if (!initWithData(pixels.data, static_cast<ssize_t>(pixels.length), pixels.format, image->getWidth(),
                      image->getHeight(), Size()))
        return false;
    m_hasPremultipliedAlpha = !image->isCompressedFormat() && image->hasPremultipliedAlpha();
    return true;
}

bool Texture2D::initWithData(const void* data, ssize_t dataLength, PixelFormat format, int pixelsWide, int pixelsHigh,
                             const Size&) {
    const MipmapInfo level{static_cast<const std::uint8_t*>(data), static_cast<int>(dataLength)};
    return initWithMipmaps(&level, 1, format, pixelsWide, pixelsHigh);
}

bool Texture2D::initWithMipmaps(const MipmapInfo* mipmaps, int count, PixelFormat format, int pixelsWide,
                                int pixelsHigh) {
    const PixelFormatInfo* info = findPixelFormatInfo(format);
    if (count < 1 || !info)
        return false;
    if (info->compressed ? !supportsCompressedTextures()
                         : !areLevelsComplete(mipmaps, count, *info, pixelsWide, pixelsHigh))
        return false;

    if (m_name != 0)
        GLStateCache::deleteTexture(m_name);
    forgetErrors(); // of others, which would be taken for ours
    setUnpackAlignment(count == 1 && !info->compressed ? std::int64_t{pixelsWide} * info->bitsPerPixel / 8 : 1);
    glGenTextures(1, &m_name);
    FrameDigest::noteTextureChange(m_name);
    GLStateCache::bindTexture2D(m_name);
    applyFiltering(count > 1);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    if (const GLenum error = glGetError(); error != GL_NO_ERROR)
        log("OpenGL error 0x%04X in %s %s %d\n", error, "Texture2D.cpp", __FUNCTION__, __LINE__);

    int width = pixelsWide;
    int height = pixelsHigh;
    for (int level = 0; level < count; ++level) {
        const MipmapInfo& mipmap = mipmaps[level];
        if (info->compressed) {
            glCompressedTexImage2D(GL_TEXTURE_2D, level, info->internalFormat, width, height, 0, mipmap.length,
                                   mipmap.address);
        } else {
            glTexImage2D(GL_TEXTURE_2D, level, static_cast<GLint>(info->internalFormat), width, height, 0, info->format,
                         info->type, mipmap.address);
        }
        if (glGetError() != GL_NO_ERROR)
            return false;
        width = std::max(width / 2, 1);
        height = std::max(height / 2, 1);
    }

    m_contentSize = Size(static_cast<float>(pixelsWide), static_cast<float>(pixelsHigh));
    m_pixelsWide = pixelsWide;
    m_pixelsHigh = pixelsHigh;
    m_pixelFormat = format;
    m_maxS = m_maxT = 1;
    m_hasPremultipliedAlpha = false;
    m_hasMipmaps = count > 1;
    setGLProgram(GLProgramCache::getInstance()->getGLProgram(BuiltInProgram::POSITION_TEXTURE));
    return true;
}

bool Texture2D::initWithString(const char* text, const FontDefinition& definition) {
    if (!text || !*text)
        return false;
    const float scale = Director::getInstance()->getContentScaleFactor();
    FontDefinition inPixels = definition;
    inPixels.fontSize = static_cast<int>(static_cast<float>(definition.fontSize) * scale);
    inPixels.dimensions = definition.dimensions * scale;
    inPixels.stroke.size *= scale;
    inPixels.shadow.enabled = false;

    int width = 0;
    int height = 0;
    bool premultiplied = false;
    const Data bitmap =
        Device::renderTextToBitmap(text, inPixels, deviceAlignment(definition), width, height, premultiplied);
    if (bitmap.isNull())
        return false;
    const PixelFormat format =
        s_defaultAlphaPixelFormat == PixelFormat::AUTO ? PixelFormat::RGBA8888 : s_defaultAlphaPixelFormat;
    const ConvertedPixels pixels = convertDataToFormat(bitmap.getBytes(), static_cast<std::size_t>(bitmap.getSize()),
                                                       PixelFormat::RGBA8888, format);
    if (!initWithData(pixels.data, static_cast<ssize_t>(pixels.length), pixels.format, width, height, Size()))
        return false;
    m_hasPremultipliedAlpha = premultiplied;
    return true;
}

bool Texture2D::updateWithData(const void* data, int offsetX, int offsetY, int width, int height) {
    const PixelFormatInfo* info = findPixelFormatInfo(m_pixelFormat);
    if (m_name == 0 || !info)
        return false;
    FrameDigest::noteTextureChange(m_name);
    GLStateCache::bindTexture2D(m_name);
    setUnpackAlignment(std::int64_t{width} * info->bitsPerPixel / 8);
    glTexSubImage2D(GL_TEXTURE_2D, 0, offsetX, offsetY, width, height, info->format, info->type, data);
    return true;
}

Size Texture2D::getContentSize() const {
    const float scale = Director::getInstance()->getContentScaleFactor();
    return Size(m_contentSize.width / scale, m_contentSize.height / scale);
}

unsigned Texture2D::getBitsPerPixelForFormat() const {
    const PixelFormatInfo* info = findPixelFormatInfo(m_pixelFormat);
    return info ? static_cast<unsigned>(info->bitsPerPixel) : 0;
}

void Texture2D::setGLProgram(GLProgram* program) {
    m_glProgram = program;
}

void Texture2D::generateMipmaps() {
    if (m_name == 0 || m_hasMipmaps)
        return;
    GLStateCache::bindTexture2D(m_name);
    glGenerateMipmap(GL_TEXTURE_2D);
    m_hasMipmaps = true;
    applyFiltering(true);
    FrameDigest::noteTextureChange(m_name);
}

void Texture2D::setAliasFiltering() {
    setFiltering(false);
}

void Texture2D::setAntiAliasFiltering() {
    setFiltering(true);
}

void Texture2D::setFiltering(bool antialias) {
    if (m_antialiasEnabled == antialias)
        return;
    m_antialiasEnabled = antialias;
    FrameDigest::noteTextureChange(m_name);
    if (m_name != 0) {
        GLStateCache::bindTexture2D(m_name);
        applyFiltering(m_hasMipmaps);
    }
}

/// For the texture that is bound.
void Texture2D::applyFiltering(bool mipmaps) const {
    const GLint nearest = mipmaps ? GL_NEAREST_MIPMAP_NEAREST : GL_NEAREST;
    const GLint linear = mipmaps ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, m_antialiasEnabled ? linear : nearest);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, m_antialiasEnabled ? GL_LINEAR : GL_NEAREST);
}

void Texture2D::addSpriteFrameCapInset(SpriteFrame* spriteFrame, const Rect& capInsets) {
    if (!m_ninePatchInfo)
        m_ninePatchInfo.emplace();
    if (spriteFrame)
        m_ninePatchInfo->capInsetMap[spriteFrame] = capInsets;
    else
        m_ninePatchInfo->capInsetSize = capInsets;
}

const Rect& Texture2D::getSpriteFrameCapInset(SpriteFrame* spriteFrame) const {
    const auto found = m_ninePatchInfo->capInsetMap.find(spriteFrame);
    return found != m_ninePatchInfo->capInsetMap.end() ? found->second : m_ninePatchInfo->capInsetSize;
}

std::string Texture2D::getDescription() const {
    return StringUtils::format("<Texture2D | Name = %u | Dimensions = %d x %d | Coordinates = (%.2f, %.2f)>", m_name,
                               m_pixelsWide, m_pixelsHigh, m_maxS, m_maxT);
}

} // namespace engine
