#include "engine/renderer/Texture2D.h"

#include "engine/platform/Image.h"
#include "engine/renderer/FontDefinition.h"
#include "engine/renderer/MipmapInfo.h"
#include "tests/support/DrawTexture.h"
#include "tests/support/GLTest.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr int K_SIDE = 3; // rows of odd length show a wrong alignment

class Texture2DTest : public GLTest {
protected:
    Texture2DTest() : GLTest(K_SIDE, K_SIDE) {}

    static std::vector<Color4B> shown(const Texture2D& texture) {
        drawTexture(texture);
        return readPixels(0, 0, K_SIDE, K_SIDE);
    }

    static GLint filter(const Texture2D& texture, GLenum name) {
        GLStateCache::bindTexture2D(texture.getName());
        GLint value = 0;
        glGetTexParameteriv(GL_TEXTURE_2D, name, &value);
        return value;
    }

    static RefPtr<Image> rawImage(const std::vector<Color4B>& pixels, int width, int height) {
        auto image = makeRef<Image>();
        image->initWithRawData(&pixels[0].r, static_cast<ssize_t>(pixels.size() * 4), width, height, 8, true);
        return image;
    }
};

} // namespace

TEST_F(Texture2DTest, ShowsPixelsOfEveryFormat) {
    // Channels that survive in 4 bits too, so that each format can be compared exactly.
    const Color4B source[] = {{255, 0, 0, 255}, {0, 255, 0, 255}, {0, 0, 255, 255}, {255, 255, 0, 255},  {0, 0, 0, 255},
                              {0, 0, 0, 0},     {255, 0, 255, 0}, {0, 255, 255, 0}, {255, 255, 255, 255}};
    const auto grey = [](Color4B c) {
        return static_cast<std::uint8_t>((299 * c.r + 587 * c.g + 114 * c.b + 500) / 1000);
    };
    struct {
        PixelFormat format;
        std::function<Color4B(Color4B)> expected;
    } const cases[] = {
        {PixelFormat::RGBA8888, [](Color4B c) { return c; }},
        {PixelFormat::RGBA4444, [](Color4B c) { return c; }},
        {PixelFormat::RGB5A1, [](Color4B c) { return c; }},
        {PixelFormat::RGB888, [](Color4B c) { return Color4B(c.r, c.g, c.b, 255); }},
        {PixelFormat::RGB565, [](Color4B c) { return Color4B(c.r, c.g, c.b, 255); }},
        {PixelFormat::A8, [](Color4B c) { return Color4B(0, 0, 0, c.a); }},
        {PixelFormat::I8, [&](Color4B c) { return Color4B(grey(c), grey(c), grey(c), 255); }},
        {PixelFormat::AI88, [&](Color4B c) { return Color4B(grey(c), grey(c), grey(c), c.a); }},
    };
    const auto image = rawImage({std::begin(source), std::end(source)}, K_SIDE, K_SIDE);
    const auto texture = makeRef<Texture2D>();
    for (const auto& [format, expected] : cases) {
        SCOPED_TRACE(static_cast<int>(format));
        ASSERT_TRUE(texture->initWithImage(image, format));
        EXPECT_EQ(texture->getPixelFormat(), format);
        EXPECT_TRUE(texture->hasPremultipliedAlpha());
        std::vector<Color4B> pixels;
        std::transform(std::begin(source), std::end(source), std::back_inserter(pixels), expected);
        EXPECT_EQ(shown(*texture), pixels);
    }

    std::vector<Color4B> swapped(std::begin(source), std::end(source));
    for (Color4B& pixel : swapped)
        std::swap(pixel.r, pixel.b);
    ASSERT_TRUE(
        texture->initWithData(swapped.data(), 4 * K_SIDE * K_SIDE, PixelFormat::BGRA8888, K_SIDE, K_SIDE, Size()));
    EXPECT_EQ(shown(*texture), std::vector<Color4B>(std::begin(source), std::end(source)));
}

TEST_F(Texture2DTest, ReportsAFailedUpload) {
    const std::vector<std::uint8_t> pixels(64);
    const auto texture = makeRef<Texture2D>();
    const auto upload = [&](PixelFormat format, ssize_t length, int side) {
        return texture->initWithData(pixels.data(), length, format, side, side, Size());
    };
    EXPECT_TRUE(upload(PixelFormat::RGBA8888, 64, 4));
    EXPECT_FALSE(upload(PixelFormat::RGBA8888, 63, 4)) << "would be read past its end";
    EXPECT_FALSE(upload(PixelFormat::AUTO, 64, 4));
    EXPECT_FALSE(upload(PixelFormat::ETC, 64, 4));
    EXPECT_FALSE(upload(PixelFormat::PVRTC4, 64, 8)) << "there is no hardware for it";
    EXPECT_FALSE(upload(PixelFormat::RGBA8888, 64, -1)) << "the GL refuses it";
    EXPECT_FALSE(texture->initWithImage(nullptr));

    const int maxSize = Configuration::getInstance()->getMaxTextureSize();
    const std::vector<Color4B> row(static_cast<std::size_t>(maxSize) + 1);
    EXPECT_TRUE(texture->initWithImage(rawImage(row, maxSize, 1).get()));
    EXPECT_FALSE(texture->initWithImage(rawImage(row, maxSize + 1, 1).get()));
}

