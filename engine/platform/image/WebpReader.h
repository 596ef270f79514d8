#pragma once

#include "engine/platform/image/DecodedImage.h"

#include <cstdint>
#include <optional>
#include <span>

namespace engine {

/// Reads WebP files into RGBA8888 pixels, not premultiplied.
class WebpReader {
public:
    static std::optional<DecodedImage> read(std::span<const std::uint8_t> data);
};

} // namespace engine
