#pragma once

#include "engine/core/Ref.h"
#include "engine/platform/image/DecodedImage.h"

#include <string>
#include <sys/types.h>

namespace engine {

/// Turns picture files and raw pixels into pixels that a texture can be made of. PNG, JPEG, TIFF, WebP, TGA
/// and the texture containers PVR, PKM, DDS and KTX are told apart by their content; each may be packed with
/// gzip or as CCZ.
///
/// An image is filled by one successful init call. It may be filled on a loading thread and handed over.
class Image : public Ref {
public:
    enum class Format { JPEG, PNG, TIFF, WEBP, PVR, ETC, S3TC, ATITC, TGA, RAW, UNKNOWN };

    /// Finds the file through the resource search paths.
    bool initWithImageFile(const std::string& path);
    /// Takes the path as it stands.
    bool initWithFullPath(const std::string& path);
    /// Decodes an encoded picture; the bytes stay the caller's.
    bool initWithImageData(const unsigned char* data, ssize_t dataLength);
    /// Copies width x height RGBA pixels of 4 bytes, whatever the length and bits per component say.
    bool initWithRawData(const unsigned char* data, ssize_t dataLength, int width, int height, int bitsPerComponent,
                         bool premultiplied);

    /// Writes PNG when ".png" occurs in the path in any case, else JPEG; `toRgb` drops the alpha channel.
    /// Only RGB888 and RGBA8888 pictures can be saved, and the colours of the latter are taken as premultiplied.
    bool saveToFile(const std::string& path, bool toRgb);

    /// The pixels, or the first level where mipmaps had to be decoded in software.
    const std::uint8_t* getData() const { return m_picture.pixels.data(); }
    ssize_t getDataLength() const { return static_cast<ssize_t>(m_picture.dataLength); }
    int getWidth() const { return m_picture.width; }
    int getHeight() const { return m_picture.height; }
    Format getFileType() const { return m_fileType; }
    PixelFormat getRenderFormat() const { return m_picture.format; }
    /// The texture container's levels; none for all other pictures.
    const MipmapInfo* getMipmaps() const { return m_picture.mipmaps.data(); }
    int getMipmapCount() const { return m_picture.mipmapCount; }
    bool hasPremultipliedAlpha() const { return m_picture.premultipliedAlpha; }
    const std::string& getFilePath() const { return m_filePath; }

    bool hasAlpha() const;
    bool isCompressedFormat() const;

    /// Whether PVR files of version 2, which can't tell themselves, hold premultiplied colours.
    /// Set once at start, before anything is loaded.
    static void setPvrAlphaPremultiplied(bool premultiplied) { s_pvrAlphaPremultiplied = premultiplied; }

private:
    DecodedImage m_picture;
    Format m_fileType = Format::UNKNOWN;
    std::string m_filePath;

    static bool s_pvrAlphaPremultiplied;
};

} // namespace engine
