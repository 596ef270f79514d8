#pragma once

#include <array>
#include <cstdint>

namespace engine {

// What S3TC and ATITC have in common: blocks of 4 x 4 pixels that pick from four colours, with or without a second
// half for alpha. Pixels are made with red in the lowest byte.

enum class BlockAlpha { NONE, EXPLICIT, INTERPOLATED };

using ColourTable = std::array<std::uint32_t, 4>;
using ColourTableMaker = ColourTable (*)(std::uint16_t colour0, std::uint16_t colour1);

inline constexpr std::uint32_t K_OPAQUE = 0xFF000000;

/// (2 * near + far) / 3 for each of the three colour channels; alpha is opaque.
std::uint32_t mixTwoToOne(std::uint32_t near, std::uint32_t far);

std::uint32_t expandRgb565(std::uint16_t colour);

/// Decodes whole blocks only: pixels to the right of them and below are left as they are.
void decodeColourBlocks(const std::uint8_t* blocks, std::uint32_t* pixels, int width, int height, BlockAlpha alpha,
                        ColourTableMaker makeTable);

} // namespace engine
