#pragma once

#include <cstdint>

namespace engine {

/// How the pixels of images and textures are stored. The 16-bit formats are native 16-bit integers.
enum class PixelFormat : std::int32_t {
    NONE = -1,
    AUTO = 0, ///< for textures: keep the image's own format
    BGRA8888 = 1,
    RGBA8888 = 2,
    RGB888 = 3,
    RGB565 = 4,
    A8 = 5,
    I8 = 6,
    AI88 = 7,
    RGBA4444 = 8,
    RGB5A1 = 9,
    PVRTC4 = 10,
    PVRTC4A = 11,
    PVRTC2 = 12,
    PVRTC2A = 13,
    ETC = 14,
    S3TC_DXT1 = 15,
    S3TC_DXT3 = 16,
    S3TC_DXT5 = 17,
    ATC_RGB = 18,
    ATC_EXPLICIT_ALPHA = 19,
    ATC_INTERPOLATED_ALPHA = 20,
};

/// What OpenGL must be told about a format. `format` and `type` have no meaning for compressed ones.
struct PixelFormatInfo {
    std::uint32_t internalFormat;
    std::uint32_t format;
    std::uint32_t type;
    int bitsPerPixel;
    bool compressed;
    bool alpha;
};

/// Null for formats that can't be uploaded: NONE, AUTO and everything above PVRTC2A. Any thread.
const PixelFormatInfo* findPixelFormatInfo(PixelFormat format);

} // namespace engine
