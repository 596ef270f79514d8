#include "engine/platform/image/AtitcDecoder.h"

#include "engine/platform/image/ColourBlocks.h"

#include <algorithm>

namespace engine {
namespace {

constexpr std::uint16_t K_DARK_MODE = 0x8000;

/// The first colour keeps only 5 bits of green, because its top bit holds the block's mode.
std::uint32_t expandFirstColour(std::uint16_t colour) {
    const std::uint32_t red = (colour >> 10 & 31u) << 3;
    const std::uint32_t green = (colour >> 4 & 63u) << 2 | (colour >> 8 & 3u);
    const std::uint32_t blue = (colour & 31u) << 3;
    return red | green << 8 | blue << 16 | K_OPAQUE;
}

std::uint32_t subtractQuarter(std::uint32_t colour, std::uint32_t other) {
    std::uint32_t result = K_OPAQUE;
    for (int shift = 0; shift < 24; shift += 8) {
        const int channel = static_cast<int>(colour >> shift & 255) - static_cast<int>((other >> shift & 255) >> 2);
        result |= static_cast<std::uint32_t>(std::max(channel, 0)) << shift;
    }
    return result;
}

ColourTable makeColours(std::uint16_t colour0, std::uint16_t colour1) {
    const std::uint32_t first = expandFirstColour(colour0);
    const std::uint32_t second = expandRgb565(colour1);
    if (colour0 & K_DARK_MODE)
        return {0, subtractQuarter(first, second), first, second};
    return {first, mixTwoToOne(first, second), mixTwoToOne(second, first), second};
}

} // namespace

void decodeAtitc(const std::uint8_t* blocks, std::uint32_t* pixels, int width, int height, AtitcKind kind) {
    const BlockAlpha alpha = kind == AtitcKind::RGB              ? BlockAlpha::NONE
                             : kind == AtitcKind::EXPLICIT_ALPHA ? BlockAlpha::EXPLICIT
                                                                 : BlockAlpha::INTERPOLATED;
    decodeColourBlocks(blocks, pixels, width, height, alpha, makeColours);
}

} // namespace engine
