#pragma once

#include "engine/platform/image/PixelBuffer.h"
#include "engine/renderer/MipmapInfo.h"
#include "engine/renderer/PixelFormat.h"

#include <array>

namespace engine {

/// What a reader makes of a file: pixels that are ready to become a texture.
struct DecodedImage {
    static constexpr int K_MAX_MIPMAPS = 16;

    PixelBuffer pixels;         ///< all levels
    std::size_t dataLength = 0; ///< how much of `pixels` counts as the picture's own data
    int width = 0;
    int height = 0;
    PixelFormat format = PixelFormat::NONE;
    bool premultipliedAlpha = true;
    std::array<MipmapInfo, K_MAX_MIPMAPS> mipmaps{}; ///< filled for texture containers only
    int mipmapCount = 0;
};

} // namespace engine
