#include "engine/platform/image/S3tcDecoder.h"

#include "engine/platform/image/ColourBlocks.h"

namespace engine {
namespace {

ColourTable makeFourColours(std::uint16_t colour0, std::uint16_t colour1) {
    const std::uint32_t first = expandRgb565(colour0);
    const std::uint32_t second = expandRgb565(colour1);
    return {first, second, mixTwoToOne(first, second), mixTwoToOne(second, first)};
}

/// In DXT1 the order of the two colours tells whether the fourth entry is transparent.
ColourTable makeDxt1Colours(std::uint16_t colour0, std::uint16_t colour1) {
    if (colour0 > colour1)
        return makeFourColours(colour0, colour1);
    const std::uint32_t first = expandRgb565(colour0);
    const std::uint32_t second = expandRgb565(colour1);
    const std::uint32_t redBlue = ((first & 0xFF00FF) + (second & 0xFF00FF)) >> 1 & 0xFF00FF;
    const std::uint32_t green = ((first & 0xFF00) + (second & 0xFF00)) >> 1 & 0xFF00;
    return {first, second, redBlue | green | K_OPAQUE, 0};
}

} // namespace

void decodeS3tc(const std::uint8_t* blocks, std::uint32_t* pixels, int width, int height, S3tcKind kind) {
    switch (kind) {
    case S3tcKind::DXT1:
        return decodeColourBlocks(blocks, pixels, width, height, BlockAlpha::NONE, makeDxt1Colours);
    case S3tcKind::DXT3:
        return decodeColourBlocks(blocks, pixels, width, height, BlockAlpha::EXPLICIT, makeFourColours);
    case S3tcKind::DXT5:
        return decodeColourBlocks(blocks, pixels, width, height, BlockAlpha::INTERPOLATED, makeFourColours);
    }
}

} // namespace engine
