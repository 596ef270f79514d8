#include "engine/ui/Scale9Sprite.h"
#include "engine/renderer/Sprite.h"
#include "tests/support/DrawnPicture.h"
#include "tests/support/PixelTest.h"
#include "tests/support/TemporaryHome.h"
#include "tests/support/VisitHook.h"
#include "tests/support/WritePng.h"

using namespace engine;
using ui::Scale9Sprite;

namespace {

const Color4B BACKGROUND(0, 0, 0, 255);

/// Another colour in each of the nine slices, which are 4 x 4, 4 x 4 and so on.
Color4B nineColors(int x, int y) {
    return {static_cast<std::uint8_t>(60 + 80 * (x / 4)), static_cast<std::uint8_t>(60 + 80 * (y / 4)), 120, 255};
}

class Scale9SpriteTest : public PixelTest {
protected:
    /// Shows the sprite with its lower left corner at (10, 10).
    void show(Scale9Sprite* sprite, const Size& size) {
        sprite->setPreferredSize(size);
        sprite->setPosition(10 + size.width / 2, 10 + size.height / 2);
        scene->removeAllChildren();
        scene->addChild(sprite);
        drawFrame();
    }

    std::vector<Color4B> screen() const {
        std::vector<Color4B> colors;
        for (int i = 0; i < SIZE * SIZE; ++i)
            colors.push_back(pixel(i % SIZE, i / SIZE));
        return colors;
    }
};

} // namespace

TEST_F(Scale9SpriteTest, CornersKeepTheirSizeAndTheRestStretches) {
    addPicture("nine", 12, 12, nineColors);
    show(Scale9Sprite::createFromFrameName("nine"), {40, 30});

    for (int i = 0; i < 16; ++i) {
        const int x = i % 4;
        const int y = i / 4;
        EXPECT_PRED2(looksLike, pixel(10 + x, 10 + y), nineColors(0, 11)) << x << ", " << y;
        EXPECT_PRED2(looksLike, pixel(46 + x, 10 + y), nineColors(11, 11)) << x << ", " << y;
        EXPECT_PRED2(looksLike, pixel(10 + x, 36 + y), nineColors(0, 0)) << x << ", " << y;
        EXPECT_PRED2(looksLike, pixel(46 + x, 36 + y), nineColors(11, 0)) << x << ", " << y;
    }
    EXPECT_PRED2(looksLike, pixel(30, 12), nineColors(5, 11));
    EXPECT_PRED2(looksLike, pixel(30, 38), nineColors(5, 0));
    EXPECT_PRED2(looksLike, pixel(12, 25), nineColors(0, 5));
    EXPECT_PRED2(looksLike, pixel(48, 25), nineColors(11, 5));
    EXPECT_PRED2(looksLike, pixel(30, 25), nineColors(5, 5));
    for (const auto& [x, y] : {std::pair{9, 25}, {50, 25}, {30, 9}, {30, 40}})
        EXPECT_EQ(pixel(x, y), BACKGROUND) << x << ", " << y;
}

TEST_F(Scale9SpriteTest, APictureLooksTheSameHoweverItIsStored) {
    // Its upper 2 and lower 1 rows, its left column and its right 3 are transparent, and trimmed off in some frames.
    const auto picture = [](int x, int y) {
        const bool visible = x >= 1 && x < 13 && y >= 2 && y < 15;
        return visible ? Color4B(static_cast<std::uint8_t>(15 * x), static_cast<std::uint8_t>(15 * y), 90, 255)
                       : Color4B(0, 0, 0, 0);
    };
    const Size original(16, 16);
    SpriteFrame* plain = addPicture("plain", 16, 16, picture);
    Texture2D* upright =
        addPicture("upright", 40, 40, [&](int x, int y) { return picture(x - 8, y - 12); })->getTexture();
    // Turned clockwise: its upper edge is on the right.
    Texture2D* turned =
        addPicture("turned", 40, 40, [&](int x, int y) { return picture(y - 12, 15 - (x - 8)); })->getTexture();
    const Vec2 trim(-1, -0.5f);
    const struct {
        const char* name;
        RefPtr<SpriteFrame> frame;
    } frames[] = {
        {"part of a texture", SpriteFrame::createWithTexture(upright, {8, 12, 16, 16}, false, {}, original)},
        {"trimmed", SpriteFrame::createWithTexture(upright, {9, 14, 12, 13}, false, trim, original)},
        {"turned", SpriteFrame::createWithTexture(turned, {8, 12, 16, 16}, true, {}, original)},
        {"turned and trimmed", SpriteFrame::createWithTexture(turned, {9, 13, 12, 13}, true, trim, original)},
    };

    const auto showFrame = [&](SpriteFrame* frame) {
        auto* sprite = Scale9Sprite::create();
        sprite->initFromFrame(frame, {5, 5, 6, 6});
        show(sprite, {38, 30});
        return screen();
    };
    const std::vector<Color4B> expected = showFrame(plain);
    ASSERT_NE(pixel(30, 25), BACKGROUND);
    for (const auto& [name, frame] : frames) {
        const std::vector<Color4B> colors = showFrame(frame);
        int different = 0;
        for (std::size_t i = 0; i < colors.size(); ++i)
            different += !looksLike(colors[i], expected[i]);
        EXPECT_EQ(different, 0) << name;
    }
}

