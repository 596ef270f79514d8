#pragma once

#include "engine/platform/image/DecodedImage.h"

#include <cstdint>
#include <optional>
#include <span>

namespace engine {

/// Reads DDS files (S3TC) into RGBA8888 pixels, mipmap levels included.
class DdsReader {
public:
    static std::optional<DecodedImage> read(std::span<const std::uint8_t> data);
};

} // namespace engine
