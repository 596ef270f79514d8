#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/core/Scheduler.h"
#include "engine/platform/GLView.h"
#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/Camera.h"
#include "engine/renderer/CameraBackgroundBrush.h"
#include "engine/renderer/FrameBuffer.h"
#include "engine/renderer/GLProgramState.h"
#include "engine/renderer/QuadCommand.h"
#include "engine/renderer/Renderer.h"
#include "tests/support/GLTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::Each;
using testing::ElementsAre;

namespace {

constexpr int SIDE = 64; // of the surface, in pixels and points
const Color4B BLACK(0, 0, 0, 255);
const Color4B RED(255, 0, 0, 255);
const Color4B GREEN(0, 255, 0, 255);

class TestView : public GLView {
public:
    TestView() { setFrameSize(SIDE, SIDE); }

    void end() override {
        if (onEnd)
            onEnd();
    }
    void swapBuffers() override { ++shownFrames; }
    void setKeyboardVisible(bool) override {}
    bool isShown() const override { return shown; }
    float getContentScaleFactor() const override { return 1; }
    SurfaceView* getNativeView() const override { return nullptr; }

    std::function<void()> onEnd;
    bool shown = true;
    int shownFrames = 0;
};

/// A rectangle of one colour. Notes whether the renderer would have left it out.
class Block : public Node {
public:
    Block(const Rect& rect, const Color4B& color) {
        setPosition(rect.origin);
        setContentSize(rect.size);
        const auto [width, height] = rect.size;
        m_quad = {{{0, height, 0}, color, {}},
                  {{0, 0, 0}, color, {}},
                  {{width, height, 0}, color, {}},
                  {{width, 0, 0}, color, {}}};
        const std::uint32_t white = ~0U;
        glGenTextures(1, &m_texture);
        glBindTexture(GL_TEXTURE_2D, m_texture);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &white);
    }

    void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) override {
        visible = renderer->checkVisibility(transform, getContentSize());
        m_command.init(getGlobalZOrder(), m_texture,
                       GLProgramState::getForProgramName(BuiltInProgram::POSITION_TEXTURE_COLOR_NO_MVP),
                       BlendFunc::ALPHA_PREMULTIPLIED, &m_quad, 1, transform, flags);
        renderer->addCommand(&m_command);
    }

    bool visible = false;

private:
    V3F_C4B_T2F_Quad m_quad;
    GLuint m_texture = 0;
    QuadCommand m_command;
};

/// Whole frames of the director, on a surface of its own.
class FrameTest : public GLTest {
protected:
    FrameTest() : GLTest(SIDE, SIDE) {}

    void SetUp() override {
        GLTest::SetUp();
        m_view->setDesignResolutionSize(SIDE, SIDE, ResolutionPolicy::EXACT_FIT);
        m_director->setOpenGLView(m_view);
        m_scene = Scene::create();
        m_director->runWithScene(m_scene);
    }

    void TearDown() override {
        m_scene = nullptr;
        if (Director::getInstanceIfExists()) {
            m_director->end();
            m_director->mainLoop();
        }
        GLTest::TearDown();
    }

    RefPtr<Block> addBlock(const Rect& rect, const Color4B& color, unsigned short cameraMask = Camera::DEFAULT_FLAG) {
        auto block = makeRef<Block>(rect, color);
        block->setCameraMask(cameraMask);
        m_scene->addChild(block);
        return block;
    }

    RefPtr<Camera> addCamera(unsigned short flag) {
        RefPtr<Camera> camera = Camera::create();
        camera->setCameraFlag(flag);
        m_scene->addChild(camera);
        return camera;
    }

    RefPtr<TestView> m_view = makeRef<TestView>();
    Director* m_director = Director::getInstance();
    RefPtr<Scene> m_scene;
};

} // namespace

TEST_F(FrameTest, EachCameraDrawsWhatItSeesIntoItsFrameBuffer) {
    addBlock({10, 20, 2, 1}, RED);
    const auto green = addBlock({0, 0, SIDE / 2, SIDE}, GREEN, 2);
    const RefPtr<FrameBuffer> frameBuffer = FrameBuffer::create(1, 32, 16);
    const auto camera = addCamera(2);
    camera->setFrameBufferObject(frameBuffer);
    camera->setViewport({0.25f, 0, 0.5f, 1}); // pixels 8 to 23
    m_director->mainLoop();

    EXPECT_THAT(readPixels(9, 20, 4, 1), ElementsAre(BLACK, RED, RED, BLACK));
    EXPECT_THAT(readPixels(10, 19, 1, 3), ElementsAre(BLACK, RED, BLACK));
    EXPECT_EQ(readPixel(0, 0), BLACK);
    frameBuffer->applyFBO();
    EXPECT_THAT(readPixels(0, 0, 8, 16), Each(BLACK));
    EXPECT_THAT(readPixels(8, 0, 8, 16), Each(GREEN));
    EXPECT_THAT(readPixels(16, 0, 16, 16), Each(BLACK));

    green->setVisible(false);
    m_director->mainLoop();
    frameBuffer->applyFBO();
    EXPECT_THAT(readPixels(0, 0, 32, 16), Each(BLACK)) << "every frame begins with clear frame buffers";
    FrameBuffer::applyDefault();
}

