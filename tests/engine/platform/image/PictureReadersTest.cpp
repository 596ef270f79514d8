#include "engine/platform/image/JpegReader.h"
#include "engine/platform/image/JpegWriter.h"
#include "engine/platform/image/PngReader.h"
#include "engine/platform/image/PremultipliedAlpha.h"
#include "engine/platform/image/TgaReader.h"
#include "engine/platform/image/TiffReader.h"
#include "engine/platform/image/WebpReader.h"

#include <cstring>
#include <gmock/gmock.h>
#include <png.h>
#include <random>
#include <webp/encode.h>

using namespace engine;
using testing::Each;
using testing::ElementsAreArray;

namespace {

using Bytes = std::vector<std::uint8_t>;

Bytes pixelsOf(const DecodedImage& image) {
    return {image.pixels.data(), image.pixels.data() + image.dataLength};
}

Bytes randomBytes(std::size_t count) {
    std::minstd_rand random(7);
    Bytes bytes(count);
    for (std::uint8_t& byte : bytes)
        byte = static_cast<std::uint8_t>(random() >> 8);
    return bytes;
}

// PNG

struct PngPicture {
    int width;
    int height;
    int colourType;
    int depth;
    Bytes pixels;
    bool transparency = false; // palettes: entry 1 has alpha 128; other types: value 7 is transparent
    int interlace = PNG_INTERLACE_NONE;
};

Bytes encodePng(const PngPicture& picture) {
    Bytes file;
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    png_set_write_fn(
        png, &file,
        [](png_structp writer, png_bytep bytes, std::size_t size) {
            auto& target = *static_cast<Bytes*>(png_get_io_ptr(writer));
            target.insert(target.end(), bytes, bytes + size);
        },
        nullptr);
    png_set_IHDR(png, info, static_cast<png_uint_32>(picture.width), static_cast<png_uint_32>(picture.height),
                 picture.depth, picture.colourType, picture.interlace, PNG_COMPRESSION_TYPE_DEFAULT,
                 PNG_FILTER_TYPE_DEFAULT);
    if (picture.colourType == PNG_COLOR_TYPE_PALETTE) {
        const png_color palette[] = {{10, 20, 30}, {200, 100, 50}};
        png_set_PLTE(png, info, palette, 2);
        const png_byte alpha[] = {255, 128};
        if (picture.transparency)
            png_set_tRNS(png, info, alpha, 2, nullptr);
    } else if (picture.transparency) {
        const png_color_16 transparent{0, 7, 7, 7, 7};
        png_set_tRNS(png, info, nullptr, 0, &transparent);
    }
    png_write_info(png, info);
    std::vector<png_bytep> rows;
    Bytes pixels = picture.pixels;
    for (int y = 0; y < picture.height; ++y)
        rows.push_back(pixels.data() + static_cast<std::size_t>(y) * png_get_rowbytes(png, info));
    png_write_image(png, rows.data());
    png_write_end(png, nullptr);
    png_destroy_write_struct(&png, &info);
    return file;
}

TEST(PngReader, TurnsEveryColourTypeIntoTexturePixels) {
    struct Case {
        const char* name;
        PngPicture picture;
        PixelFormat format;
        Bytes pixels;
    };
    const Case cases[] = {
        {"16 bits a channel, translucent",
         {1, 1, PNG_COLOR_TYPE_RGB_ALPHA, 16, {200, 9, 100, 9, 50, 9, 128, 9}},
         PixelFormat::RGBA8888,
         {100, 50, 25, 128}},
        {"8 bits a channel",
         {2, 1, PNG_COLOR_TYPE_RGB_ALPHA, 8, {9, 8, 7, 255, 9, 8, 7, 0}},
         PixelFormat::RGBA8888,
         {9, 8, 7, 255, 0, 0, 0, 0}},
        {"no alpha", {1, 2, PNG_COLOR_TYPE_RGB, 8, {1, 2, 3, 4, 5, 6}}, PixelFormat::RGB888, {1, 2, 3, 4, 5, 6}},
        {"4 bits of grey", {3, 1, PNG_COLOR_TYPE_GRAY, 4, {0x5F, 0x10}}, PixelFormat::I8, {85, 255, 17}},
        {"grey with alpha", {1, 1, PNG_COLOR_TYPE_GRAY_ALPHA, 8, {90, 30}}, PixelFormat::AI88, {90, 30}},
        {"grey with a transparent value",
         {2, 1, PNG_COLOR_TYPE_GRAY, 8, {7, 8}, true},
         PixelFormat::AI88,
         {7, 0, 8, 255}},
        {"palette", {2, 1, PNG_COLOR_TYPE_PALETTE, 1, {0x40}}, PixelFormat::RGB888, {10, 20, 30, 200, 100, 50}},
        {"translucent palette",
         {2, 1, PNG_COLOR_TYPE_PALETTE, 8, {0, 1}, true},
         PixelFormat::RGBA8888,
         {10, 20, 30, 255, 100, 50, 25, 128}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto image = PngReader::read(encodePng(c.picture));
        ASSERT_TRUE(image);
        EXPECT_EQ(image->width, c.picture.width);
        EXPECT_EQ(image->height, c.picture.height);
        EXPECT_EQ(image->format, c.format);
        EXPECT_EQ(image->premultipliedAlpha, c.format == PixelFormat::RGBA8888);
        EXPECT_EQ(pixelsOf(*image), c.pixels);
    }
}

TEST(PngReader, InterlacedPicturesArePremultipliedOnce) {
    PngPicture picture{13, 11, PNG_COLOR_TYPE_RGB_ALPHA, 8, randomBytes(13 * 11 * 4)};
    const auto plain = PngReader::read(encodePng(picture));
    picture.interlace = PNG_INTERLACE_ADAM7;
    const auto interlaced = PngReader::read(encodePng(picture));
    ASSERT_TRUE(plain && interlaced);
    EXPECT_EQ(pixelsOf(*interlaced), pixelsOf(*plain));
}

TEST(PngReader, RefusesFilesCutShort) {
    const Bytes file = encodePng({64, 64, PNG_COLOR_TYPE_RGB, 8, randomBytes(64 * 64 * 3)});
    for (const std::size_t size : {std::size_t{9}, file.size() / 2, file.size() - 1})
        EXPECT_FALSE(PngReader::read(std::span(file).first(size))) << size;
}

TEST(PremultipliedAlpha, SavedColoursComeBackTheSame) {
    for (int alpha = 1; alpha < 256; ++alpha) {
        for (int colour = 0; colour <= alpha; ++colour) {
            const auto c = static_cast<std::uint8_t>(colour);
            const std::uint8_t pixel[4] = {c, 0, c, static_cast<std::uint8_t>(alpha)};
            std::uint8_t copy[4];
            unpremultiplyRgba(pixel, copy, 1);
            premultiplyRgba(copy, 1);
            ASSERT_THAT(copy, ElementsAreArray(pixel));
        }
    }
}

// JPEG

TEST(JpegReader, DecodesColour) {
    Bytes pixels;
    for (int i = 0; i < 20 * 10; ++i)
        pixels.insert(pixels.end(), {200, 100, 50});
    const auto image = JpegReader::read(JpegWriter::write(pixels.data(), 20, 10).value());
    ASSERT_TRUE(image);
    EXPECT_EQ(image->width, 20);
    EXPECT_EQ(image->height, 10);
    EXPECT_EQ(image->format, PixelFormat::RGB888);
    EXPECT_FALSE(image->premultipliedAlpha);
    ASSERT_EQ(image->dataLength, pixels.size());
    for (std::size_t i = 0; i < pixels.size(); ++i)
        ASSERT_NEAR(image->pixels.data()[i], pixels[i], 1) << i;
}

// 8 x 8 pixels, all 77.
const Bytes K_GREY_JPEG = {
    0xFF, 0xD8, 0xFF, 0xDB, 0x00, 0x43, 0x00, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01,
    0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01,
    0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01,
    0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0xFF,
    0xC0, 0x00, 0x0B, 0x08, 0x00, 0x08, 0x00, 0x08, 0x01, 0x01, 0x11, 0x00, 0xFF, 0xC4, 0x00, 0x14, 0x00, 0x01,
    0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x09, 0xFF, 0xC4,
    0x00, 0x14, 0x10, 0x01, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00,
    0x00, 0x00, 0xFF, 0xDA, 0x00, 0x08, 0x01, 0x01, 0x00, 0x00, 0x3F, 0x00, 0x19, 0xDF, 0xFF, 0xD9,
};

TEST(JpegReader, KeepsTheOneChannelOfGreyPictures) {
    const auto image = JpegReader::read(K_GREY_JPEG);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->format, PixelFormat::I8);
    EXPECT_EQ(image->dataLength, 64u);
    EXPECT_THAT(pixelsOf(*image), Each(77));
}

TEST(JpegReader, ForgivesOnlyAMissingEndMarker) {
    const Bytes file = JpegWriter::write(randomBytes(64 * 64 * 3).data(), 64, 64).value();
    EXPECT_TRUE(JpegReader::read(std::span(file).first(file.size() - 2)));
    EXPECT_FALSE(JpegReader::read(std::span(file).first(file.size() / 2)));
    EXPECT_FALSE(JpegReader::read(std::span(file).first(100)));
}

TEST(JpegReader, RefusesEndlessScans) {
    constexpr std::size_t FRAME_MARKER = 72;
    const std::size_t scanStart = K_GREY_JPEG.size() - 14;
    const auto repeatScan = [&](int times) {
        Bytes file(K_GREY_JPEG.begin(), K_GREY_JPEG.begin() + static_cast<std::ptrdiff_t>(scanStart));
        file[FRAME_MARKER] = 0xC2; // progressive
        for (int i = 0; i < times; ++i) {
            file.insert(file.end(), K_GREY_JPEG.begin() + static_cast<std::ptrdiff_t>(scanStart),
                        K_GREY_JPEG.end() - 2);
            file[file.size() - 4] = 0; // the block's average only
        }
        file.insert(file.end(), {0xFF, 0xD9});
        return file;
    };
    const auto image = JpegReader::read(repeatScan(20));
    ASSERT_TRUE(image);
    EXPECT_THAT(pixelsOf(*image), Each(77));
    EXPECT_FALSE(JpegReader::read(repeatScan(200)));
}

// TIFF

/// A file of RGBA pixels, not compressed. `stripBytes` is what its header says of their length.
Bytes makeTiff(std::uint16_t width, std::uint16_t height, const Bytes& pixels, std::uint32_t stripBytes) {
    Bytes file = {'I', 'I', 42, 0, 8, 0, 0, 0};
    const auto put16 = [&](unsigned value) {
        file.push_back(static_cast<std::uint8_t>(value));
        file.push_back(static_cast<std::uint8_t>(value >> 8));
    };
    const auto put32 = [&](std::uint32_t value) {
        put16(value & 0xFFFF);
        put16(value >> 16);
    };
    struct Tag {
        unsigned tag;
        unsigned type; // 3: 16 bits, 4: 32 bits
        std::uint32_t count;
        std::uint32_t value;
    };
    constexpr std::uint32_t DIRECTORY_END = 8 + 2 + 11 * 12 + 4;
    const Tag tags[] = {
        {256, 3, 1, width}, {257, 3, 1, height}, {258, 3, 4, DIRECTORY_END},
        {259, 3, 1, 1},     {262, 3, 1, 2},      {273, 4, 1, DIRECTORY_END + 8},
        {277, 3, 1, 4},     {278, 3, 1, height}, {279, 4, 1, stripBytes},
        {284, 3, 1, 1},     {338, 3, 1, 2}, // alpha is not multiplied in
    };
    put16(std::size(tags));
    for (const Tag& tag : tags) {
        put16(tag.tag);
        put16(tag.type);
        put32(tag.count);
        put32(tag.value);
    }
    put32(0);
    for (int channel = 0; channel < 4; ++channel)
        put16(8);
    file.insert(file.end(), pixels.begin(), pixels.end());
    return file;
}

TEST(TiffReader, GivesTopRowFirstAndPremultiplied) {
    const auto image = TiffReader::read(makeTiff(1, 2, {10, 20, 30, 255, 255, 255, 0, 51}, 8));
    ASSERT_TRUE(image);
    EXPECT_EQ(image->format, PixelFormat::RGBA8888);
    EXPECT_TRUE(image->premultipliedAlpha);
    EXPECT_EQ(pixelsOf(*image), (Bytes{10, 20, 30, 255, 51, 51, 0, 51}));
}

TEST(TiffReader, UnreadablePixelsAreTransparent) {
    const auto image = TiffReader::read(makeTiff(30, 40, {}, 30 * 40 * 4));
    ASSERT_TRUE(image);
    EXPECT_EQ(image->width, 30);
    EXPECT_EQ(image->height, 40);
    EXPECT_EQ(image->dataLength, 30u * 40 * 4);
    EXPECT_THAT(pixelsOf(*image), Each(0));
}

TEST(TiffReader, RefusesShortHeadersAndHugeSides) {
    EXPECT_FALSE(TiffReader::read(Bytes{'I', 'I', 42, 0, 8}));
    EXPECT_FALSE(TiffReader::read(makeTiff(20000, 1, {}, 4)));
}

// WebP

TEST(WebpReader, KeepsColoursStraight) {
    const Bytes pixels = {200, 100, 50, 128, 1, 2, 3, 255};
    std::uint8_t* encoded = nullptr;
    const std::size_t size = WebPEncodeLosslessRGBA(pixels.data(), 2, 1, 8, &encoded);
    const Bytes file(encoded, encoded + size);
    WebPFree(encoded);

    const auto image = WebpReader::read(file);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->format, PixelFormat::RGBA8888);
    EXPECT_FALSE(image->premultipliedAlpha);
    EXPECT_EQ(pixelsOf(*image), pixels);
    EXPECT_FALSE(WebpReader::read(std::span(file).first(size - 6)));
}

