#include "engine/core/EventCustom.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/LayerColor.h"
#include "engine/core/Scene.h"
#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/DrawNode.h"
#include "engine/renderer/FrameDigest.h"
#include "engine/renderer/GLProgram.h"
#include "engine/renderer/GLProgramCache.h"
#include "engine/renderer/GLStateCache.h"
#include "engine/renderer/Label.h"
#include "engine/renderer/RenderTexture.h"
#include "engine/renderer/Renderer.h"
#include "engine/renderer/Sprite.h"
#include "engine/renderer/SpriteBatchNode.h"
#include "engine/renderer/TextureAtlas.h"
#include "engine/ui/Layout.h"
#include "tests/support/PixelTest.h"
#include "tests/support/PixelTexture.h"

#include <GLES2/gl2.h>

#include <random>

using namespace engine;

namespace {

/// Draws with the GL itself: nobody can tell what.
class Veil : public Node {
public:
    explicit Veil(Texture2D* texture) {
        const Color4B color(100, 0, 0, 100);
        const V3F_C4B_T2F_Quad quad{
            {{0, 300, 0}, color, {}}, {{0, 0, 0}, color, {}}, {{300, 300, 0}, color, {}}, {{300, 0, 0}, color, {}}};
        m_quads->initWithTexture(texture, 1);
        m_quads->insertQuad(&quad, 0);
        m_command.func = [this] {
            GLProgram* program = GLProgramCache::getInstance()->getGLProgram(BuiltInProgram::POSITION_TEXTURE_COLOR);
            program->use();
            program->setUniformsForBuiltins(m_modelViewTransform);
            GLStateCache::blendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
            m_quads->drawQuads();
        };
    }
    using Node::draw;
    void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) override {
        m_command.init(0, transform, flags);
        renderer->addCommand(&m_command);
    }

private:
    RefPtr<TextureAtlas> m_quads = makeRef<TextureAtlas>();
    CustomCommand m_command;
};

/// Changes a scene at random, and draws each frame a second time from nothing.
class ChangedPictureTest : public EngineTest {
protected:
    ChangedPictureTest() : EngineTest({160, 284}, 1) {}

    void SetUp() override {
        EngineTest::SetUp();
        for (int i = 0; i < 4; ++i)
            m_textures.push_back(makePixelTexture(2, {anyColor(), anyColor(), anyColor(), anyColor()}));
        m_scene = Scene::create();
        for (int i = 0; i < 24; ++i)
            addNode();
        Director::getInstance()->runWithScene(m_scene);
        Director::getInstance()->getEventDispatcher()->addCustomEventListener(Director::EVENT_AFTER_VISIT,
                                                                              [this](EventCustom*) {
                                                                                  if (m_isOverlayShown)
                                                                                      m_overlay->visit();
                                                                              });
        m_overlay = makeSprite();
        m_overlay->setOpacity(100);
        m_canvas = RenderTexture::create(60, 60);
        m_canvas->setPosition(500, 900);
        m_scene->addChild(m_canvas);
        m_veil = makeRef<Veil>(m_textures[0]);
        m_scene->addChild(m_veil);
    }

    int any(int count) { return std::uniform_int_distribution<int>(0, count - 1)(m_random); }
    Color4B anyColor() {
        const auto channel = [this] { return static_cast<std::uint8_t>(any(256)); };
        return {channel(), channel(), channel(), static_cast<std::uint8_t>(any(3) ? 255 : any(256))};
    }
    Color4F anyPaint() {
        const auto channel = [this] { return static_cast<float>(any(5)) / 4; };
        return {channel(), channel(), channel(), channel()};
    }
    Vec2 anyPoint() { return {static_cast<float>(any(700) - 30), static_cast<float>(any(1200) - 30)}; }
    Size anySize() { return {static_cast<float>(any(200) + 1), static_cast<float>(any(200) + 1)}; }
    std::string anyText() { return std::string(static_cast<std::size_t>(any(6)), static_cast<char>('a' + any(4))); }

    Sprite* makeSprite() {
        Sprite* sprite = Sprite::createWithTexture(m_textures[any(4)]);
        sprite->setScale(static_cast<float>(any(60) + 1), static_cast<float>(any(60) + 1));
        sprite->setPosition(anyPoint());
        return sprite;
    }

