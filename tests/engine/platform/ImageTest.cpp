#include "engine/platform/Image.h"
#include "engine/core/RefPtr.h"
#include "tests/support/TemporaryHome.h"

#include <gmock/gmock.h>
#include <span>
#include <thread>
#include <zlib.h>

using namespace engine;
using testing::ElementsAreArray;

namespace {

// 2 x 2 pixels whose colours are premultiplied.
constexpr unsigned char K_PIXELS[] = {255, 0, 0, 255, 100, 50, 25, 128, 0, 0, 0, 0, 1, 2, 3, 3};

std::span<const std::uint8_t> pixelsOf(const Image& image) {
    return {image.getData(), static_cast<std::size_t>(image.getDataLength())};
}

bool load(Image& image, const std::string& bytes) {
    return image.initWithImageData(reinterpret_cast<const unsigned char*>(bytes.data()),
                                   static_cast<ssize_t>(bytes.size()));
}

std::string gzip(const std::string& bytes) {
    z_stream stream{};
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, MAX_WBITS + 16, 8, Z_DEFAULT_STRATEGY);
    std::string packed(deflateBound(&stream, bytes.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = static_cast<uInt>(bytes.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

TEST(Image, SavesAndLoadsTheSamePixels) {
    const TemporaryHome home;
    const auto drawn = makeRef<Image>();
    ASSERT_TRUE(drawn->initWithRawData(K_PIXELS, 0, 2, 2, 8, false));

    // ".png" counts anywhere in the name.
    for (const std::string name : {"snapshot.PNG", "snapshot.png.part"}) {
        ASSERT_TRUE(drawn->saveToFile(home.path() + name, false));
        const auto loaded = makeRef<Image>();
        ASSERT_TRUE(loaded->initWithFullPath(home.path() + name));
        EXPECT_EQ(loaded->getFileType(), Image::Format::PNG);
        EXPECT_EQ(loaded->getFilePath(), home.path() + name);
        EXPECT_TRUE(loaded->hasAlpha());
        EXPECT_TRUE(loaded->hasPremultipliedAlpha());
        EXPECT_THAT(pixelsOf(*loaded), ElementsAreArray(K_PIXELS));
    }
}

TEST(Image, DropsAlphaWhereAskedOrNotPossible) {
    const TemporaryHome home;
    const std::vector<unsigned char> pixels(16 * 16 * 4, 90);
    const auto drawn = makeRef<Image>();
    ASSERT_TRUE(drawn->initWithRawData(pixels.data(), 0, 16, 16, 8, true));

    const auto loaded = makeRef<Image>();
    ASSERT_TRUE(drawn->saveToFile(home.path() + "a.png", true));
    ASSERT_TRUE(loaded->initWithFullPath(home.path() + "a.png"));
    EXPECT_EQ(loaded->getRenderFormat(), PixelFormat::RGB888);
    EXPECT_THAT(pixelsOf(*loaded), testing::Each(90));

    ASSERT_TRUE(drawn->saveToFile(home.path() + "a.jpg", false));
    ASSERT_TRUE(loaded->initWithFullPath(home.path() + "a.jpg"));
    EXPECT_EQ(loaded->getFileType(), Image::Format::JPEG);
    EXPECT_EQ(loaded->getWidth(), 16);
    EXPECT_THAT(pixelsOf(*loaded), testing::Each(90));

    // What was loaded without alpha can be saved again.
    EXPECT_TRUE(loaded->saveToFile(home.path() + "b.png", false));
}

TEST(Image, ReportsWhatCannotBeSaved) {
    const TemporaryHome home;
    const auto image = makeRef<Image>();
    EXPECT_FALSE(image->saveToFile(home.path() + "empty.png", false));
    ASSERT_TRUE(image->initWithRawData(K_PIXELS, 0, 2, 2, 8, true));
    EXPECT_FALSE(image->saveToFile(home.path() + "missing/a.png", false));
    EXPECT_FALSE(image->saveToFile(home.path() + "missing/a.jpg", false));

    const std::string greyTga("\0\0\3\0\0\0\0\0\0\0\0\0\1\0\1\0\x08\0\x55", 19);
    ASSERT_TRUE(load(*image, greyTga));
    EXPECT_FALSE(image->saveToFile(home.path() + "grey.png", false));
}

TEST(Image, UnpacksCompressedFiles) {
    const TemporaryHome home;
    const auto image = makeRef<Image>();
    ASSERT_TRUE(image->initWithRawData(K_PIXELS, 0, 2, 2, 8, true));
    ASSERT_TRUE(image->saveToFile(home.path() + "a.png", false));

    const std::string packed = gzip(home.read("a.png"));
    const auto loaded = makeRef<Image>();
    ASSERT_TRUE(load(*loaded, packed));
    EXPECT_THAT(pixelsOf(*loaded), ElementsAreArray(K_PIXELS));
    EXPECT_FALSE(load(*loaded, packed.substr(0, 12)));
}

TEST(Image, TellsFormatsByTheirContent) {
    const auto image = makeRef<Image>();
    const std::string rgbTga("\0\0\2\0\0\0\0\0\0\0\0\0\1\0\1\0\x20\0\3\2\1\4", 22);
    ASSERT_TRUE(load(*image, rgbTga));
    EXPECT_EQ(image->getFileType(), Image::Format::TGA);
    EXPECT_THAT(pixelsOf(*image), ElementsAreArray({1, 2, 3, 4}));

    std::string pkm("PKM 10\0\0\0\4\0\4\0\4\0\4", 16);
    ASSERT_TRUE(load(*image, pkm + std::string(8, '\0')));
    EXPECT_EQ(image->getFileType(), Image::Format::ETC);

    std::string dds(136, '\0');
    dds.replace(0, 4, "DDS ");
    dds.replace(84, 4, "DXT1");
    dds[12] = dds[16] = 4;
    ASSERT_TRUE(load(*image, dds));
    EXPECT_EQ(image->getFileType(), Image::Format::S3TC);

    std::string ktx(76, '\0');
    ktx.replace(0, 4, "\xABKTX");
    ktx.replace(28, 2, "\x92\x8C");
    ktx[36] = ktx[40] = 4;
    ktx[56] = 1;
    ASSERT_TRUE(load(*image, ktx));
    EXPECT_EQ(image->getFileType(), Image::Format::ATITC);

    std::string pvr(53, '\0');
    pvr[4] = pvr[8] = pvr[20] = 1;
    pvr[16] = 0x16;
    pvr.replace(44, 4, "PVR!");
    ASSERT_TRUE(load(*image, pvr));
    EXPECT_EQ(image->getFileType(), Image::Format::PVR);
    EXPECT_FALSE(image->hasPremultipliedAlpha());
    Image::setPvrAlphaPremultiplied(true);
    ASSERT_TRUE(load(*image, pvr));
    EXPECT_TRUE(image->hasPremultipliedAlpha());
}

TEST(Image, RefusesBytesThatAreNoPicture) {
    const auto image = makeRef<Image>();
    EXPECT_FALSE(image->initWithImageData(nullptr, 10));
    for (const std::string& bytes : {std::string(), std::string("x"), std::string("\x89PNG\r\n\x1A\n"),
                                     std::string("II\x2A\0\x08", 5), std::string("DDS"), std::string(200, 'x')})
        EXPECT_FALSE(load(*image, bytes)) << bytes;
    EXPECT_FALSE(image->initWithFullPath("/no/such/file.png"));
    EXPECT_FALSE(image->initWithImageFile("no-such-file.png"));
    EXPECT_FALSE(image->initWithRawData(K_PIXELS, 16, 0, 2, 8, false));
    EXPECT_FALSE(image->initWithRawData(K_PIXELS, 16, 2, -2, 8, false));
    EXPECT_FALSE(image->initWithRawData(K_PIXELS, 16, 20000, 1, 8, false));
    EXPECT_FALSE(image->hasAlpha());
}

TEST(Image, DecodesOnALoadingThread) {
    const TemporaryHome home;
    const auto drawn = makeRef<Image>();
    ASSERT_TRUE(drawn->initWithRawData(K_PIXELS, 16, 2, 2, 8, true));
    ASSERT_TRUE(drawn->saveToFile(home.path() + "a.png", false));

    ASSERT_TRUE(drawn->initWithFullPath(home.path() + "a.png")); // makes the shared file utilities

    const auto loaded = makeRef<Image>();
    const auto loadRepeatedly = [&home](Image& image) {
        for (int i = 0; i < 50; ++i)
            EXPECT_TRUE(image.initWithFullPath(home.path() + "a.png"));
    };
    std::thread loader([&] { loadRepeatedly(*loaded); });
    loadRepeatedly(*drawn);
    loader.join();
    EXPECT_THAT(pixelsOf(*loaded), ElementsAreArray(K_PIXELS));
}

} // namespace
