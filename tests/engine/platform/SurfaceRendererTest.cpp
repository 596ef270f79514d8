#include "tests/support/GLTest.h"

#include <GLES3/gl3.h>

using engine::Color4B;
using engine::SurfaceRenderer;

namespace {

class SurfaceRendererTest : public GLTest {};

void fill(float red, float green, float blue, float alpha) {
    glClearColor(red, green, blue, alpha);
    glClear(GL_COLOR_BUFFER_BIT);
}

GLint binding(GLenum name) {
    GLint value = 0;
    glGetIntegerv(name, &value);
    return value;
}

} // namespace

TEST_F(SurfaceRendererTest, DrawsWithDepthAndStencilOfTheAskedDepth) {
    EXPECT_EQ(surface().getBackingWidth(), 750);
    EXPECT_EQ(surface().getBackingHeight(), 1334);
    EXPECT_EQ(binding(GL_DEPTH_BITS), 24);
    EXPECT_EQ(binding(GL_STENCIL_BITS), 8);
    fill(1, 0, 0, 1);
    EXPECT_EQ(readPixel(749, 1333), Color4B(255, 0, 0, 255));
}

TEST_F(SurfaceRendererTest, KeepsItsNamesWhenResized) {
    const GLuint framebuffer = surface().getDefaultFramebuffer();
    const GLuint texture = surface().getColorTexture();
    fill(1, 1, 1, 1);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);

    ASSERT_TRUE(surface().resize(1000, 20));

    EXPECT_EQ(surface().getDefaultFramebuffer(), framebuffer);
    EXPECT_EQ(surface().getColorTexture(), texture);
    EXPECT_EQ(GLuint(binding(GL_FRAMEBUFFER_BINDING)), framebuffer);
    EXPECT_EQ(readPixel(999, 19), Color4B(0, 0, 0, 0));
}

TEST_F(SurfaceRendererTest, ReportsASizeThatTheGLRefuses) {
    EXPECT_FALSE(surface().resize(1 << 20, 16));
    EXPECT_EQ(surface().getBackingWidth(), 0);
    while (glGetError() != GL_NO_ERROR) {
    }
}

TEST_F(SurfaceRendererTest, ShowsThePictureOpaqueAndLeavesTheStateAlone) {
    fill(0, 0, 1, 0.25F); // lower half
    glEnable(GL_SCISSOR_TEST);
    glScissor(0, 667, 750, 667);
    fill(0, 1, 0, 0.25F); // upper half

    auto window = SurfaceRenderer::create(); // stands for the host's own frame buffer
    ASSERT_TRUE(window && window->resize(50, 60));
    glEnable(GL_BLEND);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE);
    const GLenum bindings[] = {GL_TEXTURE_BINDING_2D, GL_ACTIVE_TEXTURE, GL_CURRENT_PROGRAM, GL_VERTEX_ARRAY_BINDING,
                               GL_ARRAY_BUFFER_BINDING};
    glActiveTexture(GL_TEXTURE3);
    std::vector<GLint> before;
    for (GLenum name : bindings)
        before.push_back(binding(name));

    surface().drawToScreen(50, 60);

    EXPECT_EQ(readPixel(0, 0), Color4B(0, 0, 255, 255));
    EXPECT_EQ(readPixel(49, 0), Color4B(0, 0, 255, 255));
    EXPECT_EQ(readPixel(0, 59), Color4B(0, 255, 0, 255));
    EXPECT_EQ(readPixel(49, 59), Color4B(0, 255, 0, 255));
    for (std::size_t i = 0; i < before.size(); ++i)
        EXPECT_EQ(binding(bindings[i]), before[i]) << std::hex << bindings[i];
    EXPECT_TRUE(glIsEnabled(GL_BLEND));
    EXPECT_TRUE(glIsEnabled(GL_SCISSOR_TEST));
    GLint viewport[4];
    glGetIntegerv(GL_VIEWPORT, viewport);
    EXPECT_EQ(viewport[2], 750);
}