    void drawShape(DrawNode& node) {
        const Size size = anySize();
        const Vec2 corners[] = {{0, 0}, {size.width, 0}, {0, size.height}};
        node.drawPolygon(corners, 3, anyPaint(), static_cast<float>(any(4)), anyPaint());
    }

    Node* makeNode() {
        switch (any(8)) {
        case 0:
        case 1:
            return makeSprite();
        case 2:
            return Label::createWithTTF(anyText(), "fonts/arial.ttf", static_cast<float>(any(3) * 20 + 30));
        case 3:
            return Label::createWithSystemFont(anyText(), "Liberation Sans", 40);
        case 4: {
            const Size size = anySize();
            LayerColor* layer = LayerColor::create(anyColor());
            layer->setContentSize(size);
            return layer;
        }
        case 5: {
            DrawNode* shapes = DrawNode::create();
            drawShape(*shapes);
            return shapes;
        }
        case 6: {
            SpriteBatchNode* batch = SpriteBatchNode::create(m_textures[any(4)]);
            for (int i = any(4); i >= 0; --i)
                batch->addChild(makeBatchedSprite(*batch));
            return batch;
        }
        default: {
            ui::Layout* layout = ui::Layout::create();
            layout->setContentSize(anySize() * 2);
            layout->setClippingEnabled(any(4));
            layout->setClippingType(any(2) ? ui::Layout::ClippingType::SCISSOR : ui::Layout::ClippingType::STENCIL);
            return layout;
        }
        }
    }

    static bool isBatched(Node* node) {
        return dynamic_cast<SpriteBatchNode*>(node) || dynamic_cast<SpriteBatchNode*>(node->getParent());
    }
    Sprite* makeBatchedSprite(SpriteBatchNode& batch) {
        Sprite* sprite = Sprite::createWithTexture(batch.getTexture());
        sprite->setScale(static_cast<float>(any(40) + 1));
        sprite->setPosition(static_cast<float>(any(90)), static_cast<float>(any(90)));
        return sprite;
    }

    Node* anyParent() {
        Node* parent = m_nodes.empty() || any(3) == 0 ? nullptr : m_nodes[any(static_cast<int>(m_nodes.size()))].get();
        return !parent || isBatched(parent) || dynamic_cast<Label*>(parent) ? m_scene.get() : parent;
    }

    void addNode() {
        const RefPtr<Node> node = makeNode();
        node->setPosition(anyPoint() * 0.7f);
        anyParent()->addChild(node, any(5) - 2);
        m_nodes.push_back(node);
    }

    void removeNode(std::size_t index) {
        m_nodes[index]->removeFromParentAndCleanup(true);
        // Those below it went with it.
        std::erase_if(m_nodes, [](const RefPtr<Node>& node) { return !node->isRunning(); });
    }

    void changeNode(Node& node) {
        switch (any(16)) {
        case 0:
        case 1:
        case 2:
            node.setPosition(node.getPosition() + Vec2(static_cast<float>(any(9) - 4), static_cast<float>(any(9) - 4)));
            break;
        case 3:
            node.setPosition(anyPoint() * 0.7f);
            break;
        case 4:
            node.setRotation(static_cast<float>(any(4) * 30));
            break;
        case 5:
            node.setScale(static_cast<float>(any(20) + 1) / 4);
            break;
        case 6:
            node.setColor(Color3B(anyColor().r, 0, 0));
            break;
        case 7:
            node.setOpacity(static_cast<std::uint8_t>(any(256)));
            break;
        case 8:
            node.setVisible(!node.isVisible());
            break;
        case 9:
            node.setLocalZOrder(any(5) - 2);
            break;
        case 10:
            if (!isBatched(&node))
                node.setGlobalZOrder(static_cast<float>(any(3) - 1));
            break;
        case 11: {
            // To another parent, but to the same place on the screen.
            if (isBatched(&node) || node.getChildrenCount() > 0)
                break;
            const RefPtr<Node> kept = &node;
            const Vec2 place = node.getParent()->convertToWorldSpace(node.getPosition());
            node.removeFromParentAndCleanup(false);
            Node* parent = anyParent();
            if (parent == &node)
                parent = m_scene;
            parent->addChild(&node, node.getLocalZOrder());
            node.setPosition(parent->convertToNodeSpace(place));
            break;
        }
        default:
            changeContent(node);
        }
    }

