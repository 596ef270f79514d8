#pragma once

#include "engine/platform/image/DecodedImage.h"

#include <cstdint>
#include <optional>
#include <span>

namespace engine {

/// Reads PKM files (ETC1) into RGB888 pixels.
class PkmReader {
public:
    static std::optional<DecodedImage> read(std::span<const std::uint8_t> data);
};

} // namespace engine
