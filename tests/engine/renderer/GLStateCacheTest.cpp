#include "engine/renderer/GLStateCache.h"
#include "tests/support/GLCallCounter.h"
#include "tests/support/GLTest.h"

using namespace engine;

namespace {

class GLStateCacheTest : public GLTest {
protected:
    GLStateCacheTest() : GLTest(4, 4) {}

    void SetUp() override {
        GLTest::SetUp();
        glGenTextures(2, m_textures);
        GLStateCache::invalidateStateCache();
    }

    GLuint m_textures[2] = {};
};

} // namespace

TEST_F(GLStateCacheTest, BindsATextureOnlyWhereItIsNotBound) {
    GLStateCache::bindTexture2D(m_textures[0]);
    GLCallCounter calls;
    GLStateCache::bindTexture2DN(1, m_textures[0]);
    EXPECT_EQ(calls.count("glActiveTexture"), 1);
    EXPECT_EQ(calls.count("glBindTexture"), 1);

    calls.reset();
    GLStateCache::bindTexture2DN(1, m_textures[0]);
    GLStateCache::bindTexture2DN(0, m_textures[0]);
    EXPECT_EQ(calls.total(), 0);

    GLStateCache::deleteTexture(m_textures[0]);
    GLStateCache::bindTexture2DN(0, m_textures[1]);
    GLStateCache::bindTexture2DN(1, m_textures[1]);
    EXPECT_EQ(calls.count("glBindTexture"), 2);

    // A host that binds a texture behind the cache's back
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, 0);
    GLStateCache::forgetTextures();
    GLStateCache::bindTexture2D(m_textures[1]);
    GLint unit = 0;
    glGetIntegerv(GL_ACTIVE_TEXTURE, &unit);
    EXPECT_EQ(unit, GL_TEXTURE0);
}

TEST_F(GLStateCacheTest, ChangesBlendingOnlyWithThePair) {
    GLStateCache::blendFunc(GL_ONE, GL_ZERO);
    EXPECT_FALSE(glIsEnabled(GL_BLEND));
    GLCallCounter calls;
    GLStateCache::blendFunc(GL_ONE, GL_ZERO);
    EXPECT_EQ(calls.total(), 0);
    GLStateCache::blendFunc(GL_ONE, GL_ONE);
    EXPECT_TRUE(glIsEnabled(GL_BLEND));

    // The renderer switches blending on for its lists, without a word to the cache.
    GLStateCache::blendFunc(GL_ONE, GL_ZERO);
    glEnable(GL_BLEND);
    GLStateCache::blendFunc(GL_ONE, GL_ZERO);
    GLint destination = -1;
    glGetIntegerv(GL_BLEND_DST_RGB, &destination);
    EXPECT_EQ(destination, GL_ZERO) << "opaque pictures would be added to what is below them";

    calls.reset();
    GLStateCache::invalidateStateCache();
    GLStateCache::blendFunc(GL_ONE, GL_ZERO);
    EXPECT_EQ(calls.count("glDisable"), 1);
}

TEST_F(GLStateCacheTest, EnablesOnlyTheAttributesThatDiffer) {
    GLStateCache::enableVertexAttribs(3);
    GLuint vertexArray = 0;
    glGenVertexArrays(1, &vertexArray);
    GLStateCache::bindVAO(vertexArray);

    GLCallCounter calls;
    GLStateCache::enableVertexAttribs(7);
    EXPECT_EQ(calls.count("glBindVertexArray"), 1) << "the flags are those of array 0";
    EXPECT_EQ(calls.count("glEnableVertexAttribArray"), 1);
    GLStateCache::enableVertexAttribs(7);
    EXPECT_EQ(calls.total(), 2);
    GLStateCache::enableVertexAttribs(0);
    EXPECT_EQ(calls.count("glDisableVertexAttribArray"), 3);
}
