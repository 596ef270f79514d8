#include "engine/ui/ImageView.h"
#include "tests/support/DrawnPicture.h"
#include "tests/support/PixelTest.h"

using namespace engine;
using ui::ImageView;

namespace {

const Color4B BACKGROUND(0, 0, 0, 255);
const Color4B FRAME(200, 40, 40, 255);
const Color4B FILLING(40, 40, 200, 255);

class ImageViewTest : public PixelTest {
protected:
    ImageViewTest() {
        addPicture("box", 20, 10, [](int x, int y) { return x < 2 || x >= 18 || y < 2 || y >= 8 ? FRAME : FILLING; });
        view = ImageView::create("box", ui::Widget::TextureSource::SPRITE_FRAME);
        view->setAnchorPoint({0, 0});
        view->setPosition(Vec2(10, 10));
        scene->addChild(view);
        drawFrame();
    }

    RefPtr<ImageView> view;
};

} // namespace

TEST_F(ImageViewTest, HasTheSizeOfItsPicture) {
    EXPECT_EQ(view->getContentSize(), Size(20, 10));
    EXPECT_PRED2(looksLike, pixel(10, 10), FRAME);
    EXPECT_PRED2(looksLike, pixel(29, 19), FRAME);
    EXPECT_EQ(pixel(30, 19), BACKGROUND);

    view->loadImage("");
    view->loadImage("nowhere.png");
    EXPECT_EQ(view->getContentSize(), Size(20, 10));
    EXPECT_EQ(ImageView::create("nowhere.png")->getContentSize(), Size(0, 0));
}

TEST_F(ImageViewTest, ScalesOrStretchesThePictureToASizeOfItsOwn) {
    view->setUseRendererSize(false);
    view->setContentSize({40, 40});
    drawFrame();
    EXPECT_PRED2(looksLike, pixel(12, 30), FRAME); // 2 columns became 4
    EXPECT_PRED2(looksLike, pixel(30, 14), FRAME); // and 2 rows 8
    EXPECT_PRED2(looksLike, pixel(30, 30), FILLING);
    EXPECT_PRED2(looksLike, pixel(49, 49), FRAME);

    view->setInsets({4, 4, 12, 2});
    view->setNineSliceEnabled(true);
    drawFrame();
    EXPECT_PRED2(looksLike, pixel(11, 30), FRAME);
    EXPECT_PRED2(looksLike, pixel(12, 30), FILLING);
    EXPECT_PRED2(looksLike, pixel(30, 12), FILLING);
    EXPECT_PRED2(looksLike, pixel(49, 49), FRAME);
}

TEST_F(ImageViewTest, GetsItsPicturesSizeBackAfterNineSlice) {
    view->setNineSliceEnabled(true);
    view->setUseRendererSize(true); // has to wait
    view->setContentSize({40, 40});
    EXPECT_EQ(view->getContentSize(), Size(40, 40));
    auto* copy = static_cast<ImageView*>(view->duplicate());
    EXPECT_EQ(copy->getContentSize(), Size(40, 40));
    for (ImageView* each : {view.get(), copy}) {
        each->setNineSliceEnabled(false);
        EXPECT_EQ(each->getContentSize(), Size(20, 10));
    }
    drawFrame();
    EXPECT_PRED2(looksLike, pixel(29, 19), FRAME);
    EXPECT_EQ(pixel(30, 19), BACKGROUND);
}
