#include "engine/renderer/GLProgram.h"
#include "engine/core/Director.h"
#include "engine/core/EventCustom.h"
#include "engine/core/EventDispatcher.h"
#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/GLProgramCache.h"
#include "engine/renderer/GLProgramState.h"
#include "tests/support/GLCallCounter.h"
#include "tests/support/GLTest.h"

#include <set>

using namespace engine;

namespace {

class GLProgramTest : public GLTest {
protected:
    GLProgramTest() : GLTest(8, 8) {}

    /// Covers the frame buffer with the current program; every corner has texture coordinate (0, 0).
    static void drawEverywhere() {
        const GLfloat corners[] = {-1, -1, 1, -1, -1, 1, 1, 1};
        glEnableVertexAttribArray(GLProgram::ATTRIBUTE_POSITION);
        glVertexAttribPointer(GLProgram::ATTRIBUTE_POSITION, 2, GL_FLOAT, GL_FALSE, 0, corners);
        glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
    }
};

constexpr const char* PLAIN_VERTEX = "attribute vec4 a_position; void main() { gl_Position = a_position; }";

} // namespace

TEST_F(GLProgramTest, EveryBuiltInProgramLinks) {
    std::set<GLuint> programs;
    for (const BuiltInProgram& builtIn : BuiltInProgram::all()) {
        SCOPED_TRACE(builtIn.key);
        const GLProgram* program = GLProgramCache::getInstance()->getGLProgram(builtIn.key);
        ASSERT_NE(program, nullptr);
        GLint linked = GL_FALSE;
        glGetProgramiv(program->getProgram(), GL_LINK_STATUS, &linked);
        EXPECT_TRUE(linked);
        EXPECT_EQ(program->getVertexAttrib("a_position")->index, 0U);
        programs.insert(program->getProgram());
    }
    EXPECT_EQ(programs.size(), 28U);
    EXPECT_EQ(GLProgramCache::getInstance()->getGLProgram("ShaderOfNobody"), nullptr);

    // Drawn with the usual attributes, though its coordinates have another name.
    const GLProgram* disc = GLProgramCache::getInstance()->getGLProgram(BuiltInProgram::POSITION_LENGTH_TEXTURE_COLOR);
    EXPECT_EQ(disc->getVertexAttrib("a_texcoord")->index, GLProgram::ATTRIBUTE_TEX_COORD);
}

TEST_F(GLProgramTest, ReportsWhatDoesNotCompileOrLink) {
    GLProgram program;
    EXPECT_FALSE(program.initWithByteArrays(PLAIN_VERTEX, "void main() { nonsense }"));
    EXPECT_FALSE(program.initWithByteArrays("nonsense", "void main() {}"));

    // Each compiles, but nothing writes what the second reads.
    ASSERT_TRUE(program.initWithByteArrays(PLAIN_VERTEX, "varying vec4 v; void main() { gl_FragColor = v; }"));
    EXPECT_FALSE(program.link());

    ASSERT_TRUE(program.initWithByteArrays(PLAIN_VERTEX, "void main() { gl_FragColor = vec4(1.0); }"));
    EXPECT_TRUE(program.link()) << "a program can be initialised again after a failure";
}

TEST_F(GLProgramTest, PutsDefinesBeforeTheSource) {
    GLProgram program;
    ASSERT_TRUE(program.initWithByteArrays(PLAIN_VERTEX, R"(
        #ifdef SWITCH
        void main() { gl_FragColor = vec4(0.0, GREEN, 0.0, 1.0); }
        #endif
    )",
                                           "GREEN 1.0;SWITCH"));
    ASSERT_TRUE(program.link());
    program.use();
    drawEverywhere();
    EXPECT_EQ(readPixel(4, 4), Color4B(0, 255, 0, 255));
}