TEST_F(Texture2DTest, IsNotBlamedForAnEarlierError) {
    glEnable(GL_TEXTURE_WRAP_S); // no capability
    const Color4B pixel;
    EXPECT_TRUE(makeRef<Texture2D>()->initWithData(&pixel, 4, PixelFormat::RGBA8888, 1, 1, Size()));
}

TEST_F(Texture2DTest, TakesMipmapLevelsOnlyWhole) {
    const std::vector<std::uint8_t> pixels(4 * 2 * 4, 200);
    MipmapInfo levels[] = {{pixels.data(), 32}, {pixels.data(), 8}, {pixels.data(), 4}}; // 4x2, 2x1, 1x1
    const auto texture = makeRef<Texture2D>();
    ASSERT_TRUE(texture->initWithMipmaps(levels, 3, PixelFormat::RGBA8888, 4, 2));
    EXPECT_TRUE(texture->hasMipmaps());
    EXPECT_EQ(filter(*texture, GL_TEXTURE_MIN_FILTER), GL_LINEAR_MIPMAP_NEAREST);
    EXPECT_EQ(shown(*texture), std::vector<Color4B>(K_SIDE * K_SIDE, Color4B(200, 200, 200, 200)));

    levels[2].length = 3;
    EXPECT_FALSE(texture->initWithMipmaps(levels, 3, PixelFormat::RGBA8888, 4, 2));
}

TEST_F(Texture2DTest, ReplacesARectangle) {
    std::vector<std::uint8_t> page(K_SIDE * K_SIDE, 0);
    const auto texture = makeRef<Texture2D>();
    const std::uint8_t column[] = {11, 22};
    EXPECT_FALSE(texture->updateWithData(column, 1, 1, 1, 2)) << "nothing there yet";
    ASSERT_TRUE(texture->initWithData(page.data(), K_SIDE * K_SIDE, PixelFormat::A8, K_SIDE, K_SIDE, Size()));

    // An upload with long rows leaves the GL reading rows at multiples of 8 bytes.
    const std::vector<std::uint8_t> wide(64);
    ASSERT_TRUE(makeRef<Texture2D>()->initWithData(wide.data(), 64, PixelFormat::RGBA8888, 4, 4, Size()));
    ASSERT_TRUE(texture->updateWithData(column, 1, 1, 1, 2));
    std::vector<Color4B> expected(K_SIDE * K_SIDE);
    expected[4].a = 11;
    expected[7].a = 22;
    EXPECT_EQ(shown(*texture), expected);
}

TEST_F(Texture2DTest, KeepsItsFilteringAcrossUploads) {
    const auto texture = makeRef<Texture2D>();
    texture->setAliasFiltering();
    const Color4B pixel;
    ASSERT_TRUE(texture->initWithData(&pixel, 4, PixelFormat::RGBA8888, 1, 1, Size()));
    EXPECT_EQ(filter(*texture, GL_TEXTURE_MIN_FILTER), GL_NEAREST);
    EXPECT_EQ(filter(*texture, GL_TEXTURE_MAG_FILTER), GL_NEAREST);
    texture->setAntiAliasFiltering();
    EXPECT_EQ(filter(*texture, GL_TEXTURE_MIN_FILTER), GL_LINEAR);
    EXPECT_EQ(filter(*texture, GL_TEXTURE_MAG_FILTER), GL_LINEAR);
}

TEST_F(Texture2DTest, HoldsTextInTheSystemFont) {
    FontDefinition definition;
    definition.fontSize = 20;
    definition.dimensions = Size(100, 60);
    definition.shadow.enabled = true;
    const auto texture = makeRef<Texture2D>();
    EXPECT_FALSE(texture->initWithString("", definition));
    ASSERT_TRUE(texture->initWithString("Kamera", definition));
    EXPECT_EQ(texture->getContentSizeInPixels(), Size(100, 60));
    EXPECT_EQ(texture->getPixelFormat(), PixelFormat::RGBA8888);
    EXPECT_TRUE(texture->hasPremultipliedAlpha());

    Texture2D::setDefaultAlphaPixelFormat(PixelFormat::RGBA4444);
    ASSERT_TRUE(texture->initWithString("Kamera", definition));
    EXPECT_EQ(texture->getPixelFormat(), PixelFormat::RGBA4444);
}

TEST_F(Texture2DTest, FallsBackToTheWholeTexturesInsets) {
    const auto texture = makeRef<Texture2D>();
    EXPECT_FALSE(texture->hasNinePatchInfo());
    int places[2]; // frames are only compared
    auto* known = reinterpret_cast<SpriteFrame*>(&places[0]);
    auto* unknown = reinterpret_cast<SpriteFrame*>(&places[1]);
    texture->addSpriteFrameCapInset(known, Rect(1, 2, 3, 4));
    texture->addSpriteFrameCapInset(nullptr, Rect(5, 6, 7, 8));
    EXPECT_EQ(texture->getSpriteFrameCapInset(known), Rect(1, 2, 3, 4));
    EXPECT_EQ(texture->getSpriteFrameCapInset(unknown), Rect(5, 6, 7, 8));
}
