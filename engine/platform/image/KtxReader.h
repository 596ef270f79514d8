#pragma once

#include "engine/platform/image/DecodedImage.h"
#include "engine/platform/image/TextureSupport.h"

#include <cstdint>
#include <optional>
#include <span>

namespace engine {

/// Reads KTX files (ATC). The levels stay compressed where the GPU takes them, else they become RGBA8888.
class KtxReader {
public:
    static std::optional<DecodedImage> read(std::span<const std::uint8_t> data, const TextureSupport& support);
};

} // namespace engine