TEST_F(Scale9SpriteTest, CornersStandAtTheEdgesWithoutAMiddle) {
    addPicture("nine", 12, 12, nineColors);
    auto* sprite = Scale9Sprite::create();
    sprite->initFromFrameName("nine", {6, 6, 0, 0});
    ASSERT_NE(sprite->getSprite(), nullptr);
    show(sprite, {40, 30});
    EXPECT_PRED2(looksLike, pixel(10, 10), nineColors(0, 11));
    EXPECT_PRED2(looksLike, pixel(49, 10), nineColors(11, 11));
    EXPECT_PRED2(looksLike, pixel(10, 39), nineColors(0, 0));
    EXPECT_PRED2(looksLike, pixel(49, 39), nineColors(11, 0));
    EXPECT_EQ(pixel(30, 25), BACKGROUND);
}

TEST_F(Scale9SpriteTest, NewSlicesLookLikeTheOldOnes) {
    addPicture("red", 12, 12, Color4B(255, 0, 0, 255));
    auto* sprite = Scale9Sprite::createFromFrameName("red");
    sprite->setState(Scale9Sprite::State::GRAY);
    sprite->setNineSliceEnabled(false);
    sprite->setNineSliceEnabled(true);
    show(sprite, {40, 30});
    EXPECT_PRED2(looksLike, pixel(30, 25), Color4B(54, 54, 54, 255)); // 0.2126 of 255

    addPicture("white", 12, 12, Color4B::WHITE);
    sprite = Scale9Sprite::create();
    sprite->setColor(Color3B(200, 100, 0));
    sprite->setOpacity(51);
    sprite->initFromFrameName("white");
    show(sprite, {40, 30});
    EXPECT_PRED2(looksLike, pixel(30, 25), Color4B(40, 20, 0, 255));
    sprite->setCapInsets({2, 2, 8, 8});
    drawFrame();
    EXPECT_EQ(sprite->getContentSize(), Size(40, 30));
    EXPECT_PRED2(looksLike, pixel(30, 25), Color4B(40, 20, 0, 255));
}

TEST_F(Scale9SpriteTest, MirroringHidesTheNegativeScale) {
    addPicture("nine", 12, 12, nineColors);
    auto* sprite = Scale9Sprite::createFromFrameName("nine");
    sprite->setScaleX(2);
    sprite->setFlippedX(true);
    sprite->setFlippedX(true);
    EXPECT_EQ(sprite->getScaleX(), 2);
    show(sprite, {20, 20}); // centred at 20, 20 and 40 wide
    EXPECT_PRED2(looksLike, pixel(1, 11), nineColors(11, 11));
    EXPECT_PRED2(looksLike, pixel(38, 11), nineColors(0, 11));
}

TEST_F(Scale9SpriteTest, TheMarksOfANinePatchPictureAreCutAway) {
    const TemporaryHome home;
    constexpr int WIDTH = 14;
    std::vector<std::uint8_t> pixels;
    for (int i = 0; i < WIDTH * WIDTH; ++i) {
        const int x = i % WIDTH;
        const int y = i / WIDTH;
        const bool border = x == 0 || y == 0 || x == WIDTH - 1 || y == WIDTH - 1;
        const bool mark = (y == 0 && x >= 6 && x < 8) || (x == 0 && y >= 6 && y < 8);
        const Color4B color = border ? Color4B(0, 0, 0, mark ? 255 : 0) : Color4B(200, 100, 50, 255);
        pixels.insert(pixels.end(), {color.r, color.g, color.b, color.a});
    }
    const std::string path = home.path() + "box.9.png";
    ASSERT_TRUE(writePng(path, PNG_FORMAT_RGBA, WIDTH, WIDTH, pixels));

    auto* sprite = Scale9Sprite::create(path);
    EXPECT_EQ(sprite->getContentSize(), Size(12, 12));
    show(sprite, {40, 30});
    for (int x = 10; x < 50; ++x) {
        EXPECT_PRED2(looksLike, pixel(x, 10), Color4B(200, 100, 50, 255)) << x;
        EXPECT_PRED2(looksLike, pixel(x, 39), Color4B(200, 100, 50, 255)) << x;
    }
    EXPECT_EQ(pixel(9, 25), BACKGROUND);
    EXPECT_EQ(pixel(50, 25), BACKGROUND);

    // The next picture has no marks.
    addPicture("nine", 12, 12, nineColors);
    sprite->initFromFrameName("nine");
    EXPECT_EQ(sprite->getContentSize(), Size(12, 12));
}

TEST_F(Scale9SpriteTest, MissingPicturesLeaveItAsItWas) {
    EXPECT_EQ(Scale9Sprite::createFromFrameName("nowhere"), nullptr);
    const RefPtr<Scale9Sprite> sprite = Scale9Sprite::create("nowhere.png");
    ASSERT_NE(sprite, nullptr);
    EXPECT_EQ(sprite->getSprite(), nullptr);
    show(sprite, {40, 30});
    EXPECT_EQ(pixel(30, 25), BACKGROUND);

    addPicture("nine", 12, 12, nineColors);
    sprite->initFromFrameName("nine");
    EXPECT_TRUE(sprite->initFromFile("nowhere.png"));
    EXPECT_FALSE(sprite->initFromFrameName("nowhere"));
    show(sprite, {40, 30});
    EXPECT_PRED2(looksLike, pixel(30, 25), nineColors(5, 5));
}

TEST_F(Scale9SpriteTest, MayChangeBetweenItsVisitAndItsDrawing) {
    addPicture("nine", 12, 12, nineColors);
    Scale9Sprite* sprite = Scale9Sprite::createFromFrameName("nine");
    show(sprite, {40, 30});
    const auto hook = makeRef<VisitHook>();
    scene->addChild(hook, 1);
    drawFrame(); // the pool holds no slices any more
    hook->callOnce([sprite] { sprite->setCapInsets({2, 2, 8, 8}); });
    drawFrame();
    EXPECT_PRED2(looksLike, pixel(10, 10), nineColors(0, 11));
}
