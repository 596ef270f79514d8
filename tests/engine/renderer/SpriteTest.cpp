#include "engine/renderer/Sprite.h"

#include "engine/renderer/Animation.h"
#include "engine/renderer/AnimationCache.h"
#include "engine/renderer/PolygonInfo.h"
#include "engine/renderer/Renderer.h"
#include "engine/renderer/SpriteBatchNode.h"
#include "engine/renderer/SpriteFrame.h"
#include "engine/renderer/SpriteFrameCache.h"
#include "tests/support/PixelTest.h"
#include "tests/support/PixelTexture.h"

using namespace engine;

namespace {

const Color4B BLACK = Color4B::BLACK;
const Color4B WHITE = Color4B::WHITE;
const Color4B RED = Color4B::RED;
const Color4B GREEN = Color4B::GREEN;
const Color4B BLUE = Color4B::BLUE;
const Color4B YELLOW = Color4B::YELLOW;
const Color4B GRAY(100, 100, 100, 255);

class SpriteTest : public PixelTest {
protected:
    Renderer& renderer() { return *Director::getInstance()->getRenderer(); }

    std::vector<Color4B> row(int x, int y, int count) const {
        std::vector<Color4B> colors;
        for (int i = 0; i < count; ++i)
            colors.push_back(pixel(x + i, y));
        return colors;
    }
};

// RED   GREEN  BLUE      upright from (1, 1) on, and turned clockwise from (5, 1) on; grey around both
// WHITE YELLOW RED
RefPtr<Texture2D> makeSheet() {
    return makePixelTexture(8, {GRAY, GRAY,  GRAY,   GRAY, GRAY, GRAY,   GRAY,  GRAY, //
                                GRAY, RED,   GREEN,  BLUE, GRAY, WHITE,  RED,   GRAY, //
                                GRAY, WHITE, YELLOW, RED,  GRAY, YELLOW, GREEN, GRAY, //
                                GRAY, GRAY,  GRAY,   GRAY, GRAY, RED,    BLUE,  GRAY, //
                                GRAY, GRAY,  GRAY,   GRAY, GRAY, GRAY,   GRAY,  GRAY});
}

TEST_F(SpriteTest, TurnedAndTrimmedFramesKeepTheirPlace) {
    const auto sheet = makeSheet();
    const std::vector<Color4B> top{BLACK, RED, GREEN, BLUE, BLACK};
    const std::vector<Color4B> bottom{BLACK, WHITE, YELLOW, RED, BLACK};
    const std::vector<Color4B> nothing(5, BLACK);

    for (const bool rotated : {false, true}) {
        for (const bool batched : {false, true}) {
            for (const bool flipped : {false, true}) {
                SCOPED_TRACE(testing::Message() << rotated << batched << flipped);
                // 2 pixels of margin on all sides, less where the offset leads.
                RefPtr<SpriteFrame> frame = SpriteFrame::createWithTexture(sheet, Rect(rotated ? 5 : 1, 1, 3, 2),
                                                                           rotated, Vec2(1, -1), Size(7, 6));
                RefPtr<Sprite> sprite = Sprite::createWithSpriteFrame(frame);
                RefPtr<Node> parent = batched ? SpriteBatchNode::create(sheet) : Node::create();
                sprite->setAnchorPoint(Vec2());
                sprite->setPosition(20, 30);
                parent->addChild(sprite);
                sprite->setFlippedY(flipped);
                scene->addChild(parent);
                drawFrame();

                EXPECT_EQ(sprite->getContentSize(), Size(7, 6));
                EXPECT_TRUE(sprite->isFrameDisplayed(frame));
                const int lowest = flipped ? 33 : 31;
                EXPECT_EQ(row(22, lowest - 1, 5), nothing);
                EXPECT_EQ(row(22, lowest, 5), flipped ? top : bottom);
                EXPECT_EQ(row(22, lowest + 1, 5), flipped ? bottom : top);
                EXPECT_EQ(row(22, lowest + 2, 5), nothing);

                parent->removeFromParent();
            }
        }
    }
}

TEST_F(SpriteTest, NeighboursOfOneTextureShareADrawCall) {
    const auto first = makePixelTexture(1, {WHITE});
    const auto second = makePixelTexture(1, {WHITE});
    const struct {
        int sprites;
        bool alternating;
        int drawCalls;
    } cases[] = {{16384, false, 1}, {16385, false, 2}, {1000, true, 1000}};
    for (const auto& [sprites, alternating, drawCalls] : cases) {
        for (int i = 0; i < sprites; ++i) {
            Sprite* sprite = Sprite::createWithTexture(alternating && i % 2 ? second : first);
            sprite->setPosition(static_cast<float>(i % SIZE), static_cast<float>(i / SIZE % SIZE));
            scene->addChild(sprite);
        }
        drawFrame();
        EXPECT_EQ(renderer().getDrawnBatches(), drawCalls) << sprites;
        EXPECT_EQ(renderer().getDrawnVertices(), sprites * 6);
        scene->removeAllChildren();
    }
}

TEST_F(SpriteTest, IsLeftOutWhileOffTheScreen) {
    const auto texture = makePixelTexture(2, {RED, RED, RED, RED});
    Sprite* sprite = Sprite::createWithTexture(texture);
    Node* parent = Node::create();
    parent->addChild(sprite);
    scene->addChild(parent);
    const struct {
        Vec2 position;
        int drawCalls;
    } steps[] = {{{-5, 10}, 0}, {{0, 10}, 1}, {{0, 66}, 0}, {{64, 64}, 1}};
    for (const auto& [position, drawCalls] : steps) {
        parent->setPosition(position);
        for (int frame = 0; frame < 2; ++frame) { // the second one keeps the first one's answer
            drawFrame();
            EXPECT_EQ(renderer().getDrawnBatches(), drawCalls) << position.x << ", " << position.y;
        }
    }
}

TEST_F(SpriteTest, BlendsAsItsTextureNeeds) {
    Sprite* background = Sprite::create();
    background->setTextureRect(Rect(0, 0, SIZE, SIZE));
    background->setAnchorPoint(Vec2());
    background->setColor(Color3B::BLUE);
    scene->addChild(background);
    Sprite* sprite = Sprite::create(); // white and not premultiplied
    sprite->setTextureRect(Rect(0, 0, 10, 10));
    sprite->setPosition(20, 20);
    sprite->setOpacity(128);
    scene->addChild(sprite);

    EXPECT_EQ(sprite->getQuad().tl.colors, Color4B(255, 255, 255, 128));
    drawFrame();
    const Color4B halfWhite = pixel(20, 20);
    EXPECT_NEAR(halfWhite.r, 128, 1);
    EXPECT_EQ(halfWhite.b, 255);

    sprite->setBlendFunc(BlendFunc::ALPHA_PREMULTIPLIED);
    sprite->setOpacityModifyRGB(true);
    EXPECT_EQ(sprite->getQuad().tl.colors, Color4B(128, 128, 128, 128));
    drawFrame();
    EXPECT_EQ(Color3B(pixel(20, 20).r, pixel(20, 20).g, pixel(20, 20).b),
              Color3B(halfWhite.r, halfWhite.g, halfWhite.b));
}

TEST_F(SpriteTest, MissingPicturesAndFramesAreRefused) {
    EXPECT_EQ(Sprite::create("no such file.png"), nullptr);
    EXPECT_EQ(Sprite::createWithSpriteFrame(nullptr), nullptr);
    EXPECT_EQ(Sprite::createWithTexture(nullptr), nullptr);
    EXPECT_FALSE(makeRef<Sprite>()->initWithSpriteFrameName("missing"));
    EXPECT_FALSE(makeRef<Sprite>()->initWithPolygon(PolygonInfo{"no such file.png", {}, {}, {}}));

    const auto texture = makeSheet();
    Sprite* sprite = Sprite::createWithTexture(texture, Rect(1, 1, 3, 2));
    sprite->setSpriteFrame("missing");
    sprite->setDisplayFrameWithAnimationName("missing", 0);
    EXPECT_EQ(sprite->getTexture(), texture);
    EXPECT_EQ(sprite->getTextureRect(), Rect(1, 1, 3, 2));

    sprite->setTexture("no such file.png");
    EXPECT_EQ(sprite->getTexture(), Sprite::create()->getTexture()) << "both show the same white texture";
    EXPECT_EQ(sprite->getContentSize(), Size());
}

TEST_F(SpriteTest, FindsFramesByName) {
    const auto sheet = makeSheet();
    SpriteFrame* upright = SpriteFrame::createWithTexture(sheet, Rect(1, 1, 3, 2), false, Vec2(), Size(3, 2));
    SpriteFrame* turned = SpriteFrame::createWithTexture(sheet, Rect(5, 1, 3, 2), true, Vec2(), Size(3, 2));
    SpriteFrameCache::getInstance()->addSpriteFrame(upright, "upright");
    SpriteFrameCache::getInstance()->addAlias("alias", "upright");
    const auto animation = makeRef<Animation>(std::vector<AnimationFrame>{{upright}, {turned}});
    AnimationCache::getInstance()->addAnimation(animation, "turning");

    const auto sprite = makeRef<Sprite>();
    ASSERT_TRUE(sprite->initWithSpriteFrameName("alias"));
    EXPECT_TRUE(sprite->isFrameDisplayed(upright));
    sprite->setDisplayFrameWithAnimationName("turning", 1);
    EXPECT_TRUE(sprite->isFrameDisplayed(turned));
    for (const int index : {-1, 2}) {
        sprite->setDisplayFrameWithAnimationName("turning", index);
        EXPECT_EQ(sprite->getSpriteFrame(), turned);
    }
    EXPECT_TRUE(sprite->isFrameDisplayed(turned->clone()));
}

} // namespace
