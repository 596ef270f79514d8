#include "engine/renderer/SpriteBatchNode.h"

#include "engine/renderer/Renderer.h"
#include "engine/renderer/Sprite.h"
#include "engine/renderer/TextureAtlas.h"
#include "tests/support/PixelTest.h"
#include "tests/support/PixelTexture.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

class SpriteBatchNodeTest : public PixelTest {
protected:
    SpriteBatchNodeTest() { scene->addChild(batch); }

    /// 4 x 4 points, its lower left corner at that place.
    Sprite* makeSprite(float x, float y, const Color3B& color) {
        Sprite* sprite = Sprite::createWithTexture(texture, Rect(0, 0, 4, 4));
        sprite->setAnchorPoint(Vec2());
        sprite->setPosition(x, y);
        sprite->setColor(color);
        return sprite;
    }

    /// The names of the sprites in the order in which they are drawn.
    std::vector<std::string> getOrder(std::initializer_list<Sprite*> sprites) const {
        std::vector<std::string> names(batch->getTextureAtlas()->getTotalQuads());
        for (const Sprite* sprite : sprites)
            names.at(sprite->getAtlasIndex()) = sprite->getName();
        return names;
    }

    RefPtr<Texture2D> texture = makePixelTexture(4, std::vector<Color4B>(16, Color4B::WHITE));
    RefPtr<SpriteBatchNode> batch = SpriteBatchNode::create(texture);
};

TEST_F(SpriteBatchNodeTest, DrawsInZOrderWithOneCall) {
    Sprite* parent = makeSprite(10, 10, Color3B::RED);
    Sprite* behind = makeSprite(0, 0, Color3B::GREEN);
    Sprite* inFront = makeSprite(2, 2, Color3B::BLUE);
    Sprite* lowest = makeSprite(10, 10, Color3B::YELLOW);
    parent->addChild(inFront, 1, "in front");
    batch->addChild(parent, 0, "parent");
    parent->addChild(behind, -1, "behind"); // once the parent is in the atlas
    batch->addChild(lowest, -5, "lowest");
    const std::initializer_list<Sprite*> all{parent, behind, inFront, lowest};

    drawFrame();
    EXPECT_THAT(getOrder(all), ElementsAre("lowest", "behind", "parent", "in front"));
    EXPECT_EQ(Director::getInstance()->getRenderer()->getDrawnBatches(), 1);
    EXPECT_EQ(pixel(10, 10), Color4B::RED);
    EXPECT_EQ(pixel(12, 12), Color4B::BLUE);

    parent->reorderChild(inFront, -2);
    batch->reorderChild(lowest, 3);
    drawFrame();
    EXPECT_THAT(getOrder(all), ElementsAre("in front", "behind", "parent", "lowest"));
    EXPECT_EQ(pixel(12, 12), Color4B::YELLOW);
    EXPECT_EQ(pixel(14, 14), Color4B::BLUE);
    lowest->setLocalZOrder(-1);
    drawFrame();
    EXPECT_EQ(pixel(12, 12), Color4B::RED);
    lowest->setLocalZOrder(3);

    const RefPtr<Sprite> removed = behind;
    parent->removeChild(behind);
    EXPECT_EQ(removed->getAtlasIndex(), -1);
    drawFrame();
    EXPECT_THAT(getOrder({parent, inFront, lowest}), ElementsAre("in front", "parent", "lowest"));

    batch->removeAllChildren();
    drawFrame();
    EXPECT_EQ(Director::getInstance()->getRenderer()->getDrawnBatches(), 0);
}

TEST_F(SpriteBatchNodeTest, ChildrenFollowTheSpritesAboveThem) {
    Sprite* parent = makeSprite(10, 10, Color3B::RED);
    Sprite* child = makeSprite(8, 0, Color3B::GREEN);
    parent->addChild(child);
    batch->addChild(parent);
    drawFrame();
    EXPECT_EQ(pixel(18, 10), Color4B::GREEN);

    parent->setPosition(20, 30);
    parent->setRotation(-90); // counterclockwise: the child stands above now
    drawFrame();
    EXPECT_EQ(pixel(18, 10), Color4B::BLACK);
    EXPECT_EQ(pixel(17, 39), Color4B::GREEN);

    parent->setVisible(false);
    drawFrame();
    EXPECT_EQ(pixel(17, 39), Color4B::BLACK);

    parent->setVisible(true);
    child->setColor(Color3B::BLUE);
    drawFrame();
    EXPECT_EQ(pixel(17, 39), Color4B::BLUE);
}

TEST_F(SpriteBatchNodeTest, AtlasGrowsWithItsSprites) {
    for (int i = 0; i < 29; ++i)
        batch->addChild(makeSprite(0, 0, Color3B::RED));
    EXPECT_EQ(batch->getTextureAtlas()->getCapacity(), 29);
    batch->addChild(makeSprite(40, 40, Color3B::GREEN));
    EXPECT_EQ(batch->getTextureAtlas()->getCapacity(), 40);
    drawFrame();
    EXPECT_EQ(pixel(0, 0), Color4B::RED);
    EXPECT_EQ(pixel(43, 43), Color4B::GREEN);
}

TEST_F(SpriteBatchNodeTest, SpritesDrawThemselvesAgainAfterTheBatch) {
    const RefPtr<Sprite> sprite = makeSprite(10, 10, Color3B::RED);
    batch->addChild(sprite);
    drawFrame();
    batch->removeFromParent();
    batch = nullptr;
    drawFrame();
    EXPECT_EQ(sprite->getTextureAtlas(), nullptr);

    sprite->setPosition(30, 30);
    scene->addChild(sprite);
    drawFrame();
    EXPECT_EQ(pixel(30, 30), Color4B::RED);
    EXPECT_EQ(pixel(33, 33), Color4B::RED);
    EXPECT_EQ(pixel(10, 10), Color4B::BLACK);
}

TEST_F(SpriteBatchNodeTest, LabelsPlaceQuadsWithoutChildren) {
    const RefPtr<Sprite> stamp = makeSprite(0, 0, Color3B::RED);
    for (int i = 0; i < 30; ++i) {
        stamp->setPosition(static_cast<float>(i * 2), 20);
        batch->insertQuadFromSprite(stamp, batch->getTextureAtlas()->getTotalQuads());
    }
    EXPECT_EQ(batch->getTextureAtlas()->getTotalQuads(), 30);
    EXPECT_EQ(batch->getChildrenCount(), 0);
    drawFrame();
    EXPECT_EQ(pixel(0, 20), Color4B::RED);
    EXPECT_EQ(pixel(61, 20), Color4B::RED);
}

} // namespace
