#include "engine/platform/image/PvrReader.h"

#include "engine/platform/image/BlockLevels.h"
#include "engine/platform/image/ByteOrder.h"
#include "engine/platform/image/Etc1Decoder.h"
#include "engine/platform/image/PvrtcDecoder.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace engine {
namespace {

constexpr std::size_t K_HEADER_BYTES = 52;
constexpr std::uint32_t K_VERSION2_TAG = 0x21525650; // "PVR!"
constexpr std::uint32_t K_VERSION3 = 0x03525650;     // "PVR", 3

template <typename Key>
struct FormatEntry {
    Key key;
    PixelFormat format;
};

constexpr FormatEntry<std::uint8_t> PVR_V2_FORMAT_TABLE[] = {
    {0x10, PixelFormat::RGBA4444}, {0x11, PixelFormat::RGB5A1},  {0x12, PixelFormat::RGBA8888},
    {0x13, PixelFormat::RGB565},   {0x15, PixelFormat::RGB888},  {0x16, PixelFormat::I8},
    {0x17, PixelFormat::AI88},     {0x18, PixelFormat::PVRTC2A}, {0x19, PixelFormat::PVRTC4A},
    {0x1A, PixelFormat::BGRA8888}, {0x1B, PixelFormat::A8},
};

// The low half names the channels in letters ("rgba"), the high half has the bits of each. Small numbers are
// compressed formats.
constexpr FormatEntry<std::uint64_t> PVR_V3_FORMAT_TABLE[] = {
    {0x0808080861726762, PixelFormat::BGRA8888},
    {0x0808080861626772, PixelFormat::RGBA8888},
    {0x0404040461626772, PixelFormat::RGBA4444},
    {0x0105050561626772, PixelFormat::RGB5A1},
    {0x0005060500626772, PixelFormat::RGB565},
    {0x0008080800626772, PixelFormat::RGB888},
    {0x0000000800000061, PixelFormat::A8},
    {0x000000080000006C, PixelFormat::I8},
    {0x000008080000616C, PixelFormat::AI88},
    {0, PixelFormat::PVRTC2},
    {1, PixelFormat::PVRTC2A},
    {2, PixelFormat::PVRTC4},
    {3, PixelFormat::PVRTC4A},
    {6, PixelFormat::ETC},
};

template <typename Key, std::size_t size>
PixelFormat findFormat(const FormatEntry<Key> (&table)[size], Key key) {
    for (const auto& entry : table)
        if (entry.key == key)
            return entry.format;
    return PixelFormat::NONE;
}

/// What both versions' headers say about the picture.
struct PvrHeader {
    PixelFormat format = PixelFormat::NONE;
    std::uint32_t width = 0;
    std::uint32_t height = 0;
    bool premultiplied = true; // in version 3 whatever its flag says
    std::span<const std::uint8_t> pixelData;
    // Version 2 gives the levels' bytes, version 3 their number.
    std::optional<std::size_t> levelsBytes;
    std::uint32_t levelCount = 0;
};

std::optional<PvrHeader> readPvrV2(std::span<const std::uint8_t> data, const TextureSupport& support,
                                   bool premultiplied) {
    if (data.size() < K_HEADER_BYTES || readLittle32(&data[44]) != K_VERSION2_TAG)
        return std::nullopt;
    PvrHeader header;
    header.format = findFormat(PVR_V2_FORMAT_TABLE, data[16]);
    header.height = readLittle32(&data[4]);
    header.width = readLittle32(&data[8]);
    header.premultiplied = premultiplied;
    header.pixelData = data.subspan(K_HEADER_BYTES);
    header.levelsBytes = readLittle32(&data[20]);
    if (!support.nonPowerOfTwo && !(std::has_single_bit(header.width) && std::has_single_bit(header.height)))
        return std::nullopt;
    return header;
}

std::optional<PvrHeader> readPvrV3(std::span<const std::uint8_t> data) {
    if (data.size() < K_HEADER_BYTES || readLittle32(&data[0]) != K_VERSION3)
        return std::nullopt;
    const std::uint32_t metadataBytes = readLittle32(&data[48]);
    if (metadataBytes > data.size() - K_HEADER_BYTES)
        return std::nullopt;
    PvrHeader header;
    header.format = findFormat(PVR_V3_FORMAT_TABLE, readLittle64(&data[8]));
    header.height = readLittle32(&data[24]);
    header.width = readLittle32(&data[28]);
    header.pixelData = data.subspan(K_HEADER_BYTES + metadataBytes);
    header.levelCount = std::max(readLittle32(&data[44]), 1u);
    return header;
}

bool isTwoBitPvrtc(PixelFormat format) {
    return format == PixelFormat::PVRTC2 || format == PixelFormat::PVRTC2A;
}
bool isPvrtc(PixelFormat format) {
    return format >= PixelFormat::PVRTC4 && format <= PixelFormat::PVRTC2A;
}

PixelFormat pixelFormatForDevice(PixelFormat format, const TextureSupport& support) {
    if (isPvrtc(format) && !support.pvrtc)
        return PixelFormat::RGBA8888;
    if (format == PixelFormat::ETC)
        return PixelFormat::RGB888;
    return format;
}

std::size_t storedBytes(PixelFormat format, int width, int height) {
    if (isPvrtc(format))
        return pvrtcBytes(width, height, isTwoBitPvrtc(format));
    if (format == PixelFormat::ETC)
        return etc1Bytes(width, height);
    const auto pixelBytes = static_cast<std::size_t>(findPixelFormatInfo(format)->bitsPerPixel) / 8;
    return static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * pixelBytes;
}

/// Nothing when a level is short or there are more than an image can have.
std::optional<std::vector<BlockLevel>> splitLevels(const PvrHeader& header) {
    std::vector<BlockLevel> levels;
    auto rest = header.pixelData;
    if (header.levelsBytes) {
        if (*header.levelsBytes == 0 || *header.levelsBytes > rest.size())
            return std::nullopt;
        rest = rest.first(*header.levelsBytes);
    }
    int width = static_cast<int>(header.width);
    int height = static_cast<int>(header.height);
    while (header.levelsBytes ? !rest.empty() : levels.size() < header.levelCount) {
        const std::size_t bytes = storedBytes(header.format, width, height);
        if (levels.size() == DecodedImage::K_MAX_MIPMAPS || bytes > rest.size())
            return std::nullopt;
        levels.push_back({width, height, rest.first(bytes)});
        rest = rest.subspan(bytes);
        width = std::max(width / 2, 1);
        height = std::max(height / 2, 1);
    }
    return levels;
}

bool keepLevels(const PvrHeader& header, const std::vector<BlockLevel>& levels, DecodedImage& image) {
    image.pixels = PixelBuffer::allocate(header.pixelData.size());
    if (!image.pixels)
        return false;
    std::memcpy(image.pixels.data(), header.pixelData.data(), header.pixelData.size());
    image.dataLength = header.pixelData.size();
    const std::uint8_t* address = image.pixels.data();
    for (const BlockLevel& level : levels) {
        image.mipmaps[image.mipmapCount++] = {address, static_cast<int>(level.blocks.size())};
        address += level.blocks.size();
    }
    return true;
}

void decodeLevel(const BlockLevel& level, PixelFormat format, std::uint8_t* pixels) {
    if (isPvrtc(format))
        return decompressPvrtc(level.blocks.data(), level.width, level.height, pixels, isTwoBitPvrtc(format));
    const auto width = static_cast<std::uint32_t>(level.width);
    decodeEtc1Image(level.blocks.data(), pixels, width, static_cast<std::uint32_t>(level.height), 3, width * 3);
}

bool decodeLevels(const PvrHeader& header, const std::vector<BlockLevel>& levels, DecodedImage& image) {
    std::size_t total = 0;
    for (const BlockLevel& level : levels)
        total += storedBytes(image.format, level.width, level.height);
    image.pixels = PixelBuffer::allocate(total);
    if (!image.pixels)
        return false;
    std::uint8_t* target = image.pixels.data();
    for (const BlockLevel& level : levels) {
        decodeLevel(level, header.format, target);
        const std::size_t bytes = storedBytes(image.format, level.width, level.height);
        image.mipmaps[image.mipmapCount++] = {target, static_cast<int>(bytes)};
        target += bytes;
    }
    image.dataLength = static_cast<std::size_t>(image.mipmaps[0].length);
    return true;
}

} // namespace

std::optional<DecodedImage> PvrReader::read(std::span<const std::uint8_t> data, const TextureSupport& support,
                                            bool version2Premultiplied) {
    auto header = readPvrV2(data, support, version2Premultiplied);
    if (!header)
        header = readPvrV3(data);
    if (!header || header->format == PixelFormat::NONE ||
        (header->format == PixelFormat::BGRA8888 && !support.bgra8888))
        return std::nullopt;
    if (!PixelBuffer::pixelBytes(header->width, header->height, 4))
        return std::nullopt;
    // The format is only defined for such sides.
    if (isPvrtc(header->format) && !(std::has_single_bit(header->width) && std::has_single_bit(header->height)))
        return std::nullopt;

    const auto levels = splitLevels(*header);
    if (!levels)
        return std::nullopt;
    DecodedImage image;
    image.width = static_cast<int>(header->width);
    image.height = static_cast<int>(header->height);
    image.format = pixelFormatForDevice(header->format, support);
    image.premultipliedAlpha = header->premultiplied;
    const bool ready =
        image.format == header->format ? keepLevels(*header, *levels, image) : decodeLevels(*header, *levels, image);
    if (!ready)
        return std::nullopt;
    return image;
}

} // namespace engine
