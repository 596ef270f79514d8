#pragma once

#include "engine/platform/image/DecodedImage.h"

#include <cstdint>
#include <optional>
#include <span>

namespace engine {

/// Reads TIFF files into premultiplied RGBA8888 pixels. Pixels that can't be decoded stay transparent.
class TiffReader {
public:
    static std::optional<DecodedImage> read(std::span<const std::uint8_t> data);
};

} // namespace engine