// TGA

Bytes makeTga(std::uint8_t type, unsigned width, unsigned height, std::uint8_t depth, std::uint8_t descriptor,
              const Bytes& data) {
    Bytes file(18);
    file[2] = type;
    file[12] = static_cast<std::uint8_t>(width);
    file[13] = static_cast<std::uint8_t>(width >> 8);
    file[14] = static_cast<std::uint8_t>(height);
    file[15] = static_cast<std::uint8_t>(height >> 8);
    file[16] = depth;
    file[17] = descriptor;
    file.insert(file.end(), data.begin(), data.end());
    return file;
}

TEST(TgaReader, DecodesEachKind) {
    struct Case {
        const char* name;
        Bytes file;
        PixelFormat format;
        Bytes pixels;
    };
    const Case cases[] = {
        {"32 bits", makeTga(2, 1, 1, 32, 0, {3, 2, 1, 9}), PixelFormat::RGBA8888, {1, 2, 3, 9}},
        {"16 bits stay as stored", makeTga(2, 2, 1, 16, 0, {1, 2, 3, 4}), PixelFormat::RGB5A1, {1, 2, 3, 4}},
        {"grey", makeTga(3, 2, 2, 8, 0, {1, 2, 3, 4}), PixelFormat::I8, {1, 2, 3, 4}},
        {"stored top row first", makeTga(3, 2, 3, 8, 0x20, {1, 2, 3, 4, 5, 6}), PixelFormat::I8, {5, 6, 3, 4, 1, 2}},
        {"packets",
         makeTga(10, 4, 1, 24, 0, {0x81, 3, 2, 1, 0x01, 6, 5, 4, 9, 8, 7}),
         PixelFormat::RGB888,
         {1, 2, 3, 1, 2, 3, 4, 5, 6, 7, 8, 9}},
        {"packets longer than the picture",
         makeTga(10, 2, 1, 24, 0, {0xFF, 3, 2, 1}),
         PixelFormat::RGB888,
         {1, 2, 3, 1, 2, 3}},
        {"packets that end early leave the rest black",
         makeTga(10, 3, 1, 24, 0, {0x02, 3, 2, 1, 6, 5}),
         PixelFormat::RGB888,
         {1, 2, 3, 0, 0, 0, 0, 0, 0}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto image = TgaReader::read(c.file);
        ASSERT_TRUE(image);
        EXPECT_EQ(image->format, c.format);
        EXPECT_FALSE(image->premultipliedAlpha);
        EXPECT_EQ(pixelsOf(*image), c.pixels);
    }
}

TEST(TgaReader, TellsWhyAFileIsRefused) {
    using Status = TgaInfo::Status;
    EXPECT_EQ(loadTga(Bytes(17)).status, Status::SHORT_HEADER_OR_NO_MEMORY);
    EXPECT_EQ(loadTga(makeTga(1, 1, 1, 8, 0, {1})).status, Status::COLOUR_MAPPED);
    EXPECT_EQ(loadTga(makeTga(11, 1, 1, 8, 0, {1})).status, Status::OTHER_KIND);
    EXPECT_EQ(loadTga(makeTga(2, 2, 1, 24, 0, {1, 2, 3, 4, 5})).status, Status::SHORT_PIXELS);
    EXPECT_EQ(loadTga(makeTga(2, 40000, 1, 32, 0, {})).status, Status::SHORT_HEADER_OR_NO_MEMORY);
    // A few bytes of junk must not reserve gigabytes.
    EXPECT_EQ(loadTga(makeTga(10, 32767, 32767, 32, 0, {})).status, Status::SHORT_HEADER_OR_NO_MEMORY);
    EXPECT_EQ(loadTga(makeTga(2, 1, 1, 8, 0, {1})).status, Status::OTHER_KIND);
}

} // namespace
