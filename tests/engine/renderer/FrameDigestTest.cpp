#include "engine/renderer/FrameDigest.h"

#include "engine/core/LayerColor.h"
#include "engine/core/Scene.h"
#include "engine/platform/Image.h"
#include "engine/renderer/DrawNode.h"
#include "engine/renderer/Label.h"
#include "engine/renderer/RenderTexture.h"
#include "engine/renderer/Sprite.h"
#include "engine/ui/Layout.h"
#include "tests/support/EngineTest.h"
#include "tests/support/PixelTexture.h"

#include <GLES2/gl2.h>

using namespace engine;

namespace {

/// Something of each kind that a screen is made of.
class FrameDigestTest : public EngineTest {
protected:
    void SetUp() override {
        EngineTest::SetUp();
        Scene* scene = Scene::create();
        m_box = ui::Layout::create();
        m_box->setContentSize({300, 300});
        m_box->setClippingEnabled(true);
        scene->addChild(m_box);
        for (Node* node : std::initializer_list<Node*>{m_color, m_shapes, m_sprite, m_label}) {
            node->setPosition({100, 100});
            m_box->addChild(node);
        }
        m_color->setContentSize({50, 50});
        drawTriangle({1, 0, 0, 1});
        Director::getInstance()->runWithScene(scene);
        host().refresh(3);
        isNextFrameTheSame();
    }

    void drawTriangle(const Color4F& color) {
        const Vec2 corners[] = {{0, 0}, {90, 0}, {0, 90}};
        m_shapes->clear();
        m_shapes->drawPolygon(corners, 3, color, 0, color);
    }
    bool isNextFrameTheSame() {
        host().refresh();
        return FrameDigest::isUnchanged();
    }

    RefPtr<Texture2D> m_texture = makePixelTexture(1, {{0, 255, 0, 255}});
    RefPtr<Texture2D> m_otherTexture = makePixelTexture(1, {{255, 0, 0, 255}});
    ui::Layout* m_box = nullptr;
    RefPtr<LayerColor> m_color = LayerColor::create({0, 0, 255, 255});
    RefPtr<DrawNode> m_shapes = DrawNode::create();
    RefPtr<Sprite> m_sprite = Sprite::createWithTexture(m_texture);
    RefPtr<Label> m_label = Label::createWithSystemFont("a", "Liberation Sans", 40);
};

} // namespace

TEST_F(FrameDigestTest, EveryVisibleChangeMakesAnotherFrame) {
    const Color4B white(255, 255, 255, 255);
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"colour",
         [&] {
             m_color->setColor({255, 0, 0});
         }},
        {"opacity", [&] { m_color->setOpacity(100); }},
        {"place",
         [&] {
             m_sprite->setPosition({101, 100});
         }},
        {"size", [&] { m_sprite->setScale(8); }},
        {"pixels", [&] { m_texture->updateWithData(&white, 0, 0, 1, 1); }},
        {"texture", [&] { m_sprite->setTexture(m_otherTexture); }},
        {"text", [&] { m_label->setString("b"); }},
        {"text colour",
         [&] {
             m_label->setTextColor({255, 0, 0, 255});
         }},
        {"shapes",
         [&] {
             drawTriangle({0, 1, 0, 1});
         }},
        {"order", [&] { m_color->setLocalZOrder(1); }},
        {"visibility", [&] { m_shapes->setVisible(false); }},
        {"clipping",
         [&] {
             m_box->setContentSize({120, 120});
         }},
    };
    ASSERT_TRUE(isNextFrameTheSame());
    for (const auto& [name, change] : changes) {
        change();
        EXPECT_FALSE(isNextFrameTheSame()) << name;
        isNextFrameTheSame(); // what was uploaded once isn't any more
        EXPECT_TRUE(isNextFrameTheSame()) << name;
    }
}

TEST_F(FrameDigestTest, EachFrameVisitsTheSceneOnce) {
    class Counter : public Node {
    public:
        using Node::visit;
        void visit(Renderer*, const Mat4&, std::uint32_t) override { ++visits; }
        int visits = 0;
    };
    const auto counter = makeRef<Counter>();
    m_box->addChild(counter);
    for (int frame = 1; frame < 10; ++frame) {
        if (frame % 4 == 0)
            m_color->setOpacity(static_cast<std::uint8_t>(frame));
        host().refresh();
        EXPECT_EQ(counter->visits, frame);
    }
}

TEST_F(FrameDigestTest, OnlyWhatChangedIsDrawn) {
    m_sprite->setScale(20);
    host().refresh();
    m_sprite->setPosition({102, 100});
    EXPECT_FALSE(isNextFrameTheSame());
    const PixelBox& changed = FrameDigest::getChangedArea();
    EXPECT_LT(changed.right - changed.left, 40);
    EXPECT_LT(changed.top - changed.bottom, 40);
}

TEST_F(FrameDigestTest, ARestingScreenIsntDrawnUntilSomethingChanges) {
    const std::vector<Color4B> before = surface().readPicture();
    glClearColor(1, 1, 1, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    host().refresh();
    EXPECT_EQ(surface().readPicture().front(), Color4B(255, 255, 255, 255));

    // Drawn only once, and so in the very frame that would be left out.
    const RefPtr<RenderTexture> canvas = RenderTexture::create(4, 4);
    canvas->beginWithClear(1, 0, 0, 1);
    canvas->end();
    host().refresh();
    EXPECT_TRUE(surface().readPicture() == before);
    const RefPtr<Image> image = canvas->newImage(false);
    EXPECT_EQ(image->getData()[0], 255);
    EXPECT_EQ(image->getData()[1], 0);
}
