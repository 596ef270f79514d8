#include "engine/platform/image/PvrtcDecoder.h"

#include "engine/platform/image/ByteOrder.h"

#include <algorithm>
#include <cstring>

namespace engine {
namespace {

// PVRTC keeps two small pictures, A and B, with one pixel for each block, and says for each pixel of the large picture
// how to mix them. A and B are enlarged smoothly: a pixel between four blocks' centres takes from all four.

// Two pixels side by side, each as red, green, blue, alpha.
using PixelPair = std::uint16_t __attribute__((vector_size(16)));
using PixelPairBytes = std::uint8_t __attribute__((vector_size(8)));

constexpr PixelPair K_ALPHA_LANES = {0, 0, 0, 0xFFFF, 0, 0, 0, 0xFFFF};

constexpr int K_BLOCK_HEIGHT = 4;

struct Block {
    std::uint32_t modulation;
    std::uint32_t colours;

    bool hasModes() const { return colours & 1; } // else the plain way to read `modulation`
};

/// A colour of 5 bits a channel, in both pixels of a pair. Alpha has 4 bits, stored doubled.
PixelPair makeColour(std::uint32_t red, std::uint32_t green, std::uint32_t blue, std::uint32_t alpha) {
    const auto r = static_cast<std::uint16_t>(red);
    const auto g = static_cast<std::uint16_t>(green);
    const auto b = static_cast<std::uint16_t>(blue);
    const auto a = static_cast<std::uint16_t>(alpha * 2);
    return PixelPair{r, g, b, a, r, g, b, a};
}

std::uint32_t widen4To5(std::uint32_t value) {
    return value << 1 | value >> 3;
}
std::uint32_t widen3To5(std::uint32_t value) {
    return value << 2 | value >> 1;
}

PixelPair colourA(const Block& block) {
    const std::uint32_t bits = block.colours & 0xFFFE;
    if (bits & 0x8000)
        return makeColour(bits >> 10 & 31, bits >> 5 & 31, widen4To5(bits >> 1 & 15), 15);
    return makeColour(widen4To5(bits >> 8 & 15), widen4To5(bits >> 4 & 15), widen3To5(bits >> 1 & 7),
                      (bits >> 12 & 7) * 2);
}

PixelPair colourB(const Block& block) {
    const std::uint32_t bits = block.colours >> 16;
    if (bits & 0x8000)
        return makeColour(bits >> 10 & 31, bits >> 5 & 31, bits & 31, 15);
    return makeColour(widen4To5(bits >> 8 & 15), widen4To5(bits >> 4 & 15), widen4To5(bits & 15), (bits >> 12 & 7) * 2);
}

std::uint32_t spreadBits(std::uint32_t value) {
    value = (value | value << 8) & 0x00FF00FF;
    value = (value | value << 4) & 0x0F0F0F0F;
    value = (value | value << 2) & 0x33333333;
    return (value | value << 1) & 0x55555555;
}

class BlockGrid {
public:
    BlockGrid(const std::uint8_t* blocks, int width, int height, int blockWidth)
        : m_blocks(blocks),
          m_columns(std::max(width / blockWidth, 2)),
          m_rows(std::max(height / K_BLOCK_HEIGHT, 2)),
          m_blockWidth(blockWidth) {}

    int columns() const { return m_columns; }
    int rows() const { return m_rows; }
    int pixelColumns() const { return m_columns * m_blockWidth; }
    int pixelRows() const { return m_rows * K_BLOCK_HEIGHT; }

    /// Beyond an edge the picture goes on at the opposite one.
    Block block(int column, int row) const {
        const std::uint8_t* bytes =
            m_blocks + 8 * std::size_t{twiddleIndex(column & (m_columns - 1), row & (m_rows - 1))};
        return {readLittle32(bytes), readLittle32(bytes + 4)};
    }
    Block blockAtPixel(int x, int y) const { return block(x / m_blockWidth, y / K_BLOCK_HEIGHT); }

private:
    /// Blocks are stored along a Z-shaped curve; squares of them follow each other along the longer side.
    std::uint32_t twiddleIndex(int column, int row) const {
        const auto square = static_cast<std::uint32_t>(std::min(m_columns, m_rows));
        const auto x = static_cast<std::uint32_t>(column);
        const auto y = static_cast<std::uint32_t>(row);
        const std::uint32_t along = (m_columns > m_rows ? x : y) / square;
        return along * square * square + (spreadBits(x & (square - 1)) << 1 | spreadBits(y & (square - 1)));
    }

