#include "engine/platform/image/AtitcDecoder.h"
#include "engine/platform/image/DdsReader.h"
#include "engine/platform/image/Etc1Decoder.h"
#include "engine/platform/image/KtxReader.h"
#include "engine/platform/image/PkmReader.h"
#include "engine/platform/image/PvrReader.h"
#include "engine/platform/image/PvrtcDecoder.h"
#include "engine/platform/image/S3tcDecoder.h"

#include <array>
#include <gmock/gmock.h>

using namespace engine;
using testing::Each;
using testing::ElementsAre;

namespace {

using Bytes = std::vector<std::uint8_t>;

Bytes operator+(Bytes left, const Bytes& right) {
    left.insert(left.end(), right.begin(), right.end());
    return left;
}

Bytes pixelsOf(const DecodedImage& image) {
    return {image.pixels.data(), image.pixels.data() + image.dataLength};
}

/// A file header: little-endian numbers at their offsets.
Bytes makeHeader(std::size_t size, std::initializer_list<std::pair<std::size_t, std::uint32_t>> fields) {
    Bytes header(size);
    for (const auto& [offset, value] : fields)
        for (std::size_t i = 0; i < 4; ++i)
            header[offset + i] = static_cast<std::uint8_t>(value >> (8 * i));
    return header;
}

std::uint32_t rgba(std::uint32_t red, std::uint32_t green, std::uint32_t blue, std::uint32_t alpha) {
    return red | green << 8 | blue << 16 | alpha << 24;
}

// S3TC and ATITC. Blocks of colours: two 16-bit colours, then 2 bits for each pixel.

const Bytes K_RED_TO_BLUE = {0x00, 0xF8, 0x1F, 0x00, 0xE4, 0xE4, 0xE4, 0xE4}; // each row takes entries 0, 1, 2, 3

TEST(S3tcDecoder, MixesColoursAndAlpha) {
    std::array<std::uint32_t, 16> pixels{};

    decodeS3tc(K_RED_TO_BLUE.data(), pixels.data(), 4, 4, S3tcKind::DXT1);
    EXPECT_THAT(std::span(pixels).last(4),
                ElementsAre(rgba(248, 0, 0, 255), rgba(0, 0, 248, 255), rgba(162, 0, 81, 255), rgba(81, 0, 162, 255)));

    const Bytes blueToRed = {0x1F, 0x00, 0x00, 0xF8, 0xE4, 0xE4, 0xE4, 0xE4};
    decodeS3tc(blueToRed.data(), pixels.data(), 4, 4, S3tcKind::DXT1);
    EXPECT_THAT(std::span(pixels).first(4),
                ElementsAre(rgba(0, 0, 248, 255), rgba(248, 0, 0, 255), rgba(124, 0, 124, 255), 0));

    const Bytes explicitAlpha = {0x10, 0xF2, 0, 0, 0, 0, 0, 0};
    decodeS3tc((explicitAlpha + blueToRed).data(), pixels.data(), 4, 4, S3tcKind::DXT3);
    EXPECT_THAT(std::span(pixels).first(4),
                ElementsAre(rgba(0, 0, 248, 0), rgba(248, 0, 0, 17), rgba(81, 0, 162, 34), rgba(162, 0, 81, 255)));
}

TEST(S3tcDecoder, InterpolatesAlphaByTheOrderOfItsEnds) {
    const auto alphaOf = [](std::uint8_t a0, std::uint8_t a1) {
        std::array<std::uint32_t, 16> pixels{};
        const Bytes alpha = {a0, a1, 0x88, 0xC6, 0xFA, 0, 0, 0}; // indices 0 to 7
        decodeS3tc((alpha + K_RED_TO_BLUE).data(), pixels.data(), 4, 4, S3tcKind::DXT5);
        Bytes result;
        for (std::size_t i = 0; i < 8; ++i)
            result.push_back(static_cast<std::uint8_t>(pixels[i] >> 24));
        return result;
    };
    EXPECT_EQ(alphaOf(255, 3), (Bytes{255, 3, 219, 183, 147, 111, 75, 39}));
    EXPECT_EQ(alphaOf(0, 255), (Bytes{0, 255, 51, 102, 153, 204, 0, 255}));
    EXPECT_THAT(alphaOf(128, 128), Each(128));
}

TEST(S3tcDecoder, LeavesPartialBlocksOut) {
    // 6 x 8 pixels are stored as 2 x 2 blocks. Red and blue tell the first column's blocks from the second's.
    const Bytes red = {0x00, 0xF8, 0, 0, 0, 0, 0, 0};
    const Bytes blue = {0x1F, 0x00, 0, 0, 0, 0, 0, 0};
    std::vector<std::uint32_t> pixels(6 * 8, 0);
    decodeS3tc((red + blue + red + blue).data(), pixels.data(), 6, 8, S3tcKind::DXT1);
    for (std::size_t row = 0; row < 8; ++row) {
        EXPECT_THAT(std::span(pixels).subspan(row * 6, 4), Each(rgba(248, 0, 0, 255)));
        EXPECT_THAT(std::span(pixels).subspan(row * 6 + 4, 2), Each(0u));
    }
}

TEST(AtitcDecoder, HasTwoWaysToMix) {
    std::array<std::uint32_t, 16> pixels{};
    const Bytes redToBlue = {0x00, 0x7C, 0x1F, 0x00, 0xE4, 0xE4, 0xE4, 0xE4};
    decodeAtitc(redToBlue.data(), pixels.data(), 4, 4, AtitcKind::RGB);
    EXPECT_THAT(std::span(pixels).first(4),
                ElementsAre(rgba(248, 0, 0, 255), rgba(162, 0, 81, 255), rgba(81, 0, 162, 255), rgba(0, 0, 248, 255)));

    const Bytes darkMode = {0x00, 0xFC, 0x00, 0x80, 0xE4, 0xE4, 0xE4, 0xE4}; // 128 of red is in the second colour
    decodeAtitc(darkMode.data(), pixels.data(), 4, 4, AtitcKind::RGB);
    EXPECT_THAT(std::span(pixels).first(4),
                ElementsAre(0, rgba(216, 0, 0, 255), rgba(248, 0, 0, 255), rgba(128, 0, 0, 255)));
}

// ETC1

const Bytes K_SIDE_BY_SIDE = {0xF0, 0x0F, 0x00, 0x1C, 0, 0, 0, 0};  // 4-bit colours, brightened by 2 and 47
const Bytes K_STACKED = {0x87, 0x00, 0x00, 0x27, 0xFF, 0xFF, 0, 0}; // 5-bit red and one less, darkened by 5

TEST(Etc1Decoder, CutsBlocksAtTheEdge) {
    Bytes pixels(5 * 5 * 3 + 1, 99);
    const Bytes blocks = K_SIDE_BY_SIDE + K_STACKED + K_STACKED + K_SIDE_BY_SIDE;
    EXPECT_EQ(decodeEtc1Image(blocks.data(), pixels.data(), 5, 5, 3, 15), 0);

    const auto pixel = [&](std::size_t x, std::size_t y) {
        return std::array{pixels[y * 15 + x * 3], pixels[y * 15 + x * 3 + 1], pixels[y * 15 + x * 3 + 2]};
    };
    EXPECT_THAT(pixel(1, 3), ElementsAre(255, 2, 2));
    EXPECT_THAT(pixel(2, 0), ElementsAre(47, 255, 47));
    EXPECT_THAT(pixel(4, 1), ElementsAre(127, 0, 0));
    EXPECT_THAT(pixel(4, 2), ElementsAre(118, 0, 0));
    EXPECT_THAT(pixel(3, 4), ElementsAre(127, 0, 0));
    EXPECT_THAT(pixel(4, 4), ElementsAre(255, 2, 2));
    EXPECT_EQ(pixels.back(), 99);
}

TEST(Etc1Decoder, PacksRgb565) {
    Bytes pixels(4 * 4 * 2);
    EXPECT_EQ(decodeEtc1Image(K_SIDE_BY_SIDE.data(), pixels.data(), 4, 4, 2, 8), 0);
    EXPECT_THAT(std::span(pixels).first(8), ElementsAre(0x00, 0xF8, 0x00, 0xF8, 0xE5, 0x2F, 0xE5, 0x2F));
    EXPECT_EQ(decodeEtc1Image(K_SIDE_BY_SIDE.data(), pixels.data(), 4, 4, 4, 16), -1);
}

Bytes makePkm(std::uint8_t paddedWidth, std::uint8_t width, const Bytes& blocks) {
    return Bytes{'P', 'K', 'M', ' ', '1', '0', 0, 0, 0, paddedWidth, 0, 4, 0, width, 0, 4} + blocks;
}

TEST(PkmReader, ChecksThePadding) {
    const Bytes blocks = K_SIDE_BY_SIDE + K_STACKED;
    const auto image = PkmReader::read(makePkm(8, 5, blocks));
    ASSERT_TRUE(image);
    EXPECT_EQ(image->format, PixelFormat::RGB888);
    EXPECT_EQ(image->dataLength, 5u * 4 * 3);
    EXPECT_EQ(image->pixels.data()[4 * 3], 127);

    EXPECT_FALSE(PkmReader::read(makePkm(9, 5, blocks)));
    EXPECT_FALSE(PkmReader::read(makePkm(4, 5, blocks)));
    EXPECT_FALSE(PkmReader::read(makePkm(0, 0, blocks)));
    EXPECT_FALSE(PkmReader::read(makePkm(8, 5, K_STACKED)));
}

// PVRTC. In these pictures colour A is white or black, colour B is black, and only red is looked at.

constexpr std::uint32_t K_WHITE_TO_BLACK = 0x8000FFFE;
constexpr std::uint32_t K_BLACK_TO_BLACK = 0x80008000;

Bytes makePvrtcBlock(std::uint32_t modulation, std::uint32_t colours) {
    return makeHeader(8, {{0, modulation}, {4, colours}});
}

struct DecodedPvrtc {
    explicit DecodedPvrtc(const Bytes& blocks, bool twoBitMode)
        : width(twoBitMode ? 16 : 8),
          pixels(static_cast<std::size_t>(width) * 8 * 4) {
        decompressPvrtc(blocks.data(), width, 8, pixels.data(), twoBitMode);
    }
    Bytes channel(std::size_t y, std::size_t offset) const {
        Bytes row;
        for (std::size_t x = 0; x < 8; ++x)
            row.push_back(pixels[(y * static_cast<std::size_t>(width) + x) * 4 + offset]);
        return row;
    }
    Bytes red(std::size_t y) const { return channel(y, 0); }
    Bytes alpha(std::size_t y) const { return channel(y, 3); }

