#include "engine/renderer/PixelFormat.h"

#include <GLES2/gl2.h>
#include <GLES2/gl2ext.h>
#include <array>

namespace engine {
namespace {

constexpr std::uint32_t K_UNUSED = 0xFFFFFFFF;

// In the order of the enumeration, from BGRA8888 on. The engine treats A8 as a format without alpha.
constexpr std::array<PixelFormatInfo, 13> K_PIXEL_FORMATS{{
    {GL_BGRA_EXT, GL_BGRA_EXT, GL_UNSIGNED_BYTE, 32, false, true},
    {GL_RGBA, GL_RGBA, GL_UNSIGNED_BYTE, 32, false, true},
    {GL_RGB, GL_RGB, GL_UNSIGNED_BYTE, 24, false, false},
    {GL_RGB, GL_RGB, GL_UNSIGNED_SHORT_5_6_5, 16, false, false},
    {GL_ALPHA, GL_ALPHA, GL_UNSIGNED_BYTE, 8, false, false},
    {GL_LUMINANCE, GL_LUMINANCE, GL_UNSIGNED_BYTE, 8, false, false},
    {GL_LUMINANCE_ALPHA, GL_LUMINANCE_ALPHA, GL_UNSIGNED_BYTE, 16, false, true},
    {GL_RGBA, GL_RGBA, GL_UNSIGNED_SHORT_4_4_4_4, 16, false, true},
    {GL_RGBA, GL_RGBA, GL_UNSIGNED_SHORT_5_5_5_1, 16, false, true},
    {GL_COMPRESSED_RGB_PVRTC_4BPPV1_IMG, K_UNUSED, K_UNUSED, 4, true, false},
    {GL_COMPRESSED_RGBA_PVRTC_4BPPV1_IMG, K_UNUSED, K_UNUSED, 4, true, true},
    {GL_COMPRESSED_RGB_PVRTC_2BPPV1_IMG, K_UNUSED, K_UNUSED, 2, true, false},
    {GL_COMPRESSED_RGBA_PVRTC_2BPPV1_IMG, K_UNUSED, K_UNUSED, 2, true, true},
}};

} // namespace

const PixelFormatInfo* findPixelFormatInfo(PixelFormat format) {
    if (format < PixelFormat::BGRA8888 || format > PixelFormat::PVRTC2A)
        return nullptr;
    return &K_PIXEL_FORMATS[static_cast<std::size_t>(format) - static_cast<std::size_t>(PixelFormat::BGRA8888)];
}

} // namespace engine
