#include "engine/renderer/LabelAtlas.h"

#include "tests/support/PixelTest.h"
#include "tests/support/PixelTexture.h"

using namespace engine;

namespace {

/// Cells of 2 x 2 pixels, one colour each: '0' to '3' in two rows.
class LabelAtlasTest : public PixelTest {
protected:
    LabelAtlasTest() {
        const Color4B zero = Color4B::RED;
        const Color4B one = Color4B::GREEN;
        const Color4B two = Color4B::BLUE;
        const Color4B three = Color4B::YELLOW;
        m_texture = makePixelTexture(
            4, {zero, zero, one, one, zero, zero, one, one, two, two, three, three, two, two, three, three});
        scene->addChild(label);
    }

    /// The colours of the characters' places.
    std::vector<Color4B> shown(int places) {
        drawFrame();
        std::vector<Color4B> colors;
        for (int i = 0; i < places; ++i) {
            EXPECT_EQ(pixel(2 * i, 0), pixel(2 * i + 1, 1));
            colors.push_back(pixel(2 * i, 0));
        }
        return colors;
    }

    RefPtr<LabelAtlas> label = LabelAtlas::create();
    RefPtr<Texture2D> m_texture;
};

TEST_F(LabelAtlasTest, ShowsACellForEachCharacter) {
    ASSERT_TRUE(label->initWithString("12", m_texture, 2, 2, '0'));
    EXPECT_EQ(label->getContentSize(), Size(4, 2));
    EXPECT_EQ(shown(3), (std::vector{Color4B::GREEN, Color4B::BLUE, Color4B::BLACK}));

    label->setString("30123");
    EXPECT_EQ(shown(5), (std::vector{Color4B::YELLOW, Color4B::RED, Color4B::GREEN, Color4B::BLUE, Color4B::YELLOW}));

    label->setString("0");
    EXPECT_EQ(shown(2), (std::vector{Color4B::RED, Color4B::BLACK}));

    label->setString("");
    EXPECT_EQ(shown(1), std::vector{Color4B::BLACK});
}

TEST_F(LabelAtlasTest, RefusesCellsWithoutSize) {
    EXPECT_FALSE(label->initWithString("1", m_texture, 0, 2, '0'));
    EXPECT_FALSE(label->initWithString("1", m_texture, 2, -1, '0'));
    drawFrame();
}

TEST_F(LabelAtlasTest, KeepsTheColorThatOpacityDims) {
    ASSERT_TRUE(label->initWithString("1", m_texture, 2, 2, '0'));
    label->setOpacityModifyRGB(true);
    label->setOpacity(128);
    label->setColor(Color3B(200, 100, 50));
    EXPECT_EQ(label->getColor(), Color3B(200, 100, 50));
    EXPECT_EQ(label->getDisplayedColor(), Color3B(100, 50, 25));
    label->setOpacity(255);
    EXPECT_EQ(label->getDisplayedColor(), Color3B(200, 100, 50));
}

} // namespace