    int width;
    Bytes pixels;
};

DecodedPvrtc decodeEqualBlocks(std::uint32_t modulation, std::uint32_t colours, bool twoBitMode) {
    const Bytes block = makePvrtcBlock(modulation, colours);
    return DecodedPvrtc(block + block + block + block, twoBitMode);
}

TEST(PvrtcDecoder, MixesByFourWeights) {
    const DecodedPvrtc plain = decodeEqualBlocks(0xE4E4E4E4, K_WHITE_TO_BLACK, false);
    EXPECT_EQ(plain.red(5), (Bytes{255, 159, 95, 0, 255, 159, 95, 0}));
    EXPECT_THAT(plain.alpha(5), Each(255));

    const DecodedPvrtc punchThrough = decodeEqualBlocks(0xE4E4E4E4, K_WHITE_TO_BLACK | 1, false);
    EXPECT_EQ(punchThrough.red(0), (Bytes{255, 127, 127, 0, 255, 127, 127, 0}));
    EXPECT_EQ(punchThrough.alpha(0), (Bytes{255, 255, 0, 255, 255, 255, 0, 255}));
}

TEST(PvrtcDecoder, BlendsBetweenBlocksAndAcrossTheEdges) {
    const Bytes white = makePvrtcBlock(0, K_WHITE_TO_BLACK);
    const Bytes black = makePvrtcBlock(0, K_BLACK_TO_BLACK);
    const DecodedPvrtc picture(white + white + black + black, false); // stored column after column
    for (std::size_t y = 0; y < 8; ++y)
        EXPECT_EQ(picture.red(y), (Bytes{127, 191, 255, 191, 127, 63, 0, 63}));
}

TEST(PvrtcDecoder, FillsTheGapsOfTwoBitBlocks) {
    // The stored pixels of even rows are white, those of odd rows black.
    constexpr std::uint32_t STRIPES = 0xFF00FF00;
    constexpr std::uint32_t COLOURS = K_WHITE_TO_BLACK | 1;
    const DecodedPvrtc average = decodeEqualBlocks(STRIPES, COLOURS, true);
    EXPECT_EQ(average.red(0), (Bytes{255, 127, 255, 127, 255, 127, 255, 127}));
    EXPECT_EQ(average.red(1), (Bytes{127, 0, 127, 0, 127, 0, 127, 0}));
    const DecodedPvrtc horizontal = decodeEqualBlocks(STRIPES | 1, COLOURS, true);
    EXPECT_THAT(horizontal.red(2), Each(255));
    EXPECT_THAT(horizontal.red(3), Each(0));
    const DecodedPvrtc vertical = decodeEqualBlocks(STRIPES | 1 | 1 << 20, COLOURS, true);
    EXPECT_EQ(vertical.red(2), (Bytes{255, 0, 255, 0, 255, 0, 255, 0}));

    const DecodedPvrtc oneBit = decodeEqualBlocks(0x0000000F, K_WHITE_TO_BLACK, true);
    EXPECT_EQ(oneBit.red(4), (Bytes{0, 0, 0, 0, 255, 255, 255, 255}));
}

// PVR

Bytes makePvrV2(std::uint32_t type, std::uint32_t width, std::uint32_t height, std::uint32_t levelsBytes) {
    return makeHeader(52, {{4, height}, {8, width}, {16, type}, {20, levelsBytes}, {44, 0x21525650}});
}

Bytes makePvrV3(std::uint64_t format, std::uint32_t side, std::uint32_t levelCount, std::uint32_t metadataBytes) {
    return makeHeader(52, {{0, 0x03525650},
                           {8, static_cast<std::uint32_t>(format)},
                           {12, static_cast<std::uint32_t>(format >> 32)},
                           {24, side},
                           {28, side},
                           {44, levelCount},
                           {48, metadataBytes}});
}

TEST(PvrReader, DecodesPvrtcLevelsInSoftware) {
    // 16 x 16 pixels need 16 blocks, the four smaller levels 4 each.
    const Bytes file = makePvrV2(0x19, 16, 16, 256) + Bytes(256);
    const auto image = PvrReader::read(file, {}, true);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->format, PixelFormat::RGBA8888);
    EXPECT_TRUE(image->premultipliedAlpha);
    EXPECT_EQ(image->dataLength, 16u * 16 * 4);
    ASSERT_EQ(image->mipmapCount, 5);
    EXPECT_EQ(image->mipmaps[0].address, image->pixels.data());
    EXPECT_EQ(image->mipmaps[4].length, 4);

