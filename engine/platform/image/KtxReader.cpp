#include "engine/platform/image/KtxReader.h"

#include "engine/platform/image/AtitcDecoder.h"
#include "engine/platform/image/BlockLevels.h"
#include "engine/platform/image/ByteOrder.h"

#include <algorithm>
#include <cstring>

namespace engine {
namespace {

constexpr std::size_t K_HEADER_BYTES = 64;
constexpr std::size_t K_LEVEL_SIZE_FIELD = 4; // stands before each level; the size follows from the format anyway

struct AtcFormat {
    std::uint32_t internalFormat;
    AtitcKind kind;
    PixelFormat pixelFormat;
    std::size_t blockBytes;
};
constexpr AtcFormat K_ATC_FORMATS[] = {
    {0x8C92, AtitcKind::RGB, PixelFormat::ATC_RGB, 8},
    {0x8C93, AtitcKind::EXPLICIT_ALPHA, PixelFormat::ATC_EXPLICIT_ALPHA, 16},
    {0x87EE, AtitcKind::INTERPOLATED_ALPHA, PixelFormat::ATC_INTERPOLATED_ALPHA, 16},
};

const AtcFormat* findAtcFormat(std::uint32_t internalFormat) {
    const auto* found = std::find_if(std::begin(K_ATC_FORMATS), std::end(K_ATC_FORMATS),
                                     [&](const AtcFormat& format) { return format.internalFormat == internalFormat; });
    return found == std::end(K_ATC_FORMATS) ? nullptr : found;
}

std::optional<DecodedImage> keepCompressed(std::span<const std::uint8_t> data, const std::vector<BlockLevel>& levels,
                                           PixelFormat format) {
    DecodedImage image;
    image.pixels = PixelBuffer::allocate(data.size());
    if (!image.pixels)
        return std::nullopt;
    std::memcpy(image.pixels.data(), data.data(), data.size());
    image.dataLength = data.size();
    image.width = levels.front().width;
    image.height = levels.front().height;
    image.format = format;
    for (const BlockLevel& level : levels)
        image.mipmaps[image.mipmapCount++] = {image.pixels.data() + (level.blocks.data() - data.data()),
                                              static_cast<int>(level.blocks.size())};
    return image;
}

} // namespace

std::optional<DecodedImage> KtxReader::read(std::span<const std::uint8_t> data, const TextureSupport& support) {
    if (data.size() < K_HEADER_BYTES + K_LEVEL_SIZE_FIELD)
        return std::nullopt;
    const std::uint32_t width = readLittle32(&data[36]);
    const std::uint32_t height = readLittle32(&data[40]);
    const std::uint32_t levelCount = readLittle32(&data[56]);
    const std::uint32_t keyValueBytes = readLittle32(&data[60]);
    if ((width == 0 && height == 0) || levelCount == 0 ||
        keyValueBytes > data.size() - K_HEADER_BYTES - K_LEVEL_SIZE_FIELD)
        return std::nullopt;

    const AtcFormat* const format = findAtcFormat(readLittle32(&data[28]));
    const auto levelData = data.subspan(K_HEADER_BYTES + keyValueBytes + K_LEVEL_SIZE_FIELD);
    const auto levels = splitBlockLevels(levelData, {.width = std::max(width, 1u),
                                                     .height = std::max(height, 1u),
                                                     .levelCount = levelCount,
                                                     .blockBytes = format ? format->blockBytes : 0,
                                                     .gapBytes = K_LEVEL_SIZE_FIELD});
    if (!levels)
        return std::nullopt;
    if (support.atitc)
        return format ? keepCompressed(levelData, *levels, format->pixelFormat) : std::nullopt;
    return decodeBlockLevels(*levels, [format](const BlockLevel& level, std::uint32_t* pixels) {
        if (format)
            decodeAtitc(level.blocks.data(), pixels, level.width, level.height, format->kind);
    });
}

} // namespace engine
