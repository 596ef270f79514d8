#include "engine/ui/Layout.h"

#include "engine/core/LayerColor.h"
#include "engine/renderer/Renderer.h"
#include "engine/ui/LinearLayoutParameter.h"
#include "engine/ui/RelativeLayoutParameter.h"
#include "tests/support/AllocationCounter.h"
#include "tests/support/PixelTest.h"

using namespace engine;
using namespace engine::ui;

namespace {

using ClippingType = Layout::ClippingType;
using BackgroundColorType = Layout::BackgroundColorType;

const Color4B NOTHING(0, 0, 0, 255);

class LayoutTest : public PixelTest {
protected:
    /// Clips, and fills far more than its rectangle with the colour.
    static Layout* addPane(Node* parent, const Rect& rect, ClippingType type, const Color4B& color) {
        Layout* pane = Layout::create();
        pane->setContentSize(rect.size);
        pane->setPosition(rect.origin);
        pane->setClippingType(type);
        pane->setClippingEnabled(true);
        LayerColor* layer = LayerColor::create(color);
        layer->setContentSize({200, 200});
        layer->setPosition(-100, -100);
        pane->addChild(layer);
        parent->addChild(pane);
        return pane;
    }

    /// Whether exactly the pixels of the rectangle have the colour.
    testing::AssertionResult shows(const Color4B& color, const Rect& rect) const {
        for (int y = 0; y < SIZE; ++y) {
            for (int x = 0; x < SIZE; ++x) {
                const bool inside =
                    x >= rect.getMinX() && x < rect.getMaxX() && y >= rect.getMinY() && y < rect.getMaxY();
                if ((pixel(x, y) == color) != inside)
                    return testing::AssertionFailure() << "at " << x << ", " << y;
            }
        }
        return testing::AssertionSuccess();
    }
};

} // namespace

TEST_F(LayoutTest, ShowsTheIntersectionOfNestedClippings) {
    const std::pair<ClippingType, ClippingType> cases[] = {
        {ClippingType::STENCIL, ClippingType::STENCIL},
        {ClippingType::SCISSOR, ClippingType::SCISSOR},
        {ClippingType::STENCIL, ClippingType::SCISSOR},
        {ClippingType::SCISSOR, ClippingType::STENCIL},
    };
    for (const auto& [outerType, innerType] : cases) {
        SCOPED_TRACE(testing::Message() << static_cast<int>(outerType) << " around " << static_cast<int>(innerType));
        scene->removeAllChildren();
        Layout* outer = addPane(scene, {10, 12, 30, 30}, outerType, Color4B::BLUE);
        Layout* inner = addPane(outer, {-5, 20, 20, 20}, innerType, Color4B::RED);
        // Drawn after the inner one, with only the outer one's clipping.
        LayerColor* later = LayerColor::create(Color4B::GREEN);
        later->setContentSize({100, 5});
        outer->addChild(later);
        LayerColor* outside = LayerColor::create(Color4B::WHITE);
        outside->setContentSize({64, 5});
        scene->addChild(outside);
        drawFrame();
        EXPECT_TRUE(shows(Color4B::RED, {10, 32, 15, 10}));
        EXPECT_TRUE(shows(Color4B::GREEN, {10, 12, 30, 5}));
        EXPECT_TRUE(shows(Color4B::WHITE, {0, 0, 64, 5}));
        EXPECT_EQ(pixel(39, 41), Color4B::BLUE);
        EXPECT_EQ(pixel(40, 41), NOTHING);

        // Each side cuts, wherever the panes go.
        inner->setPosition(20, -8);
        outer->setPosition(12, 12);
        drawFrame();
        EXPECT_TRUE(shows(Color4B::RED, {32, 17, 10, 7})); // the green bar lies over the rest
        inner->setPosition(100, 0);
        drawFrame();
        EXPECT_TRUE(shows(Color4B::RED, {}));
    }
}

TEST_F(LayoutTest, ClipsByItsOwnRectangleWhateverTheAnchor) {
    for (const ClippingType type : {ClippingType::STENCIL, ClippingType::SCISSOR}) {
        scene->removeAllChildren();
        Layout* pane = addPane(scene, {32, 32, 20, 10}, type, Color4B::RED);
        pane->setAnchorPoint({0.5f, 0.5f});
        drawFrame();
        EXPECT_TRUE(shows(Color4B::RED, {22, 27, 20, 10}));
        pane->setContentSize({10, 10});
        pane->setFlippedX(true);
        drawFrame();
        EXPECT_TRUE(shows(Color4B::RED, {27, 27, 10, 10}));
    }
}

TEST_F(LayoutTest, ClipsDeeperThanTheStencilBufferByTheOuterPanes) {
    Node* parent = scene;
    for (int depth = 0; depth < 10; ++depth) {
        const float margin = depth == 0 ? 5 : 1;
        const float size = SIZE - 10 - 2 * depth;
        parent = addPane(parent, {margin, margin, size, size}, ClippingType::STENCIL, Color4B(20 * depth, 0, 0, 255));
    }
    addPane(scene, {0, 0, 3, 3}, ClippingType::STENCIL, Color4B::GREEN);
    drawFrame();
    EXPECT_TRUE(shows(Color4B(180, 0, 0, 255), {12, 12, 40, 40})) << "the eighth pane's rectangle";
    EXPECT_TRUE(shows(Color4B::GREEN, {0, 0, 3, 3}));
}