TEST_F(GLProgramTest, ListsUserUniformsWithoutTheBuiltInOnes) {
    GLProgram program;
    ASSERT_TRUE(program.initWithByteArrays(PLAIN_VERTEX, R"(
        uniform float u_x[4];
        uniform float ENG_mine;
        void main() { gl_FragColor = ENG_Time * (u_x[0] + u_x[3] + ENG_mine); }
    )"));
    ASSERT_TRUE(program.link());
    ASSERT_EQ(program.getUserUniforms().size(), 1U);
    ASSERT_NE(program.getUniform("u_x"), nullptr);
    EXPECT_EQ(program.getUniform("u_x")->size, 4);
}

TEST_F(GLProgramTest, SendsAValueOnlyWhenItChanged) {
    GLProgram program;
    ASSERT_TRUE(program.initWithByteArrays(PLAIN_VERTEX, R"(
        uniform float u_x[4];
        void main() { gl_FragColor = vec4(u_x[0], u_x[1], u_x[2], u_x[3]); }
    )"));
    ASSERT_TRUE(program.link());
    program.updateUniforms();
    const GLint location = program.getUniformLocation("u_x");
    const GLfloat red[] = {1, 0, 0, 1};

    GLCallCounter calls;
    program.setUniform1fv(location, red, 4);
    program.setUniform1fv(location, red, 4);
    program.setUniform1f(location, 1); // the array's head, as it is
    program.setUniform1f(-1, 5);
    EXPECT_EQ(calls.total(), 1);

    program.setUniform1f(location, 0);
    program.setUniform1fv(location, red, 4);
    EXPECT_EQ(calls.total(), 3) << "a changed head makes the whole array new";
    drawEverywhere();
    EXPECT_EQ(readPixel(4, 4), Color4B(255, 0, 0, 255));
}

TEST_F(GLProgramTest, AppliesMatricesAndItsOwnUniforms) {
    Director* director = Director::getInstance();
    director->loadIdentityMatrix(MatrixStackType::PROJECTION);
    GLProgramState* state = GLProgramState::getForProgramName(BuiltInProgram::POSITION_UNIFORM_COLOR);
    EXPECT_EQ(state, GLProgramState::getForProgramName(BuiltInProgram::POSITION_UNIFORM_COLOR));
    EXPECT_EQ(GLProgramState::getForProgramName("ShaderOfNobody"), nullptr);
    EXPECT_TRUE(state->hasUniforms());
    EXPECT_FALSE(GLProgramState::getForProgramName(BuiltInProgram::POSITION_TEXTURE_COLOR_NO_MVP)->hasUniforms());

    Mat4 rightHalf;
    Mat4::createTranslation(1, 0, 0, &rightHalf);
    GLProgram* program = state->getGLProgram();
    state->applyGLProgram(rightHalf);
    program->setUniform4f(program->getUniformLocation("u_color"), 0, 0, 1, 1);
    drawEverywhere();
    EXPECT_EQ(readPixel(1, 4), Color4B(0, 0, 0, 0));
    EXPECT_EQ(readPixel(6, 4), Color4B(0, 0, 255, 255));

    // The state knows nothing of that colour.
    state->apply(rightHalf);
    drawEverywhere();
    EXPECT_EQ(readPixel(6, 4), Color4B(0, 0, 0, 0));

    GLCallCounter calls;
    state->apply(rightHalf);
    EXPECT_EQ(calls.total(), 0);
}

TEST_F(GLProgramTest, ReloadsOnlyLitProgramsWhenTheConfigurationChanges) {
    GLProgramCache* cache = GLProgramCache::getInstance();
    GLProgram* lit = cache->getGLProgram("Shader3DPositionNormal");
    const GLProgram* plain = cache->getGLProgram(BuiltInProgram::POSITION_COLOR);
    GLProgramState* litState = GLProgramState::getForProgram(lit);
    const GLuint plainName = plain->getProgram();
    lit->use();

    const auto loaded = makeRef<EventCustom>("config_file_loaded");
    Director::getInstance()->getEventDispatcher()->dispatchEvent(loaded);

    EXPECT_EQ(cache->getGLProgram("Shader3DPositionNormal"), lit);
    EXPECT_EQ(plain->getProgram(), plainName);
    GLCallCounter calls;
    litState->apply(Mat4::IDENTITY);
    EXPECT_GT(calls.count("glUniform4fv"), 0) << "the new program has none of the old one's values";
}
