#include "engine/core/LayerColor.h"

#include "engine/core/LayerGradient.h"
#include "tests/support/PixelTest.h"

#include <cstdlib>

using namespace engine;

namespace {

using LayerColorTest = PixelTest;
using LayerGradientTest = PixelTest;

/// A pixel's centre lies half a pixel inside the corner: 2 steps of 255 away from the corner's own colour.
bool isClose(const Color4B& color, const Color4B& expected) {
    const auto close = [](int a, int b) { return std::abs(a - b) <= 3; };
    return close(color.r, expected.r) && close(color.g, expected.g) && close(color.b, expected.b);
}

} // namespace

TEST_F(LayerColorTest, FillsExactlyItsRectangle) {
    scene->addChild(LayerColor::create(Color4B::WHITE));
    LayerColor* layer = LayerColor::create(Color4B(255, 0, 0, 128));
    layer->setContentSize({10, 6});
    Node* parent = Node::create();
    parent->setScale(2);
    parent->setPosition(8, 16);
    parent->addChild(layer);
    scene->addChild(parent);
    drawFrame();

    const Color4B red(255, 127, 127, pixel(8, 16).a); // over white
    EXPECT_EQ(pixel(8, 16), red);
    EXPECT_EQ(pixel(27, 27), red);
    for (const auto& [x, y] : {std::pair(7, 16), {8, 15}, {28, 27}, {27, 28}, {0, 0}, {63, 63}})
        EXPECT_EQ(pixel(x, y), Color4B::WHITE) << x << ", " << y;

    // As a layout changes the background of a widget.
    layer->setColor(Color3B::BLUE);
    layer->setOpacity(255);
    drawFrame();
    EXPECT_EQ(pixel(27, 27), Color4B::BLUE);
}

TEST_F(LayerColorTest, IsTransparentUntilColoured) {
    scene->addChild(LayerColor::create(Color4B::GREEN));
    scene->addChild(LayerColor::create());
    drawFrame();
    EXPECT_EQ(pixel(32, 32), Color4B::GREEN);
}

TEST_F(LayerColorTest, BlendsAsToldTo) {
    scene->addChild(LayerColor::create(Color4B(0, 100, 0, 255)));
    LayerColor* layer = LayerColor::create(Color4B(200, 50, 0, 51));
    scene->addChild(layer);

    const std::pair<BlendFunc, Color4B> cases[] = {
        {BlendFunc::ALPHA_NON_PREMULTIPLIED, {40, 90, 0, 214}},
        {BlendFunc::ALPHA_PREMULTIPLIED, {200, 130, 0, 255}},
        {BlendFunc::DISABLE, {200, 50, 0, 51}},
        {{GL_ONE, GL_ONE}, {200, 150, 0, 255}},
    };
    for (const auto& [blendFunc, expected] : cases) {
        layer->setBlendFunc(blendFunc);
        drawFrame();
        EXPECT_EQ(pixel(20, 20), expected) << blendFunc.src << ", " << blendFunc.dst;
    }
}

TEST_F(LayerGradientTest, RunsFromStartToEndAlongItsVector) {
    const Color4B start(255, 0, 0, 255);
    const Color4B end(0, 0, 255, 255);
    const Color4B middle(128, 0, 128, 255);
    struct {
        Vec2 vector;
        Color4B bottomLeft, bottomRight, topLeft, topRight;
    } const cases[] = {
        {{0, -1}, end, end, start, start},    {{5, 0}, start, end, start, end}, // of any length
        {{1, 1}, start, middle, middle, end}, {{-1, 1}, middle, start, end, middle},
        {{0, 0}, start, start, start, start},
    };
    LayerGradient* layer = LayerGradient::create();
    layer->setStartColor(Color3B::RED);
    layer->setEndColor(Color3B::BLUE);
    scene->addChild(layer);

    for (const auto& expected : cases) {
        SCOPED_TRACE(testing::Message() << expected.vector.x << ", " << expected.vector.y);
        layer->setVector(expected.vector);
        drawFrame();
        EXPECT_PRED2(isClose, pixel(0, 0), expected.bottomLeft);
        EXPECT_PRED2(isClose, pixel(63, 0), expected.bottomRight);
        EXPECT_PRED2(isClose, pixel(0, 63), expected.topLeft);
        EXPECT_PRED2(isClose, pixel(63, 63), expected.topRight);
    }
}

TEST_F(LayerGradientTest, FadesBetweenItsOpacities) {
    scene->addChild(LayerColor::create(Color4B::BLACK));
    const auto layer = makeRef<LayerGradient>();
    layer->initWithColor(Color4B(255, 255, 255, 255), Color4B(255, 255, 255, 0), Vec2(1, 0));
    scene->addChild(layer);
    drawFrame();
    EXPECT_PRED2(isClose, pixel(0, 32), Color4B::WHITE);
    EXPECT_PRED2(isClose, pixel(63, 32), Color4B::BLACK);

    layer->setOpacity(128); // of the whole
    drawFrame();
    EXPECT_PRED2(isClose, pixel(0, 32), Color4B(128, 128, 128, 255));
}
