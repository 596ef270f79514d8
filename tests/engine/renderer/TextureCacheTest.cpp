#include "engine/renderer/TextureCache.h"

#include "engine/core/AutoreleasePool.h"
#include "engine/core/Director.h"
#include "engine/core/PoolManager.h"
#include "engine/core/Scheduler.h"
#include "engine/platform/Image.h"
#include "engine/renderer/Texture2D.h"
#include "tests/support/DrawTexture.h"
#include "tests/support/GLTest.h"
#include "tests/support/TemporaryHome.h"
#include "tests/support/WritePng.h"

#include <chrono>
#include <thread>

using namespace engine;

namespace {

class TextureCacheTest : public GLTest {
protected:
    TextureCacheTest() : GLTest(1, 1) {}

    /// A picture of one colour; gives its full path.
    std::string picture(const std::string& name, Color4B color, unsigned width = 1) const {
        std::vector<std::uint8_t> pixels;
        for (unsigned x = 0; x < width; ++x)
            pixels.insert(pixels.end(), {color.r, color.g, color.b, color.a});
        EXPECT_TRUE(writePng(m_home.path() + name, PNG_FORMAT_RGBA, width, 1, pixels));
        return m_home.path() + name;
    }

    /// Lets frames go by until `done` holds.
    static bool runFrames(const std::function<bool()>& done) {
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(30);
        while (!done() && std::chrono::steady_clock::now() < deadline) {
            Director::getInstance()->getScheduler()->update(1 / 60.0F);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return done();
    }

    static Color4B shown(const Texture2D* texture) {
        drawTexture(*texture);
        return readPixel(0, 0);
    }

    static constexpr Color4B K_ORANGE{255, 128, 0, 255};

    TemporaryHome m_home;
    RefPtr<TextureCache> m_cache = makeRef<TextureCache>();
};

} // namespace

TEST_F(TextureCacheTest, LoadsAFileOnce) {
    const std::string path = picture("orange.png", K_ORANGE);
    Texture2D* texture = m_cache->addImage(path);
    ASSERT_TRUE(texture);
    EXPECT_EQ(shown(texture), K_ORANGE);
    EXPECT_EQ(m_cache->addImage(path), texture);
    EXPECT_EQ(m_cache->getTextureForKey(path), texture);
    EXPECT_EQ(texture->getReferenceCount(), 1u);
}

TEST_F(TextureCacheTest, DecodesOnItsThreadAndAnswersInOrder) {
    constexpr int K_COUNT = 40;
    std::vector<Color4B> colors;
    std::vector<Texture2D*> textures;
    for (int i = 0; i < K_COUNT; ++i) {
        colors.emplace_back(static_cast<std::uint8_t>(i * 6), 10, 200, 255);
        // Each file is asked for twice before it is there.
        const std::string path = picture("picture" + std::to_string(i) + ".png", colors.back());
        for (int time = 0; time < 2; ++time)
            m_cache->addImageAsync(path, [&](Texture2D* texture) { textures.push_back(texture); });
    }
    EXPECT_TRUE(textures.empty());
    ASSERT_TRUE(runFrames([&] { return textures.size() == 2 * K_COUNT; }));
    for (int i = 0; i < K_COUNT; ++i) {
        EXPECT_EQ(textures[2 * i], textures[2 * i + 1]);
        ASSERT_TRUE(textures[2 * i]);
        EXPECT_EQ(shown(textures[2 * i]), colors[i]);
    }

    // The thread sleeps now, and has to wake up again.
    Texture2D* late = nullptr;
    m_cache->addImageAsync(picture("late.png", K_ORANGE), [&](Texture2D* texture) { late = texture; });
    EXPECT_TRUE(runFrames([&] { return late != nullptr; }));
}

TEST_F(TextureCacheTest, AnswersAtOnceWhatItKnows) {
    const std::string path = picture("orange.png", K_ORANGE);
    Texture2D* texture = m_cache->addImage(path);
    std::vector<Texture2D*> answers;
    const auto callback = [&](Texture2D* answer) { answers.push_back(answer); };
    m_cache->addImageAsync(path, callback);
    m_cache->addImageAsync(m_home.path() + "missing.png", callback);
    m_cache->addImageAsync("", callback);
    EXPECT_EQ(answers, (std::vector<Texture2D*>{texture, nullptr, nullptr}));
}

TEST_F(TextureCacheTest, KeepsNothingThatFailed) {
    const auto tooWide = static_cast<unsigned>(Configuration::getInstance()->getMaxTextureSize()) + 1;
    for (const std::string& path : {picture("wide.png", K_ORANGE, tooWide), m_home.write("broken.png", "\x89PNG")}) {
        SCOPED_TRACE(path);
        EXPECT_FALSE(m_cache->addImage(path));
        int calls = 0;
        Texture2D* answer = nullptr;
        m_cache->addImageAsync(path, [&](Texture2D* texture) {
            ++calls;
            answer = texture;
        });
        EXPECT_TRUE(runFrames([&] { return calls == 1; }));
        EXPECT_FALSE(answer);
        EXPECT_FALSE(m_cache->getTextureForKey(path));
    }

    // Sprites need a texture in any case.
    const auto image = makeRef<Image>();
    const std::vector<Color4B> row(tooWide);
    image->initWithRawData(&row[0].r, 4 * tooWide, static_cast<int>(tooWide), 1, 8, false);
    const Texture2D* blank = m_cache->addImage(image, "blank");
    ASSERT_TRUE(blank);
    EXPECT_EQ(blank->getName(), 0u);
    EXPECT_FALSE(m_cache->getTextureForKey("blank"));
}

TEST_F(TextureCacheTest, ForgetsCallbacksButLoads) {
    const std::string first = picture("first.png", K_ORANGE);
    const std::string second = picture("second.png", K_ORANGE);
    const auto unexpected = [](Texture2D*) { ADD_FAILURE() << "was taken back"; };
    m_cache->addImageAsync(first, unexpected);
    m_cache->unbindImageAsync(first);
    m_cache->addImageAsync(second, unexpected);
    m_cache->unbindAllImageAsync();
    EXPECT_TRUE(runFrames([&] { return m_cache->getTextureForKey(first) && m_cache->getTextureForKey(second); }));
}

TEST_F(TextureCacheTest, EndsWithRequestsUnderWay) {
    for (int i = 0; i < 20; ++i) {
        m_cache->addImageAsync(picture("p" + std::to_string(i) + ".png", K_ORANGE, 4000),
                               [](Texture2D*) { ADD_FAILURE() << "called after the end"; });
    }
    m_cache->waitForQuit();
    Director::getInstance()->getScheduler()->update(1 / 60.0F);
    m_cache = nullptr;
    Director::getInstance()->getScheduler()->update(1 / 60.0F);
}

TEST_F(TextureCacheTest, RemovesWhatNobodyHolds) {
    const std::string held = picture("held.png", K_ORANGE);
    const std::string unused = picture("unused.png", K_ORANGE);
    const RefPtr<Texture2D> texture = m_cache->addImage(held);
    m_cache->addImage(unused);
    m_cache->removeUnusedTextures();
    EXPECT_EQ(m_cache->getTextureForKey(held), texture.get());
    EXPECT_FALSE(m_cache->getTextureForKey(unused));
    m_cache->removeTextureForKey(held);
    EXPECT_FALSE(m_cache->getTextureForKey(held));
}

TEST_F(TextureCacheTest, ReadsTheInsetsOfNinePatches) {
    std::vector<std::uint8_t> pixels(8 * 8 * 4);
    for (const int marked : {2, 3, 4, 1 * 8, 2 * 8})
        pixels[marked * 4 + 3] = 255;
    const std::string path = m_home.path() + "button.9.png";
    ASSERT_TRUE(writePng(path, PNG_FORMAT_RGBA, 8, 8, pixels));

    const Texture2D* texture = m_cache->addImage(path);
    ASSERT_TRUE(texture && texture->hasNinePatchInfo());
    EXPECT_EQ(texture->getSpriteFrameCapInset(nullptr), Rect(2, 1, 3, 2));

    m_cache->removeAllTextures();
    texture = nullptr;
    m_cache->addImageAsync(path, [&](Texture2D* loaded) { texture = loaded; });
    ASSERT_TRUE(runFrames([&] { return texture != nullptr; }));
    EXPECT_EQ(texture->getSpriteFrameCapInset(nullptr), Rect(2, 1, 3, 2));
}

TEST_F(TextureCacheTest, AddsUpItsMemory) {
    EXPECT_EQ(m_cache->getCachedTextureInfo(), "TextureCache dumpDebugInfo: 0 textures, for 0 KB (0.00 MB)\n");
    const std::vector<Color4B> pixels(64 * 64);
    const auto image = makeRef<Image>();
    image->initWithRawData(&pixels[0].r, 64 * 64 * 4, 64, 64, 8, false);
    const RefPtr<Texture2D> texture = m_cache->addImage(image, "square");
    PoolManager::getInstance()->getCurrentPool()->clear();
    EXPECT_EQ(m_cache->getCachedTextureInfo(),
              "\"square\" rc=2 id=" + std::to_string(texture->getName()) +
                  " 64 x 64 @ 32 bpp => 16 KB\nTextureCache dumpDebugInfo: 1 textures, for 16 KB (0.02 MB)\n");
}
