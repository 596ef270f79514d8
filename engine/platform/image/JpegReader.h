#pragma once

#include "engine/platform/image/DecodedImage.h"

#include <cstdint>
#include <optional>
#include <span>

namespace engine {

/// Reads JPEG files into I8 or RGB888 pixels.
class JpegReader {
public:
    static std::optional<DecodedImage> read(std::span<const std::uint8_t> data);
};

} // namespace engine