    const auto compressed = PvrReader::read(file, {.pvrtc = true}, false);
    ASSERT_TRUE(compressed);
    EXPECT_EQ(compressed->format, PixelFormat::PVRTC4A);
    EXPECT_FALSE(compressed->premultipliedAlpha);
    EXPECT_EQ(compressed->mipmaps[1].address - compressed->mipmaps[0].address, 128);
    EXPECT_EQ(compressed->mipmaps[4].length, 32);
}

TEST(PvrReader, ReadsPlainLevelsAfterMetadata) {
    const Bytes pixels = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15};
    const auto image = PvrReader::read(makePvrV3(0x0008080800626772, 2, 2, 3) + Bytes(3) + pixels, {}, false);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->format, PixelFormat::RGB888);
    EXPECT_TRUE(image->premultipliedAlpha);
    EXPECT_EQ(pixelsOf(*image), pixels);
    ASSERT_EQ(image->mipmapCount, 2);
    EXPECT_EQ(*image->mipmaps[1].address, 13);
    EXPECT_EQ(image->mipmaps[1].length, 3);
}

TEST(PvrReader, DecodesEveryEtc1Level) {
    const auto image = PvrReader::read(makePvrV3(6, 4, 3, 0) + K_SIDE_BY_SIDE + K_STACKED + K_SIDE_BY_SIDE, {}, false);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->format, PixelFormat::RGB888);
    EXPECT_EQ(image->dataLength, 48u);
    ASSERT_EQ(image->mipmapCount, 3);
    EXPECT_EQ(image->mipmaps[0].address[0], 255);
    EXPECT_EQ(image->mipmaps[1].address[0], 127);
    EXPECT_EQ(image->mipmaps[2].length, 3);
}

