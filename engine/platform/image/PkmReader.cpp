#include "engine/platform/image/PkmReader.h"

#include "engine/platform/image/Etc1Decoder.h"

namespace engine {

std::optional<DecodedImage> PkmReader::read(std::span<const std::uint8_t> data) {
    if (data.size() < K_PKM_HEADER_BYTES || !isValidPkmHeader(data.data()))
        return std::nullopt;
    const int width = pkmWidth(data.data());
    const int height = pkmHeight(data.data());
    const auto blocks = data.subspan(K_PKM_HEADER_BYTES);
    const auto size = PixelBuffer::pixelBytes(width, height, 3);
    if (!size || blocks.size() < etc1Bytes(width, height))
        return std::nullopt;

    DecodedImage image;
    image.pixels = PixelBuffer::allocate(*size);
    if (!image.pixels)
        return std::nullopt;
    image.dataLength = *size;
    image.width = width;
    image.height = height;
    image.format = PixelFormat::RGB888;
    const auto columns = static_cast<std::uint32_t>(width);
    decodeEtc1Image(blocks.data(), image.pixels.data(), columns, static_cast<std::uint32_t>(height), 3, columns * 3);
    return image;
}

} // namespace engine
