#pragma once

#include "engine/platform/image/DecodedImage.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <vector>

namespace engine {

/// One mipmap level of a texture container, as stored.
struct BlockLevel {
    int width = 0;
    int height = 0;
    std::span<const std::uint8_t> blocks;
};

/// How DDS and KTX files store their levels: 4 x 4 blocks, each side halved from level to level.
struct BlockLevelLayout {
    std::int64_t width = 0;
    std::int64_t height = 0;
    std::uint32_t levelCount = 0; ///< as announced; the levels end with the one of 1 x 1 pixels at the latest
    std::size_t blockBytes = 0;
    std::size_t gapBytes = 0; ///< between two levels
};

/// Cuts the levels out of `data`. Nothing when it is too short for them or the picture is too large.
std::optional<std::vector<BlockLevel>> splitBlockLevels(std::span<const std::uint8_t> data,
                                                        const BlockLevelLayout& layout);

using BlockLevelDecoder = std::function<void(const BlockLevel&, std::uint32_t* pixels)>;

/// Decodes levels into one buffer of RGBA8888 pixels. What the decoder leaves out stays transparent.
std::optional<DecodedImage> decodeBlockLevels(const std::vector<BlockLevel>& levels, const BlockLevelDecoder& decode);

} // namespace engine