TEST(PvrReader, RefusesWhatItsHeaderDoesNotKeep) {
    const struct {
        const char* name;
        Bytes file;
    } cases[] = {
        {"unknown type", makePvrV2(0x14, 1, 1, 4) + Bytes(4)},
        {"S3TC", makePvrV3(7, 4, 1, 0) + Bytes(8)},
        {"BGRA without a GPU that takes it", makePvrV2(0x1A, 1, 1, 4) + Bytes(4)},
        {"side that is no power of two", makePvrV2(0x16, 3, 1, 3) + Bytes(3)},
        {"no levels", makePvrV2(0x16, 1, 1, 0) + Bytes(4)},
        {"level data longer than the file", makePvrV2(0x16, 2, 2, 8) + Bytes(4)},
        {"last level cut short", makePvrV2(0x12, 2, 2, 18) + Bytes(18)},
        {"17 levels", makePvrV3(0x000000080000006C, 1, 17, 0) + Bytes(17)},
        {"metadata longer than the file", makePvrV3(0x000000080000006C, 1, 1, 0xFFFFFFFF) + Bytes(9)},
        {"PVRTC side that is no power of two", makePvrV3(2, 12, 1, 0) + Bytes(999)},
        {"side of 0", makePvrV3(0x000000080000006C, 0, 1, 0) + Bytes(9)},
        {"too large", makePvrV3(0x000000080000006C, 32768, 1, 0) + Bytes(9)},
    };
    for (const auto& c : cases)
        EXPECT_FALSE(PvrReader::read(c.file, {}, false)) << c.name;
}

