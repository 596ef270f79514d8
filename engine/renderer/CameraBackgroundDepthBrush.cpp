#include "engine/renderer/CameraBackgroundDepthBrush.h"

#include "engine/core/Mat4.h"
#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/GLProgramState.h"

namespace engine {

CameraBackgroundDepthBrush* CameraBackgroundDepthBrush::create(float depth) {
    return makeRef<CameraBackgroundDepthBrush>(depth).autorelease();
}

CameraBackgroundDepthBrush::CameraBackgroundDepthBrush(float depth) : m_depth(depth) {}

CameraBackgroundDepthBrush::~CameraBackgroundDepthBrush() = default;

void CameraBackgroundDepthBrush::createQuad() {
    m_programState = GLProgramState::getForProgramName(BuiltInProgram::CAMERA_CLEAR);

    const Color4B black(0, 0, 0, 255);
    const V3F_C4B_T2F corners[] = {
        {{-1, 1, 0}, black, {0, 1}},
        {{-1, -1, 0}, black, {0, 0}},
        {{1, 1, 0}, black, {1, 1}},
        {{1, -1, 0}, black, {1, 0}},
    };
    m_quad.create();
    m_quad.setVertices(corners, std::size(corners));
    m_quad.setQuadIndices(1);
}

void CameraBackgroundDepthBrush::drawBackground(Camera* camera) {
    if (!m_quad.isCreated())
        createQuad();
    const bool testedDepth = glIsEnabled(GL_DEPTH_TEST);
    GLint depthFunction = GL_LESS;
    glGetIntegerv(GL_DEPTH_FUNC, &depthFunction);
    GLboolean wroteDepth = GL_FALSE;
    glGetBooleanv(GL_DEPTH_WRITEMASK, &wroteDepth);

    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    glStencilMask(0);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_ALWAYS);
    glDepthMask(GL_TRUE);

    m_programState->setUniformFloat("depth", m_depth);
    m_programState->apply(Mat4::IDENTITY);
    m_quad.bind();
    m_quad.draw(0, VertexArray::INDICES_PER_QUAD);
    VertexArray::unbind();

    if (!testedDepth)
        glDisable(GL_DEPTH_TEST);
    glDepthFunc(depthFunction);
    glDepthMask(wroteDepth);
    glStencilMask(0xFFFFF);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
}

} // namespace engine
