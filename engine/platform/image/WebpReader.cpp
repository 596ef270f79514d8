#include "engine/platform/image/WebpReader.h"

#include <webp/decode.h>

namespace engine {

std::optional<DecodedImage> WebpReader::read(std::span<const std::uint8_t> data) {
    WebPDecoderConfig config;
    if (!WebPInitDecoderConfig(&config) || WebPGetFeatures(data.data(), data.size(), &config.input) != VP8_STATUS_OK)
        return std::nullopt;
    const auto size = PixelBuffer::pixelBytes(config.input.width, config.input.height, 4);
    if (!size)
        return std::nullopt;

    DecodedImage image;
    image.pixels = PixelBuffer::allocate(*size);
    if (!image.pixels)
        return std::nullopt;
    image.dataLength = *size;
    image.width = config.input.width;
    image.height = config.input.height;
    image.format = PixelFormat::RGBA8888;
    image.premultipliedAlpha = false;

    config.output.colorspace = MODE_RGBA;
    config.output.is_external_memory = 1;
    config.output.u.RGBA = {image.pixels.data(), image.width * 4, image.dataLength};
    if (WebPDecode(data.data(), data.size(), &config) != VP8_STATUS_OK)
        return std::nullopt;
    return image;
}

} // namespace engine
