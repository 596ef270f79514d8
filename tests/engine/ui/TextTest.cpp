#include "engine/ui/Text.h"
#include "engine/core/Scene.h"
#include "engine/renderer/Label.h"
#include "tests/support/EngineTest.h"

using namespace engine;
using ui::Text;

namespace {

constexpr const char* FONT = "fonts/arial.ttf";

class TextTest : public EngineTest {
protected:
    TextTest() { Director::getInstance()->runWithScene(scene); }

    Label& show(Text* text) {
        scene->addChild(text);
        host().refresh(2);
        return static_cast<Label&>(*text->getRendererNode());
    }

    RefPtr<Scene> scene = Scene::create();
};

} // namespace

TEST_F(TextTest, IsAsLargeAsItsText) {
    Text* text = Text::create("Front door", FONT, 22.7f);
    const Label& label = show(text);
    const Size size = text->getContentSize();
    EXPECT_EQ(size, Label::createWithTTF("Front door", FONT, 22)->getContentSize());
    EXPECT_EQ(text->getFontSize(), 22.7f);
    EXPECT_EQ(label.getPosition(), Vec2(size.width / 2, size.height / 2));

    text->setString("Front door and garage");
    EXPECT_GT(text->getContentSize().width, 1.5f * size.width);
    text->setFontSize(44);
    EXPECT_NEAR(text->getContentSize().height, 2 * size.height, 3);
    text->setString("");
    EXPECT_EQ(text->getContentSize().width, 0);
    host().refresh(2);
    EXPECT_EQ(label.getScale(), 1);
}

TEST_F(TextTest, ANameWithoutAFileIsASystemFont) {
    Text* text = Text::create("Front door", FONT, 20);
    const Label& label = show(text);
    text->setFontName("Helvetica");
    text->setFontSize(15.5f);
    EXPECT_EQ(text->getContentSize(), Label::createWithSystemFont("Front door", "Helvetica", 15.5f)->getContentSize());
    EXPECT_EQ(label.getSystemFontSize(), 15.5f);
    text->setFontName(FONT);
    EXPECT_EQ(text->getContentSize(), Label::createWithTTF("Front door", FONT, 15)->getContentSize());
}

TEST_F(TextTest, WrapsInABoxOfItsOwn) {
    Text* text = Text::create("The camera at the front door has seen someone", FONT, 20);
    const Size line = text->getContentSize();
    text->setUseRendererSize(false);
    text->setLabelDimensions({200, 100});
    text->setHorizontalAlignment(TextHAlignment::CENTER);
    text->setVerticalAlignment(TextVAlignment::BOTTOM);
    const Label& label = show(text);
    for (Text* each : {text, static_cast<Text*>(text->duplicate())}) {
        EXPECT_EQ(each->getContentSize(), Size(200, 100));
        EXPECT_EQ(each->getLabelDimensions(), Size(200, 100));
        EXPECT_EQ(each->getHorizontalAlignment(), TextHAlignment::CENTER);
        EXPECT_EQ(each->getVerticalAlignment(), TextVAlignment::BOTTOM);
        EXPECT_EQ(each->getAutoRenderSize(), line);
    }
    EXPECT_EQ(label.getScaleX(), 1);
    EXPECT_EQ(label.getScaleY(), 1);
    EXPECT_EQ(label.getPosition(), Vec2(100, 50));

    // As high as the text needs: nothing is squeezed to a height of 0.
    text->setLabelDimensions({200, 0});
    host().refresh(2);
    EXPECT_EQ(label.getScaleY(), 1);
    EXPECT_GT(label.getContentSize().height, 2 * line.height);
}
