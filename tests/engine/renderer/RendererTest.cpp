#include "engine/renderer/Renderer.h"

#include "engine/core/Director.h"
#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/Camera.h"
#include "engine/renderer/CustomCommand.h"
#include "engine/renderer/GLProgramState.h"
#include "engine/renderer/GroupCommand.h"
#include "engine/renderer/QuadCommand.h"
#include "engine/renderer/TrianglesCommand.h"
#include "tests/support/GLTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr int SIDE = 64; // of the surface, in pixels and points
const Color4B BLACK(0, 0, 0, 255);
const Color4B RED(255, 0, 0, 255);
const Color4B GREEN(0, 255, 0, 255);

V3F_C4B_T2F_Quad makeQuad(float x, float y, float width, float height, const Color4B& color) {
    return {{{x, y + height, 0}, color, {0, 1}},
            {{x, y, 0}, color, {0, 0}},
            {{x + width, y + height, 0}, color, {1, 1}},
            {{x + width, y, 0}, color, {1, 0}}};
}

Mat4 translation(float x, float y, float z = 0) {
    Mat4 matrix;
    Mat4::createTranslation(x, y, z, &matrix);
    return matrix;
}

/// Queues coloured rectangles and looks at the pixels.
class RendererTest : public GLTest {
protected:
    RendererTest() : GLTest(SIDE, SIDE) {}

    void SetUp() override {
        GLTest::SetUp();
        m_textures[0] = makeWhiteTexture();
        m_textures[1] = makeWhiteTexture();
        m_programState = GLProgramState::getForProgramName(BuiltInProgram::POSITION_TEXTURE_COLOR_NO_MVP);
        m_director->setWinSize(Size(SIDE, SIDE));
        m_director->setProjection(Projection::ORTHOGRAPHIC_2D);
        m_renderer->initGLView();
        m_renderer->clear();
    }

    static GLuint makeWhiteTexture() {
        GLuint texture = 0;
        glGenTextures(1, &texture);
        glBindTexture(GL_TEXTURE_2D, texture);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        const std::uint32_t white = ~0U;
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &white);
        return texture;
    }

    static void initQuads(QuadCommand& command, const std::vector<V3F_C4B_T2F_Quad>& quads,
                          GLProgramState* programState, GLuint texture) {
        command.init(0, texture, programState, BlendFunc::ALPHA_PREMULTIPLIED, quads.data(), std::ssize(quads),
                     Mat4::IDENTITY, 0);
    }

    /// As a sprite does it.
    void initSprite(TrianglesCommand& command, const V3F_C4B_T2F_Quad& quad, GLuint texture,
                    const Mat4& modelView = Mat4::IDENTITY) {
        static constexpr std::uint16_t INDICES[] = {0, 1, 2, 3, 2, 1};
        command.init(0, texture, m_programState, BlendFunc::ALPHA_PREMULTIPLIED, {&quad.tl, INDICES, 4, 6}, modelView,
                     0);
    }

    /// Draws what is queued; returns the numbers of draw calls and of vertices.
    std::pair<int, int> render() {
        m_renderer->clearDrawStats();
        m_renderer->render();
        return {m_renderer->getDrawnBatches(), m_renderer->getDrawnVertices()};
    }

    Director* m_director = Director::getInstance();
    Renderer* m_renderer = m_director->getRenderer();
    GLProgramState* m_programState = nullptr;
    GLuint m_textures[2] = {};
};

/// Writes its name down when it is drawn.
struct LoggedCommand : CustomCommand {
    LoggedCommand(std::vector<std::string>& log, const std::string& name) {
        func = [&log, name] { log.push_back(name); };
    }
};

} // namespace

TEST_F(RendererTest, DrawsInGlobalOrderAndGroupsInTheirPlace) {
    std::vector<std::string> log;
    std::vector<std::unique_ptr<CustomCommand>> commands;
    const auto queue = [&](const std::string& name, float globalOrder) {
        commands.push_back(std::make_unique<LoggedCommand>(log, name));
        commands.back()->init(globalOrder);
        m_renderer->addCommand(commands.back().get());
    };
    queue("2", 2);
    queue("first 0", 0);
    GroupCommand group;
    m_renderer->addCommand(&group);
    m_renderer->pushGroup(group.getRenderQueueID());
    queue("group's 0", 0);
    queue("group's 1", 1);
    queue("group's -1", -1);
    m_renderer->popGroup();
    queue("last 0", 0);
    queue("1", 1);
    queue("-1", -1);

    render();
    EXPECT_THAT(log, ElementsAre("-1", "first 0", "group's -1", "group's 0", "group's 1", "last 0", "1", "2"));
    log.clear();
    render();
    EXPECT_THAT(log, IsEmpty()) << "a frame leaves nothing behind";
}

TEST_F(RendererTest, Draws3DCommandsByTheirDistance) {
    const RefPtr<Camera> camera = Camera::create(); // at the origin
    Camera::visitingCamera = camera;
    std::vector<std::string> log;
    LoggedCommand flat(log, "flat"), near(log, "near"), far(log, "far"), opaque(log, "opaque"), below(log, "below");
    flat.init(0, Mat4::IDENTITY, 0);
    near.init(0, translation(0, 0, -1), Node::FLAG_RENDER_AS_3D);
    far.init(0, translation(0, 0, -9), Node::FLAG_RENDER_AS_3D);
    opaque.init(0, translation(0, 0, -5), Node::FLAG_RENDER_AS_3D);
    opaque.setTransparent(false);
    below.init(-1, Mat4::IDENTITY, Node::FLAG_RENDER_AS_3D);
    Camera::visitingCamera = nullptr;
    for (CustomCommand* command : {&flat, &near, &far, &opaque, &below})
        m_renderer->addCommand(command);
    render();
    EXPECT_THAT(log, ElementsAre("below", "opaque", "far", "near", "flat"));
}

