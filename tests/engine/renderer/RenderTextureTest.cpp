#include "engine/renderer/RenderTexture.h"

#include "engine/platform/FileUtils.h"
#include "engine/renderer/Sprite.h"
#include "tests/support/PixelTest.h"
#include "tests/support/PixelTexture.h"
#include "tests/support/TemporaryHome.h"

#include <filesystem>

using namespace engine;

namespace {

const Color4B CLEAR;

class RenderTextureTest : public PixelTest {
protected:
    /// 20 x 10 points: red with a green child in its upper left corner and a blue one, turned, in the lower right.
    static RefPtr<Node> makeTree() {
        const auto makeBlock = [](float width, float height, const Color3B& color) {
            Sprite* sprite = Sprite::create();
            sprite->setTextureRect(Rect(0, 0, width, height));
            sprite->setColor(color);
            return sprite;
        };
        Sprite* root = makeBlock(20, 10, Color3B::RED);
        root->setAnchorPoint(Vec2());
        Sprite* upperLeft = makeBlock(4, 4, Color3B::GREEN);
        upperLeft->setPosition(2, 8);
        root->addChild(upperLeft);
        Sprite* lowerRight = makeBlock(4, 8, Color3B::BLUE);
        lowerRight->setPosition(16, 2);
        lowerRight->setRotation(90);
        root->addChild(lowerRight);
        return root;
    }

    TemporaryHome m_home;
    RefPtr<RenderTexture> m_renderTexture = RenderTexture::create(24, 12);
};

TEST_F(RenderTextureTest, SavesATreeUprightAfterTheNextFrame) {
    const auto onScreen = makePixelTexture(1, {Color4B::WHITE});
    Sprite* sprite = Sprite::createWithTexture(onScreen);
    sprite->setAnchorPoint(Vec2());
    sprite->setPosition(40, 50);
    scene->addChild(sprite);
    drawFrame();

    const auto tree = makeTree();
    m_renderTexture->beginWithClear(0, 0, 0, 0);
    tree->visit();
    m_renderTexture->end();
    std::string saved;
    EXPECT_TRUE(m_renderTexture->saveToFile("tree.PNG", Image::Format::JPEG, true,
                                            [&](RenderTexture*, const std::string& path) { saved = path; }));
    const std::string path = FileUtils::getInstance()->getWritablePath() + "tree.PNG";
    EXPECT_FALSE(std::filesystem::exists(path));
    drawFrame();
    EXPECT_EQ(saved, path);
    EXPECT_EQ(pixel(40, 50), Color4B::WHITE) << "the scene keeps its projection and viewport";
    EXPECT_EQ(pixel(2, 2), Color4B::BLACK) << "the tree belongs into the texture alone";

    const auto image = makeRef<Image>();
    ASSERT_TRUE(image->initWithFullPath(path));
    EXPECT_EQ(image->getFileType(), Image::Format::PNG);
    ASSERT_EQ(image->getWidth(), 24);
    ASSERT_EQ(image->getHeight(), 12);
    const auto* pixels = reinterpret_cast<const Color4B*>(image->getData());
    const auto fromTop = [=](int x, int y) { return pixels[y * 24 + x]; };
    EXPECT_EQ(fromTop(0, 1), CLEAR);
    EXPECT_EQ(fromTop(0, 2), Color4B::GREEN);
    EXPECT_EQ(fromTop(3, 5), Color4B::GREEN);
    EXPECT_EQ(fromTop(4, 2), Color4B::RED);
    EXPECT_EQ(fromTop(0, 11), Color4B::RED);
    EXPECT_EQ(fromTop(12, 11), Color4B::BLUE);
    EXPECT_EQ(fromTop(19, 8), Color4B::BLUE);
    EXPECT_EQ(fromTop(20, 11), CLEAR);
}

TEST_F(RenderTextureTest, ShowsUprightWhatWasDrawn) {
    const auto tree = makeTree();
    m_renderTexture->setPosition(32, 36); // the texture's centre
    scene->addChild(m_renderTexture);
    m_renderTexture->beginWithClear(0, 0, 0, 0);
    tree->visit();
    m_renderTexture->end();
    drawFrame();
    EXPECT_EQ(pixel(20, 39), Color4B::GREEN);
    EXPECT_EQ(pixel(20, 30), Color4B::RED);
    EXPECT_EQ(pixel(38, 30), Color4B::BLUE);
}

TEST_F(RenderTextureTest, ClearsDepthWhileItsMaskIsOff) {
    const auto renderTexture = makeRef<RenderTexture>();
    ASSERT_TRUE(renderTexture->initWithWidthAndHeight(8, 8, PixelFormat::RGBA8888, 0x88F0));
    const auto drawBehind = [&](float depth) {
        Sprite* sprite = Sprite::create();
        sprite->setTextureRect(Rect(0, 0, 16, 16));
        Director::getInstance()->setDepthTest(true);
        renderTexture->beginWithClear(0, 0, 0, 0, depth);
        sprite->visit();
        renderTexture->end();
        drawFrame();
        Director::getInstance()->setDepthTest(false);
        const auto image = renderTexture->newImage(false);
        return *reinterpret_cast<const Color4B*>(image->getData());
    };
    EXPECT_EQ(drawBehind(0), CLEAR);
    EXPECT_EQ(drawBehind(1), Color4B::WHITE);
}

// However many pixels the window has.
TEST_F(RenderTextureTest, DrawsThinLinesAsThinAsTheyAre) {
    const RefPtr<RenderTexture> large = RenderTexture::create(4 * SIZE, 4 * SIZE);
    const RefPtr<Sprite> line = Sprite::create();
    line->setTextureRect(Rect(0, 0, 4 * SIZE, 1));
    line->setPosition(2 * SIZE, 100);
    large->beginWithClear(0, 0, 0, 0);
    line->visit();
    large->end();
    drawFrame();
    const RefPtr<Image> image = large->newImage(false);
    const auto* pixels = reinterpret_cast<const Color4B*>(image->getData());
    int thickness = 0;
    for (int y = 0; y < 4 * SIZE; ++y)
        thickness += pixels[y * 4 * SIZE + 2 * SIZE] != CLEAR;
    EXPECT_EQ(thickness, 1);
}

TEST_F(RenderTextureTest, RefusesImpossibleSizes) {
    EXPECT_EQ(RenderTexture::create(0, 10), nullptr);
    EXPECT_EQ(RenderTexture::create(10, -1), nullptr);
    EXPECT_EQ(RenderTexture::create(1 << 20, 10), nullptr);
}

} // namespace