    void changeContent(Node& node) {
        if (auto* label = dynamic_cast<Label*>(&node)) {
            const auto changes = any(4);
            if (changes == 0)
                label->setTextColor(anyColor());
            else if (changes == 1)
                label->enableShadow(anyColor(), {4, -4}, 0);
            else if (changes == 2)
                label->enableOutline(anyColor(), 2);
            else
                label->setString(anyText());
        } else if (auto* batch = dynamic_cast<SpriteBatchNode*>(&node)) {
            if (batch->getChildrenCount() > 3)
                batch->removeChild(batch->getChildren()[any(3)]);
            else
                batch->addChild(makeBatchedSprite(*batch), any(3));
            Node* sprite = batch->getChildren()[any(static_cast<int>(batch->getChildrenCount()))];
            if (any(2))
                sprite->setLocalZOrder(any(3));
            else
                sprite->setColor(Color3B(anyColor().r, 0, 0));
        } else if (auto* sprite = dynamic_cast<Sprite*>(&node)) {
            if (any(2))
                sprite->setTexture(m_textures[any(4)]);
            else
                sprite->setBlendFunc(any(2) ? BlendFunc{GL_ONE, GL_ONE} : BlendFunc::ALPHA_PREMULTIPLIED);
        } else if (auto* shapes = dynamic_cast<DrawNode*>(&node)) {
            if (any(3) == 0)
                shapes->clear();
            drawShape(*shapes);
        } else if (auto* layout = dynamic_cast<ui::Layout*>(&node)) {
            if (any(2))
                layout->setClippingEnabled(!layout->isClippingEnabled());
            else
                layout->setContentSize(anySize() * 2);
        } else {
            node.setContentSize(anySize());
        }
    }

    void changeScene() {
        m_isOverlayShown = any(20) == 0;
        m_veil->setVisible(any(20) == 0);
        const int kind = any(40);
        if (kind < 3) {
            addNode();
        } else if (kind < 6 && m_nodes.size() > 15) {
            removeNode(static_cast<std::size_t>(any(static_cast<int>(m_nodes.size()))));
        } else if (kind == 6) {
            const Color4B pixel = anyColor();
            m_textures[any(4)]->updateWithData(&pixel, any(2), any(2), 1, 1);
        } else if (kind == 7) {
            Director::getInstance()->setDepthTest(any(2));
        } else if (kind == 9) {
            const Color4F color = anyPaint();
            m_canvas->beginWithClear(color.r, color.g, color.b, 1);
            m_overlay->visit();
            m_canvas->end();
        } else if (kind < 35 && !m_nodes.empty()) {
            changeNode(*m_nodes[any(static_cast<int>(m_nodes.size()))]);
        } // else the picture rests
    }

    std::mt19937 m_random;
    std::vector<RefPtr<Texture2D>> m_textures;
    RefPtr<Scene> m_scene;
    std::vector<RefPtr<Node>> m_nodes; // all that are in the scene
    RefPtr<Sprite> m_overlay;
    RefPtr<RenderTexture> m_canvas;
    RefPtr<Veil> m_veil;
    bool m_isOverlayShown = false;
};

} // namespace

// PICTURE_FRAMES in the environment asks for another number of frames, PICTURE_SEED for another scene.
TEST_F(ChangedPictureTest, IsTheOneThatAWholeFrameDraws) {
    const char* wantedFrames = std::getenv("PICTURE_FRAMES");
    const char* wantedSeed = std::getenv("PICTURE_SEED");
    const int frames = wantedFrames ? std::atoi(wantedFrames) : 600;
    m_random.seed(wantedSeed ? static_cast<unsigned>(std::atoi(wantedSeed)) : 1);
    for (int frame = 0; frame < frames; ++frame) {
        host().refresh(any(4)); // a picture at rest
        for (int changes = any(3); changes > 0; --changes)
            changeScene();
        host().refresh();
        const std::vector<Color4B> economical = surface().readPicture();
        FrameDigest::noteChange();
        host().refresh();
        const std::vector<Color4B> whole = surface().readPicture();
        if (economical != whole) {
            const auto difference = std::mismatch(whole.begin(), whole.end(), economical.begin()).first - whole.begin();
            FAIL() << "frame " << frame << " differs at " << difference % surface().getWidth() << ", "
                   << difference / surface().getWidth() << ": " << testing::PrintToString(economical[difference])
                   << " instead of " << testing::PrintToString(whole[difference]);
        }
    }
}