// DDS and KTX

Bytes makeDds(const char* code, std::uint32_t width, std::uint32_t height, std::uint32_t levelCount) {
    Bytes header = makeHeader(128, {{12, height}, {16, width}, {28, levelCount}});
    std::copy_n(code, 4, header.begin() + 84);
    return header;
}

TEST(DdsReader, DecodesAllLevels) {
    const auto image =
        DdsReader::read(makeDds("DXT1", 8, 4, 4) + K_RED_TO_BLUE + K_RED_TO_BLUE + K_RED_TO_BLUE + Bytes(16));
    ASSERT_TRUE(image);
    EXPECT_EQ(image->format, PixelFormat::RGBA8888);
    EXPECT_EQ(image->dataLength, (32u + 8 + 2 + 1) * 4);
    ASSERT_EQ(image->mipmapCount, 4);
    EXPECT_EQ(image->mipmaps[0].address[16], 248);
    EXPECT_EQ(image->mipmaps[3].address - image->mipmaps[0].address, 42 * 4);
    // Levels below one block come out transparent.
    EXPECT_THAT(std::span(image->mipmaps[1].address, 11 * 4), Each(0));
}

TEST(DdsReader, RefusesShortLevels) {
    EXPECT_TRUE(DdsReader::read(makeDds("DXT1", 4, 4, 0) + Bytes(8)));
    EXPECT_FALSE(DdsReader::read(makeDds("DXT1", 4, 4, 0) + Bytes(7)));
    EXPECT_FALSE(DdsReader::read(makeDds("DXT5", 4, 4, 2) + Bytes(31)));
    EXPECT_FALSE(DdsReader::read(makeDds("DXT1", 4, 4, 17) + Bytes(999)));
    EXPECT_FALSE(DdsReader::read(makeDds("DXT1", 0x80000000, 4, 1) + Bytes(8)));
}

Bytes makeKtx(std::uint32_t format, std::uint32_t side, std::uint32_t levelCount, std::uint32_t keyValueBytes) {
    return makeHeader(64, {{28, format}, {36, side}, {40, side}, {56, levelCount}, {60, keyValueBytes}});
}

TEST(KtxReader, SkipsKeysAndSizes) {
    const Bytes size(4, 0xEE);
    const Bytes red = {0x00, 0x7C, 0, 0, 0, 0, 0, 0};
    const Bytes blue = {0x1F, 0x00, 0, 0, 0, 0, 0, 0};
    const Bytes levels = red + red + red + red + size + blue + size + red;
    const Bytes file = makeKtx(0x8C92, 8, 3, 5) + Bytes(5) + size + levels;

    const auto decoded = KtxReader::read(file, {});
    ASSERT_TRUE(decoded);
    EXPECT_EQ(decoded->format, PixelFormat::RGBA8888);
    ASSERT_EQ(decoded->mipmapCount, 3);
    EXPECT_EQ(decoded->dataLength, (64u + 16 + 4) * 4);
    EXPECT_EQ(decoded->mipmaps[0].address[0], 248);
    EXPECT_EQ(decoded->mipmaps[1].address[2], 248);

    const auto compressed = KtxReader::read(file, {.atitc = true});
    ASSERT_TRUE(compressed);
    EXPECT_EQ(compressed->format, PixelFormat::ATC_RGB);
    EXPECT_EQ(pixelsOf(*compressed), levels);
    EXPECT_EQ(compressed->mipmaps[1].address - compressed->mipmaps[0].address, 36);
    EXPECT_EQ(compressed->mipmaps[1].length, 8);
}

TEST(KtxReader, RefusesWhatCannotBeShown) {
    EXPECT_FALSE(KtxReader::read(makeKtx(0x8C92, 4, 1, 0) + Bytes(11), {}));
    EXPECT_FALSE(KtxReader::read(makeKtx(0x8C92, 4, 1, 0xFFFFFFF0) + Bytes(12), {}));
    EXPECT_FALSE(KtxReader::read(makeKtx(0x8C92, 4, 0, 0) + Bytes(12), {}));
    EXPECT_FALSE(KtxReader::read(makeKtx(0x1907, 4, 1, 0) + Bytes(12), {.atitc = true}));
}

} // namespace