    const std::uint8_t* m_blocks;
    int m_columns;
    int m_rows;
    int m_blockWidth;
};

/// How much of B a pixel takes, in eighths.
struct Modulation {
    std::uint16_t weight;
    bool transparent = false;
};

constexpr std::uint16_t K_WEIGHTS[4] = {0, 3, 5, 8};

Modulation modulation4(const Block& block, int x, int y) {
    const std::uint32_t value = block.modulation >> ((y % 4 * 4 + x % 4) * 2) & 3;
    if (!block.hasModes())
        return {K_WEIGHTS[value]};
    constexpr std::uint16_t K_PUNCH_THROUGH_WEIGHTS[4] = {0, 4, 4, 8};
    return {K_PUNCH_THROUGH_WEIGHTS[value], value == 2};
}

/// The 2-bit mode either stores one bit for each pixel, or two bits for every other pixel like on a chessboard.
std::uint16_t storedWeight2(const BlockGrid& grid, int x, int y) {
    x &= grid.pixelColumns() - 1;
    y &= grid.pixelRows() - 1;
    const Block block = grid.blockAtPixel(x, y);
    const int column = x % 8;
    const int row = y % 4;
    if (!block.hasModes())
        return block.modulation >> (row * 8 + column) & 1 ? 8 : 0;

    const int position = (row * 4 + column / 2) * 2;
    const std::uint32_t value = block.modulation >> position & 3;
    // The low bits of the first and the middle value say how the gaps are filled; their high bits count for both.
    const bool first = position == 0;
    const bool middle = position == 20 && block.modulation & 1;
    return K_WEIGHTS[first || middle ? (value >> 1) * 3 : value];
}

Modulation modulation2(const BlockGrid& grid, const Block& block, int x, int y) {
    if (!block.hasModes() || (x + y) % 2 == 0)
        return {storedWeight2(grid, x, y)};

    const auto sideways = [&] { return storedWeight2(grid, x - 1, y) + storedWeight2(grid, x + 1, y); };
    const auto upright = [&] { return storedWeight2(grid, x, y - 1) + storedWeight2(grid, x, y + 1); };
    const bool oneDirection = block.modulation & 1;
    if (!oneDirection)
        return {static_cast<std::uint16_t>((sideways() + upright() + 2) / 4)};
    const bool vertical = block.modulation >> 20 & 1;
    return {static_cast<std::uint16_t>(((vertical ? upright() : sideways()) + 1) / 2)};
}

struct ModulationPair {
    PixelPair weights;
    PixelPair visible; // clears the alpha of transparent pixels
};

ModulationPair makePair(Modulation left, Modulation right) {
    const std::uint16_t l = left.weight;
    const std::uint16_t r = right.weight;
    const std::uint16_t leftAlpha = left.transparent ? 0 : 0xFFFF;
    const std::uint16_t rightAlpha = right.transparent ? 0 : 0xFFFF;
    return {PixelPair{l, l, l, l, r, r, r, r},
            PixelPair{0xFFFF, 0xFFFF, 0xFFFF, leftAlpha, 0xFFFF, 0xFFFF, 0xFFFF, rightAlpha}};
}

/// The colours A and B of one block.
struct ColourPair {
    explicit ColourPair(const Block& block) : a(colourA(block)), b(colourB(block)) {}
    PixelPair a;
    PixelPair b;
};

/// Walks one row of pixels from one block's centre to the next, two pixels at a step.
template <int blockWidth>
class RowBlend {
public:
    RowBlend(PixelPair left, PixelPair right) {
        const PixelPair step = right - left;
        m_sums = left * static_cast<std::uint16_t>(blockWidth) +
                 (step & PixelPair{0, 0, 0, 0, 0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF});
        m_step = step * 2;
    }