TEST_F(RendererTest, GroupsGiveTheirQueuesBack) {
    auto first = std::make_unique<GroupCommand>();
    const GroupCommand second;
    EXPECT_EQ(first->getRenderQueueID(), 1);
    EXPECT_EQ(second.getRenderQueueID(), 2);
    first = nullptr;
    EXPECT_EQ(GroupCommand().getRenderQueueID(), 1);
}

TEST_F(RendererTest, MovesMergedGeometryByItsOwnTransform) {
    const V3F_C4B_T2F_Quad red = makeQuad(0, 0, 2, 1, RED);
    const V3F_C4B_T2F_Quad green = makeQuad(0, 0, 1, 1, GREEN);
    TrianglesCommand commands[2];
    initSprite(commands[0], red, m_textures[0], translation(10, 20));
    initSprite(commands[1], green, m_textures[0], translation(11, 20));
    m_renderer->addCommand(&commands[0]);
    m_renderer->addCommand(&commands[1]);
    EXPECT_EQ(render(), std::pair(1, 12));
    EXPECT_THAT(readPixels(9, 20, 4, 1), ElementsAre(BLACK, RED, GREEN, BLACK));
    EXPECT_THAT(readPixels(10, 19, 1, 3), ElementsAre(BLACK, RED, BLACK));
}

TEST_F(RendererTest, OnlyNeighboursOfOneMaterialMerge) {
    const V3F_C4B_T2F_Quad quad = makeQuad(0, 0, 1, 1, RED);
    const std::vector<V3F_C4B_T2F_Quad> quads{quad};
    TrianglesCommand sprites[4];
    for (int i = 0; i < 4; ++i)
        initSprite(sprites[i], quad, m_textures[i % 2]);
    QuadCommand quadCommands[2];
    initQuads(quadCommands[0], quads, m_programState, m_textures[0]);
    initQuads(quadCommands[1], quads, m_programState, m_textures[0]);
    CustomCommand custom;
    QuadCommand withUniforms[2];
    for (QuadCommand& command : withUniforms)
        initQuads(command, quads, GLProgramState::getForProgramName(BuiltInProgram::CAMERA_CLEAR), m_textures[0]);

    const struct {
        std::string name;
        std::vector<RenderCommand*> commands;
        int drawCalls;
    } cases[] = {
        {"same texture", {&sprites[0], &sprites[2]}, 1},
        {"alternating textures", {&sprites[0], &sprites[1], &sprites[2], &sprites[3]}, 4},
        {"custom command between", {&sprites[0], &custom, &sprites[2]}, 2},
        {"quads", {&quadCommands[0], &quadCommands[1]}, 1},
        {"program state with uniforms of its own", {&withUniforms[0], &withUniforms[1]}, 2},
        {"quads and triangles", {&quadCommands[0], &sprites[0], &quadCommands[1]}, 3},
    };
    for (const auto& [name, commands, drawCalls] : cases) {
        for (RenderCommand* command : commands)
            m_renderer->addCommand(command);
        EXPECT_EQ(render().first, drawCalls) << name;
    }
}

// The performance promise: so many sprites in one call, one more in two.
TEST_F(RendererTest, SplitsWhatOneDrawCallCannotHold) {
    constexpr int MAX = 16384;
    std::vector<V3F_C4B_T2F_Quad> quads(MAX + 1, makeQuad(0, 0, 1, 1, RED));
    quads[MAX] = makeQuad(5, 5, 1, 1, GREEN);
    std::vector<TrianglesCommand> sprites(quads.size());
    for (std::size_t i = 0; i < quads.size(); ++i)
        initSprite(sprites[i], quads[i], m_textures[0]);
    const auto queueSprites = [&](int count) {
        for (int i = 0; i < count; ++i)
            m_renderer->addCommand(&sprites[i]);
    };
    queueSprites(MAX);
    EXPECT_EQ(render(), std::pair(1, MAX * 6));
    EXPECT_EQ(readPixel(5, 5), BLACK);
    queueSprites(MAX + 1);
    EXPECT_EQ(render(), std::pair(2, MAX * 6 + 6));
    EXPECT_EQ(readPixel(5, 5), GREEN);

    m_renderer->clear();
    QuadCommand command;
    initQuads(command, quads, m_programState, m_textures[0]);
    m_renderer->addCommand(&command);
    EXPECT_EQ(render(), std::pair(2, MAX * 6 + 6));
    EXPECT_EQ(readPixel(0, 0), RED);
    EXPECT_EQ(readPixel(5, 5), GREEN);
}

TEST_F(RendererTest, SkipsTrianglesThatNoDrawCallCanHold) {
    const std::vector<V3F_C4B_T2F> vertices(65537);
    const std::uint16_t indices[] = {0, 1, 2};
    TrianglesCommand command;
    command.init(0, m_textures[0], m_programState, BlendFunc::DISABLE, {vertices.data(), indices, 65537, 3},
                 Mat4::IDENTITY, 0);
    m_renderer->addCommand(&command);
    EXPECT_EQ(render().first, 0);
}

TEST_F(RendererTest, DropsCommandsWhileThereIsNoGLView) {
    const auto renderer = std::make_unique<Renderer>();
    int draws = 0;
    CustomCommand command;
    command.func = [&] { ++draws; };
    renderer->addCommand(&command);
    renderer->render();
    renderer->initGLView();
    renderer->render();
    EXPECT_EQ(draws, 0);
}
