#include "engine/ui/Button.h"
#include "engine/renderer/Label.h"
#include "tests/support/DrawnPicture.h"
#include "tests/support/PixelTest.h"

using namespace engine;
using ui::Button;
using ui::Widget;

namespace {

const Color4B BACKGROUND(0, 0, 0, 255);
const Color4B NORMAL(200, 100, 0, 255);
const Color4B GRAYED(114, 114, 114, 255); // its luminance
const Color4B PRESSED(0, 0, 200, 255);
const Color4B DISABLED(90, 90, 0, 255);
constexpr const char* FONT = "fonts/arial.ttf";

/// The button's pictures are 20 x 20, in the middle of the screen.
class ButtonTest : public PixelTest {
protected:
    ButtonTest() {
        addPicture("normal", 20, 20, NORMAL);
        addPicture("pressed", 20, 20, PRESSED);
        addPicture("disabled", 20, 20, DISABLED);
    }

    Button* addButton(const std::string& pressed = {}, const std::string& disabled = {}) {
        Button* button = Button::create("normal", pressed, disabled, Widget::TextureSource::SPRITE_FRAME);
        button->setPosition(Vec2(32, 32));
        scene->addChild(button);
        drawFrame();
        return button;
    }

    Color4B middle() {
        drawFrame();
        return pixel(32, 32);
    }
    int width() {
        drawFrame();
        int columns = 0;
        for (int x = 0; x < SIZE; ++x)
            columns += pixel(x, 32) != BACKGROUND;
        return columns;
    }
};

} // namespace

TEST_F(ButtonTest, GrowsWhileItIsPressed) {
    Button* button = addButton();
    int clicks = 0;
    button->setClickCallback([&](Ref*) { ++clicks; });
    EXPECT_EQ(width(), 20);
    surface().touchBegan(1, {32, 32});
    EXPECT_EQ(width(), 22);
    surface().touchMoved(1, {2, 2});
    EXPECT_EQ(width(), 20);
    surface().touchMoved(1, {30, 30});
    EXPECT_EQ(width(), 22);
    surface().touchEnded(1, {30, 30});
    EXPECT_EQ(width(), 20);
    EXPECT_EQ(clicks, 1);

    button->setPressedZoom(0);
    button->setPressed(true);
    EXPECT_EQ(width(), 20);
}

TEST_F(ButtonTest, ShowsAPictureForEachLook) {
    const struct {
        const char* pressed;
        const char* disabled;
        Color4B pressedColor;
        Color4B disabledColor;
    } cases[] = {
        {"", "", NORMAL, GRAYED},
        {"pressed", "", PRESSED, GRAYED},
        {"", "disabled", NORMAL, DISABLED},
        {"pressed", "disabled", PRESSED, DISABLED},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(std::string(each.pressed) + ' ' + each.disabled);
        Button* button = addButton(each.pressed, each.disabled);
        EXPECT_EQ(middle(), NORMAL);
        surface().touchBegan(1, {32, 32});
        EXPECT_EQ(middle(), each.pressedColor);
        button->setEnabled(false); // the finger is still there
        EXPECT_EQ(middle(), each.disabledColor);
        EXPECT_EQ(width(), 20);
        surface().touchEnded(1, {32, 32});
        EXPECT_EQ(middle(), each.disabledColor);
        button->setEnabled(true);
        EXPECT_EQ(middle(), NORMAL);
        scene->removeAllChildren();
    }
}

TEST_F(ButtonTest, StretchesItsPicturesAsNineSlices) {
    addPicture("box", 20, 20, [](int x, int y) { return x < 2 || x >= 18 || y < 2 || y >= 18 ? PRESSED : NORMAL; });
    Button* button = addButton();
    button->loadNormalImage("box", Widget::TextureSource::SPRITE_FRAME);
    button->setNineSliceEnabled(true);
    button->setNormalInsets({4, 4, 12, 12});
    button->setContentSize({50, 40});
    drawFrame();
    for (const int x : {7, 8, 55, 56})
        EXPECT_PRED2(looksLike, pixel(x, 32), PRESSED) << x;
    EXPECT_PRED2(looksLike, pixel(9, 32), NORMAL);
    EXPECT_EQ(width(), 50);

    Widget* copy = button->duplicate();
    EXPECT_EQ(copy->getContentSize(), Size(50, 40));
    button->removeFromParent();
    scene->addChild(copy);
    EXPECT_EQ(width(), 50);
    EXPECT_PRED2(looksLike, pixel(8, 32), PRESSED);
    EXPECT_PRED2(looksLike, pixel(9, 32), NORMAL);
    static_cast<Button*>(copy)->setNineSliceEnabled(false);
    EXPECT_EQ(copy->getContentSize(), Size(20, 20));
}

TEST_F(ButtonTest, HasTheSizeOfItsTitleUntilItHasAPicture) {
    Button* button = Button::create();
    button->setTitleText("");
    EXPECT_TRUE(button->getTitleFontName().empty()); // no title yet
    button->setTitleText("Open the door");
    button->setTitleFontName(FONT);
    EXPECT_EQ(button->getTitleFontName(), FONT);
    button->setTitleFontSize(20.9f);
    const Size large = button->getContentSize();
    EXPECT_EQ(large, Label::createWithTTF("Open the door", FONT, 20)->getContentSize());
    button->setTitleFontSize(20);
    EXPECT_EQ(button->getContentSize(), large);

    auto* copy = static_cast<Button*>(button->duplicate());
    EXPECT_EQ(copy->getContentSize(), large);

    button->loadNormalImage("normal", Widget::TextureSource::SPRITE_FRAME);
    EXPECT_EQ(button->getContentSize(), Size(20, 20));
    EXPECT_EQ(button->getNormalSize(), large);
}
