#include "engine/platform/image/ColourBlocks.h"

#include "engine/platform/image/ByteOrder.h"

namespace engine {
namespace {

using AlphaTable = std::array<std::uint8_t, 8>;

AlphaTable makeAlphaTable(unsigned a0, unsigned a1) {
    AlphaTable table{static_cast<std::uint8_t>(a0), static_cast<std::uint8_t>(a1)};
    if (a0 >= a1) {
        for (unsigned i = 1; i < 7; ++i)
            table[i + 1] = static_cast<std::uint8_t>(((7 - i) * a0 + i * a1) / 7);
    } else {
        for (unsigned i = 1; i < 5; ++i)
            table[i + 1] = static_cast<std::uint8_t>(((5 - i) * a0 + i * a1) / 5);
        table[7] = 255;
    }
    return table;
}

void decodeColours(const std::uint8_t* block, std::uint32_t* pixels, int stride, ColourTableMaker makeTable) {
    const ColourTable table = makeTable(readLittle16(block), readLittle16(block + 2));
    std::uint32_t indices = readLittle32(block + 4);
    for (int y = 0; y < 4; ++y, pixels += stride)
        for (int x = 0; x < 4; ++x, indices >>= 2)
            pixels[x] = table[indices & 3];
}

void setAlpha(std::uint32_t& pixel, std::uint32_t alpha) {
    pixel = (pixel & ~K_OPAQUE) | alpha << 24;
}

void decodeExplicitAlpha(const std::uint8_t* block, std::uint32_t* pixels, int stride) {
    std::uint64_t values = readLittle64(block);
    for (int y = 0; y < 4; ++y, pixels += stride)
        for (int x = 0; x < 4; ++x, values >>= 4)
            setAlpha(pixels[x], (values & 15) * 17);
}

void decodeInterpolatedAlpha(const std::uint8_t* block, std::uint32_t* pixels, int stride) {
    const AlphaTable table = makeAlphaTable(block[0], block[1]);
    std::uint64_t indices = readLittle64(block) >> 16;
    for (int y = 0; y < 4; ++y, pixels += stride)
        for (int x = 0; x < 4; ++x, indices >>= 3)
            setAlpha(pixels[x], table[indices & 7]);
}

} // namespace

std::uint32_t mixTwoToOne(std::uint32_t near, std::uint32_t far) {
    // Red and blue share one word; 21/64 stands for a third.
    const std::uint32_t redBlue = (2 * (near & 0xFF00FF) + (far & 0xFF00FF)) * 21 >> 6 & 0xFF00FF;
    const std::uint32_t green = (2 * (near & 0xFF00) + (far & 0xFF00)) * 21 >> 6 & 0xFF00;
    return redBlue | green | K_OPAQUE;
}

std::uint32_t expandRgb565(std::uint16_t colour) {
    const std::uint32_t red = (colour >> 11 & 31u) << 3;
    const std::uint32_t green = (colour >> 5 & 63u) << 2 | (colour >> 9 & 3u);
    const std::uint32_t blue = (colour & 31u) << 3;
    return red | green << 8 | blue << 16 | K_OPAQUE;
}

void decodeColourBlocks(const std::uint8_t* blocks, std::uint32_t* pixels, int width, int height, BlockAlpha alpha,
                        ColourTableMaker makeTable) {
    const int blockBytes = alpha == BlockAlpha::NONE ? 8 : 16;
    const int storedColumns = (width + 3) / 4;
    for (int row = 0; row < height / 4; ++row) {
        const std::uint8_t* block = blocks + static_cast<std::ptrdiff_t>(row) * storedColumns * blockBytes;
        std::uint32_t* target = pixels + static_cast<std::ptrdiff_t>(row) * 4 * width;
        for (int column = 0; column < width / 4; ++column, block += blockBytes, target += 4) {
            decodeColours(block + blockBytes - 8, target, width, makeTable);
            if (alpha == BlockAlpha::EXPLICIT)
                decodeExplicitAlpha(block, target, width);
            else if (alpha == BlockAlpha::INTERPOLATED)
                decodeInterpolatedAlpha(block, target, width);
        }
    }
}

} // namespace engine
