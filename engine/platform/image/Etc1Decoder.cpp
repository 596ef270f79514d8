#include "engine/platform/image/Etc1Decoder.h"

#include "engine/platform/image/ByteOrder.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace engine {
namespace {

struct Rgb {
    int red;
    int green;
    int blue;
};

using DecodedBlock = std::array<Rgb, 16>; // row after row

constexpr int K_MODIFIERS[8][4] = {
    {2, 8, -2, -8},     {5, 17, -5, -17},   {9, 29, -9, -29},     {13, 42, -13, -42},
    {18, 60, -18, -60}, {24, 80, -24, -80}, {33, 106, -33, -106}, {47, 183, -47, -183},
};

int expand4(std::uint32_t value) {
    return static_cast<int>((value & 15) * 17);
}
int expand5(std::uint32_t value) {
    return static_cast<int>((value & 31) << 3 | (value & 31) >> 2);
}

/// The base colours of a block's two halves, one channel at a time. `bits` has the channel's byte lowest.
struct BasePair {
    int first;
    int second;
};
BasePair basePair(std::uint32_t bits, bool differential) {
    if (!differential)
        return {expand4(bits >> 4), expand4(bits)};
    const std::uint32_t base = bits >> 3 & 31;
    const std::uint32_t difference = ((bits & 7) ^ 4) - 4; // 3 bits, signed
    return {expand5(base), expand5(base + difference)};
}

Rgb modify(const Rgb& base, int modifier) {
    const auto clamp = [modifier](int channel) { return std::clamp(channel + modifier, 0, 255); };
    return {clamp(base.red), clamp(base.green), clamp(base.blue)};
}

DecodedBlock decodeEtc1Block(const std::uint8_t* block) {
    const std::uint32_t colours = readBig32(block);
    const std::uint32_t indices = readBig32(block + 4);
    const bool differential = colours & 2;
    const bool stacked = colours & 1; // halves one above the other

    const BasePair red = basePair(colours >> 24, differential);
    const BasePair green = basePair(colours >> 16, differential);
    const BasePair blue = basePair(colours >> 8, differential);
    const Rgb bases[2] = {{red.first, green.first, blue.first}, {red.second, green.second, blue.second}};
    const int* const modifiers[2] = {K_MODIFIERS[colours >> 5 & 7], K_MODIFIERS[colours >> 2 & 7]};

    Rgb palette[2][4];
    for (int half = 0; half < 2; ++half)
        for (int i = 0; i < 4; ++i)
            palette[half][i] = modify(bases[half], modifiers[half][i]);

    DecodedBlock pixels;
    for (unsigned x = 0; x < 4; ++x) {
        for (unsigned y = 0; y < 4; ++y) {
            const unsigned bit = x * 4 + y; // stored column after column
            const unsigned index = (indices >> (bit + 16) & 1) << 1 | (indices >> bit & 1);
            pixels[y * 4 + x] = palette[(stacked ? y : x) / 2][index];
        }
    }
    return pixels;
}

void writeRgb888(const Rgb& colour, std::uint8_t* pixel) {
    pixel[0] = static_cast<std::uint8_t>(colour.red);
    pixel[1] = static_cast<std::uint8_t>(colour.green);
    pixel[2] = static_cast<std::uint8_t>(colour.blue);
}

void writeRgb565(const Rgb& colour, std::uint8_t* pixel) {
    pixel[0] = static_cast<std::uint8_t>((colour.green >> 2) << 5 | colour.blue >> 3);
    pixel[1] = static_cast<std::uint8_t>((colour.red & 0xF8) | colour.green >> 5);
}

} // namespace

bool isValidPkmHeader(const std::uint8_t* header) {
    const auto isPadded = [](std::uint16_t padded, std::uint16_t side) { return padded >= side && padded - side < 4; };
    return std::memcmp(header, "PKM 10", 6) == 0 && readBig16(header + 6) == 0 &&
           isPadded(readBig16(header + 8), pkmWidth(header)) && isPadded(readBig16(header + 10), pkmHeight(header));
}

std::uint16_t pkmWidth(const std::uint8_t* header) {
    return readBig16(header + 12);
}
std::uint16_t pkmHeight(const std::uint8_t* header) {
    return readBig16(header + 14);
}

std::size_t etc1Bytes(int width, int height) {
    return static_cast<std::size_t>((width + 3) / 4) * static_cast<std::size_t>((height + 3) / 4) * 8;
}

int decodeEtc1Image(const std::uint8_t* blocks, std::uint8_t* pixels, std::uint32_t width, std::uint32_t height,
                    std::uint32_t bytesPerPixel, std::uint32_t stride) {
    if (bytesPerPixel != 2 && bytesPerPixel != 3)
        return -1;
    const auto write = bytesPerPixel == 3 ? writeRgb888 : writeRgb565;
    for (std::uint32_t top = 0; top < height; top += 4) {
        const std::uint32_t rows = std::min(height - top, 4u);
        for (std::uint32_t left = 0; left < width; left += 4, blocks += 8) {
            const std::uint32_t columns = std::min(width - left, 4u);
            const DecodedBlock block = decodeEtc1Block(blocks);
            for (std::uint32_t y = 0; y < rows; ++y) {
                std::uint8_t* row = pixels + std::size_t{top + y} * stride + std::size_t{left} * bytesPerPixel;
                for (std::uint32_t x = 0; x < columns; ++x)
                    write(block[y * 4 + x], row + x * bytesPerPixel);
            }
        }
    }
    return 0;
}

} // namespace engine
