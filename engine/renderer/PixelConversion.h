#pragma once

#include "engine/renderer/PixelFormat.h"

#include <cstddef>
#include <cstdint>
#include <memory>

namespace engine {

/// Pixels after a conversion, or the original ones where none was needed or possible.
struct ConvertedPixels {
    PixelFormat format;
    const std::uint8_t* data; ///< the source's bytes, or those of `buffer`
    std::size_t length;       ///< bytes
    std::unique_ptr<std::uint8_t[]> buffer;
};

/// Turns I8, AI88, RGB888 or RGBA8888 pixels into another format, so that a texture takes less memory. Other formats,
/// conversions to BGRA8888 or a compressed format, and those of opaque pixels to A8 are left out: look at the result's
/// format.
ConvertedPixels convertDataToFormat(const std::uint8_t* data, std::size_t length, PixelFormat originFormat,
                                    PixelFormat format);

} // namespace engine