    /// The present two pixels, with 8 bits a channel.
    PixelPair next() {
        constexpr int K_LOW_SHIFT = blockWidth == 4 ? 6 : 7;
        const PixelPair lowBits =
            (m_sums >> K_LOW_SHIFT & ~K_ALPHA_LANES) | (m_sums >> (K_LOW_SHIFT - 1) & K_ALPHA_LANES);
        const PixelPair result = (m_sums >> (K_LOW_SHIFT - 5)) + lowBits;
        m_sums += m_step;
        return result;
    }

private:
    PixelPair m_sums;
    PixelPair m_step;
};

template <int blockWidth>
class PvrtcPicture {
public:
    PvrtcPicture(const std::uint8_t* blocks, int width, int height, std::uint8_t* pixels)
        : m_grid(blocks, width, height, blockWidth),
          m_width(width),
          m_height(height),
          m_pixels(pixels) {}

    void decode() {
        for (int row = 0; row < m_grid.rows(); ++row) {
            ColourPair topLeft(m_grid.block(0, row));
            ColourPair bottomLeft(m_grid.block(0, row + 1));
            for (int column = 0; column < m_grid.columns(); ++column) {
                const ColourPair topRight(m_grid.block(column + 1, row));
                const ColourPair bottomRight(m_grid.block(column + 1, row + 1));
                interpolatePvrtcColours(column, row, topLeft, topRight, bottomLeft, bottomRight);
                topLeft = topRight;
                bottomLeft = bottomRight;
            }
        }
    }

private:
    /// Writes the pixels between the centres of four blocks, of which the first stands at `column` and `row`.
    void interpolatePvrtcColours(int column, int row, const ColourPair& topLeft, const ColourPair& topRight,
                                 const ColourPair& bottomLeft, const ColourPair& bottomRight) {
        for (int i = 0; i < K_BLOCK_HEIGHT; ++i) {
            const int y = (row * K_BLOCK_HEIGHT + K_BLOCK_HEIGHT / 2 + i) & (m_grid.pixelRows() - 1);
            if (y >= m_height)
                continue;
            const auto top = static_cast<std::uint16_t>(K_BLOCK_HEIGHT - i);
            const auto bottom = static_cast<std::uint16_t>(i);
            RowBlend<blockWidth> a(topLeft.a * top + bottomLeft.a * bottom, topRight.a * top + bottomRight.a * bottom);
            RowBlend<blockWidth> b(topLeft.b * top + bottomLeft.b * bottom, topRight.b * top + bottomRight.b * bottom);
            for (int j = 0; j < blockWidth; j += 2) {
                const int x = (column * blockWidth + blockWidth / 2 + j) & (m_grid.pixelColumns() - 1);
                writePixels(x, y, a.next(), b.next());
            }
        }
    }

    void writePixels(int x, int y, PixelPair a, PixelPair b) {
        if (x >= m_width)
            return;
        const ModulationPair modulation = modulationAt(x, y);
        const PixelPair mixed = (a * 8 + (b - a) * modulation.weights) >> 3 & modulation.visible;
        const auto bytes = __builtin_convertvector(mixed, PixelPairBytes);
        std::uint8_t* target = m_pixels + (std::size_t(y) * std::size_t(m_width) + std::size_t(x)) * 4;
        if (m_width > 1)
            std::memcpy(target, &bytes, 8);
        else
            std::memcpy(target, &bytes, 4);
    }

    ModulationPair modulationAt(int x, int y) const {
        const Block block = m_grid.blockAtPixel(x, y);
        if constexpr (blockWidth == 4)
            return makePair(modulation4(block, x, y), modulation4(block, x + 1, y));
        else
            return makePair(modulation2(m_grid, block, x, y), modulation2(m_grid, block, x + 1, y));
    }

    BlockGrid m_grid;
    int m_width;
    int m_height;
    std::uint8_t* m_pixels;
};

} // namespace

std::size_t pvrtcBytes(int width, int height, bool twoBitMode) {
    const int columns = std::max(width / (twoBitMode ? 8 : 4), 2);
    const int rows = std::max(height / K_BLOCK_HEIGHT, 2);
    return static_cast<std::size_t>(columns) * static_cast<std::size_t>(rows) * 8;
}

void decompressPvrtc(const std::uint8_t* blocks, int width, int height, std::uint8_t* pixels, bool twoBitMode) {
    if (twoBitMode)
        PvrtcPicture<8>(blocks, width, height, pixels).decode();
    else
        PvrtcPicture<4>(blocks, width, height, pixels).decode();
}

} // namespace engine
