#include "engine/platform/image/TgaReader.h"

#include "engine/platform/image/ByteOrder.h"

#include <algorithm>
#include <cstring>

namespace engine {
namespace {

constexpr std::size_t K_HEADER_BYTES = 18;
constexpr std::uint8_t K_COLOUR_MAPPED = 1;
constexpr std::uint8_t K_TRUE_COLOUR = 2;
constexpr std::uint8_t K_GREY = 3;
constexpr std::uint8_t K_RUN_LENGTH_TRUE_COLOUR = 10;
constexpr std::uint8_t K_TOP_ROW_FIRST = 0x20;

/// Files store blue first.
void copyPixel(const std::uint8_t* stored, std::uint8_t* target, std::size_t pixelBytes) {
    std::memcpy(target, stored, pixelBytes);
    if (pixelBytes >= 3)
        std::swap(target[0], target[2]);
}

void readPlainPixels(std::span<const std::uint8_t> stored, PixelBuffer& pixels, std::size_t pixelBytes) {
    for (std::size_t i = 0; i < pixels.size(); i += pixelBytes)
        copyPixel(&stored[i], pixels.data() + i, pixelBytes);
}

void readRunLengthPixels(std::span<const std::uint8_t> packets, PixelBuffer& pixels, std::size_t pixelBytes) {
    std::uint8_t* target = pixels.data();
    std::uint8_t* const end = target + pixels.size();
    while (target < end && !packets.empty()) {
        const bool repeated = packets[0] & 0x80;
        const std::size_t announced = (packets[0] & 0x7Fu) + 1u;
        packets = packets.subspan(1);

        const std::size_t stored = repeated ? 1 : std::min(announced, packets.size() / pixelBytes);
        if (packets.size() < stored * pixelBytes)
            return;
        const std::size_t room = static_cast<std::size_t>(end - target) / pixelBytes;
        const std::size_t count = std::min(repeated ? announced : stored, room);
        for (std::size_t i = 0; i < count; ++i, target += pixelBytes)
            copyPixel(packets.data() + (repeated ? 0 : i * pixelBytes), target, pixelBytes);
        if (!repeated && stored < announced)
            return;
        packets = packets.subspan(stored * pixelBytes);
    }
}

void flipTgaRows(TgaInfo& info, std::size_t rowBytes) {
    std::uint8_t* top = info.pixels.data();
    std::uint8_t* bottom = top + info.pixels.size() - rowBytes;
    for (; top < bottom; top += rowBytes, bottom -= rowBytes)
        std::swap_ranges(top, top + rowBytes, bottom);
}

PixelFormat pixelFormatOf(const TgaInfo& info) {
    if (info.type == K_GREY)
        return info.pixelDepth == 8 ? PixelFormat::I8 : PixelFormat::NONE;
    if (info.type != K_TRUE_COLOUR && info.type != K_RUN_LENGTH_TRUE_COLOUR)
        return PixelFormat::NONE;
    switch (info.pixelDepth) {
    case 16:
        return PixelFormat::RGB5A1;
    case 24:
        return PixelFormat::RGB888;
    case 32:
        return PixelFormat::RGBA8888;
    default:
        return PixelFormat::NONE;
    }
}

} // namespace

TgaInfo loadTga(std::span<const std::uint8_t> data) {
    TgaInfo info;
    if (data.size() < K_HEADER_BYTES)
        return info;
    info.type = data[2];
    info.width = static_cast<std::int16_t>(readLittle16(&data[12]));
    info.height = static_cast<std::int16_t>(readLittle16(&data[14]));
    info.pixelDepth = data[16];
    if (pixelFormatOf(info) == PixelFormat::NONE) {
        info.status = info.type == K_COLOUR_MAPPED ? TgaInfo::Status::COLOUR_MAPPED : TgaInfo::Status::OTHER_KIND;
        return info;
    }

    const int pixelBytes = info.pixelDepth / 8;
    const auto size = PixelBuffer::pixelBytes(info.width, info.height, pixelBytes);
    if (!size)
        return info;
    const auto stored = data.subspan(K_HEADER_BYTES);
    const bool runLength = info.type == K_RUN_LENGTH_TRUE_COLOUR;
    if (!runLength && stored.size() < *size) {
        info.status = TgaInfo::Status::SHORT_PIXELS;
        return info;
    }
    info.pixels = PixelBuffer::allocateZeroed(*size);
    if (!info.pixels)
        return info;

    if (runLength)
        readRunLengthPixels(stored, info.pixels, static_cast<std::size_t>(pixelBytes));
    else
        readPlainPixels(stored, info.pixels, static_cast<std::size_t>(pixelBytes));
    if (data[17] & K_TOP_ROW_FIRST)
        flipTgaRows(info, *size / static_cast<std::size_t>(info.height));
    info.status = TgaInfo::Status::OK;
    return info;
}

std::optional<DecodedImage> TgaReader::read(std::span<const std::uint8_t> data) {
    TgaInfo info = loadTga(data);
    if (info.status != TgaInfo::Status::OK)
        return std::nullopt;
    DecodedImage image;
    image.dataLength = info.pixels.size();
    image.pixels = std::move(info.pixels);
    image.width = info.width;
    image.height = info.height;
    image.format = pixelFormatOf(info);
    image.premultipliedAlpha = false;
    return image;
}

} // namespace engine
