#include "engine/platform/image/BlockLevels.h"

#include <algorithm>

namespace engine {

std::optional<std::vector<BlockLevel>> splitBlockLevels(std::span<const std::uint8_t> data,
                                                        const BlockLevelLayout& layout) {
    if (layout.levelCount > DecodedImage::K_MAX_MIPMAPS || !PixelBuffer::pixelBytes(layout.width, layout.height, 4))
        return std::nullopt;

    std::vector<BlockLevel> levels;
    int width = static_cast<int>(layout.width);
    int height = static_cast<int>(layout.height);
    for (;;) {
        const auto columns = static_cast<std::size_t>((width + 3) / 4);
        const auto rows = static_cast<std::size_t>((height + 3) / 4);
        const std::size_t levelBytes = columns * rows * layout.blockBytes;
        if (levelBytes > data.size())
            return std::nullopt;
        levels.push_back({width, height, data.first(levelBytes)});

        if (levels.size() >= layout.levelCount || (width == 1 && height == 1))
            return levels;
        if (levelBytes + layout.gapBytes > data.size())
            return std::nullopt;
        data = data.subspan(levelBytes + layout.gapBytes);
        width = std::max(width / 2, 1);
        height = std::max(height / 2, 1);
    }
}

std::optional<DecodedImage> decodeBlockLevels(const std::vector<BlockLevel>& levels, const BlockLevelDecoder& decode) {
    const auto pixelBytes = [](const BlockLevel& level) {
        return static_cast<std::size_t>(level.width) * static_cast<std::size_t>(level.height) * 4;
    };
    std::size_t total = 0;
    for (const BlockLevel& level : levels)
        total += pixelBytes(level);

    DecodedImage image;
    image.pixels = PixelBuffer::allocateZeroed(total);
    if (!image.pixels)
        return std::nullopt;
    image.dataLength = total;
    image.width = levels.front().width;
    image.height = levels.front().height;
    image.format = PixelFormat::RGBA8888;

    std::uint8_t* target = image.pixels.data();
    for (const BlockLevel& level : levels) {
        decode(level, reinterpret_cast<std::uint32_t*>(target));
        image.mipmaps[image.mipmapCount++] = {target, static_cast<int>(pixelBytes(level))};
        target += pixelBytes(level);
    }
    return image;
}

} // namespace engine