TEST_F(LayoutTest, ClippingCostsOneDrawCallAndNoAllocation) {
    Layout* pane = addPane(scene, {10, 10, 30, 30}, ClippingType::STENCIL, Color4B::RED);
    const auto countDrawCalls = [&] {
        drawFrame();
        return Director::getInstance()->getRenderer()->getDrawnBatches();
    };
    const auto drawCalls = countDrawCalls();
    if (AllocationCounter::isAvailable()) {
        const AllocationCounter allocations; // without the GL driver's, when the frame is drawn
        scene->visit();
        EXPECT_EQ(allocations.count(), 0u);
        drawFrame(); // while the queued commands live
    }
    pane->setClippingEnabled(false);
    EXPECT_EQ(countDrawCalls(), drawCalls - 1);
}

TEST_F(LayoutTest, DrawsItsBackgroundBehindTheChildren) {
    Layout* layout = Layout::create();
    layout->setPosition(10, 10);
    layout->setContentSize({20, 20});
    layout->setBackgroundColor(Color3B::RED);
    layout->setBackgroundOpacity(255);
    scene->addChild(layout);
    drawFrame();
    EXPECT_TRUE(shows(Color4B::RED, {}));

    layout->setBackgroundColorType(BackgroundColorType::SOLID);
    LayerColor* child = LayerColor::create(Color4B::GREEN);
    child->setContentSize({5, 5});
    layout->addChild(child);
    drawFrame();
    EXPECT_EQ(pixel(10, 10), Color4B::GREEN);
    EXPECT_EQ(pixel(29, 29), Color4B::RED);

    layout->setContentSize({30, 30});
    layout->setBackgroundGradientColors(Color3B::BLUE, Color3B::WHITE);
    layout->setBackgroundColorType(BackgroundColorType::GRADIENT);
    drawFrame();
    EXPECT_GT(pixel(39, 10).r, 240);
    EXPECT_LT(pixel(39, 39).r, 15);
    EXPECT_EQ(pixel(40, 39), NOTHING);

    layout->setBackgroundColorType(BackgroundColorType::NONE);
    drawFrame();
    EXPECT_EQ(pixel(29, 29), NOTHING);
}

TEST_F(LayoutTest, StretchesItsImageOnlyAsNineSlices) {
    Layout* layout = Layout::create();
    layout->setContentSize({100, 80});
    layout->setBackgroundImage("");
    EXPECT_FALSE(layout->getProtectedChildByTag(Node::INVALID_TAG));
    layout->setBackgroundImage("Edit_box.png"); // 48 x 48
    const Node* image = layout->getProtectedChildByTag(Node::INVALID_TAG);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->getContentSize(), Size(48, 48));
    EXPECT_EQ(image->getPosition(), Vec2(50, 40));

    layout->setBackgroundImageNineSlice(true);
    EXPECT_EQ(image->getContentSize(), Size(100, 80));
    layout->setContentSize({60, 200});
    EXPECT_EQ(image->getContentSize(), Size(60, 200));
    EXPECT_EQ(image->getPosition(), Vec2(30, 100));
    const auto* copy = static_cast<Layout*>(layout->duplicate());
    EXPECT_EQ(copy->getProtectedChildByTag(Node::INVALID_TAG)->getContentSize(), Size(60, 200));
}

TEST_F(LayoutTest, GivesItsWidgetsTheParameterTheyNeed) {
    const auto kindOf = [](const Widget* widget) { return widget->getLayoutParameter()->getKind(); };
    Widget* widget = Widget::create();
    auto* own = LinearLayoutParameter::create();
    widget->setLayoutParameter(own);
    Layout* layout = Layout::create();
    layout->setLayoutType(Layout::LayoutType::VERTICAL);
    layout->addChild(widget, 0, "widget");
    EXPECT_EQ(widget->getLayoutParameter(), own);
    layout->setLayoutType(Layout::LayoutType::RELATIVE);
    EXPECT_EQ(kindOf(widget), LayoutParameter::Kind::RELATIVE);
    layout->setLayoutType(Layout::LayoutType::HORIZONTAL);
    EXPECT_EQ(kindOf(widget), LayoutParameter::Kind::LINEAR);
}

TEST_F(LayoutTest, PlacesItsChildrenBeforeTheyAreDrawn) {
    Layout* layout = Layout::create();
    layout->setLayoutType(Layout::LayoutType::VERTICAL);
    layout->setContentSize({64, 64});
    scene->addChild(layout);
    Layout* boxes[2];
    for (Layout*& box : boxes) {
        box = Layout::create();
        box->setContentSize({10, 10});
        box->setBackgroundColorType(BackgroundColorType::SOLID);
        box->setBackgroundColor(Color3B::RED);
        layout->addChild(box);
    }
    drawFrame();
    EXPECT_TRUE(shows(Color4B::RED, {0, 44, 10, 20}));

    // A change of a child waits for the layout to be asked.
    boxes[0]->getLayoutParameter()->setMargin({5, 0, 0, 0});
    drawFrame();
    EXPECT_TRUE(shows(Color4B::RED, {0, 44, 10, 20}));
    boxes[1]->getLayoutParameter()->setMargin({5, 0, 0, 0});
    layout->layoutNow();
    drawFrame();
    EXPECT_TRUE(shows(Color4B::RED, {5, 44, 10, 20}));

    layout->removeChild(boxes[0]);
    drawFrame();
    EXPECT_TRUE(shows(Color4B::RED, {5, 54, 10, 10}));
}