// A camera on top of another keeps the picture, but is not hidden by what lies nearer in it.
TEST_F(FrameTest, CamerasClearTheDepthOnly) {
    m_director->setDepthTest(true);
    addBlock({0, 0, 20, 20}, RED);
    addBlock({10, 0, 20, 20}, GREEN, 2)->setPositionZ(-5);
    const auto camera = addCamera(2);
    camera->setDepth(1);
    const auto row = [] { return std::vector{readPixel(5, 5), readPixel(15, 5), readPixel(25, 5)}; };
    m_director->mainLoop();
    EXPECT_THAT(row(), ElementsAre(RED, GREEN, GREEN));
    camera->setBackgroundBrush(nullptr);
    m_director->mainLoop();
    EXPECT_THAT(row(), ElementsAre(RED, RED, GREEN));
}

TEST_F(FrameTest, BackgroundBrushLeavesTheDepthStateAlone) {
    glDepthFunc(GL_GREATER);
    glDepthMask(GL_FALSE);
    CameraBackgroundBrush::createDepthBrush(1)->drawBackground(m_scene->getDefaultCamera());
    GLint depthFunction = 0;
    glGetIntegerv(GL_DEPTH_FUNC, &depthFunction);
    GLboolean writesDepth = GL_TRUE;
    glGetBooleanv(GL_DEPTH_WRITEMASK, &writesDepth);
    EXPECT_EQ(depthFunction, GL_GREATER);
    EXPECT_FALSE(writesDepth);
    EXPECT_FALSE(glIsEnabled(GL_DEPTH_TEST));
}

TEST_F(FrameTest, OnlyTheDefaultCameraLeavesOutWhatIsOffTheScreen) {
    const auto inside = addBlock({-9, 60, 10, 10}, RED);
    const auto outside = addBlock({-12, 60, 10, 10}, RED);
    const auto turned = addBlock({-16, 20, 40, 2}, RED); // its middle is outside
    turned->setRotation(45);
    const auto outsideOfSecond = addBlock({-12, 60, 10, 10}, RED, 2);
    addCamera(2);
    m_director->mainLoop();
    EXPECT_TRUE(inside->visible);
    EXPECT_FALSE(outside->visible);
    EXPECT_TRUE(turned->visible);
    EXPECT_TRUE(outsideOfSecond->visible);
}

TEST_F(FrameTest, HiddenViewStopsOnlyTheDrawing) {
    const auto block = addBlock({0, 0, 10, 10}, RED);
    int updates = 0;
    m_director->getScheduler()->schedulePerFrame([&](float) { ++updates; }, &updates, 0, false);
    m_view->shown = false;
    m_director->mainLoop();
    EXPECT_EQ(m_view->shownFrames, 0);
    EXPECT_NE(readPixel(5, 5), RED);
    m_view->shown = true;
    m_director->mainLoop();
    EXPECT_EQ(m_view->shownFrames, 1);
    EXPECT_EQ(readPixel(5, 5), RED);
    EXPECT_EQ(updates, 2);
}

// What was made in the view's context can only be freed while the context lives.
TEST_F(FrameTest, ViewEndsAfterEverythingThatDrewOnIt) {
    addBlock({0, 0, 10, 10}, RED);
    m_director->mainLoop();
    m_scene = nullptr;
    bool ended = false;
    m_view->onEnd = [&] {
        ended = true;
        EXPECT_EQ(Director::getInstanceIfExists(), nullptr);
        glUseProgram(0); // the current one stays until now
        for (GLuint name = 1; name < 20; ++name) {
            EXPECT_FALSE(glIsBuffer(name)) << name;
            EXPECT_FALSE(glIsProgram(name)) << name;
        }
    };
    m_director->end();
    m_director->mainLoop();
    EXPECT_TRUE(ended);
    EXPECT_EQ(FrameBuffer::getOrCreateDefault(nullptr), nullptr);
}
