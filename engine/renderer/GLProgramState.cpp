#include "engine/renderer/GLProgramState.h"

#include "engine/core/Mat4.h"
#include "engine/renderer/FrameDigest.h"
#include "engine/renderer/GLProgramCache.h"
#include "engine/renderer/GLProgramStateCache.h"

namespace engine {

GLProgramState* GLProgramState::getForProgram(GLProgram* program) {
    return GLProgramStateCache::getInstance()->getGLProgramState(program);
}

GLProgramState* GLProgramState::getForProgramName(const std::string& key) {
    GLProgram* program = GLProgramCache::getInstance()->getGLProgram(key);
    return program ? getForProgram(program) : nullptr;
}

GLProgramState::GLProgramState(GLProgram* program) : m_program(program) {
    for (const auto& [name, uniform] : program->getUserUniforms())
        m_uniforms.push_back({&uniform, {}});
}

GLProgramState::~GLProgramState() = default;

void GLProgramState::setUniformFloat(const std::string& name, float value) {
    for (UniformValue& entry : m_uniforms)
        if (entry.uniform->name == name)
            entry.floats[0] = value;
}

void GLProgramState::describe() const {
    m_program->describeBuiltIns();
    for (const UniformValue& value : m_uniforms)
        FrameDigest::note(value.floats.data(), sizeof value.floats);
}

void GLProgramState::apply(const Mat4& modelView) {
    applyGLProgram(modelView);
    applyUniforms();
}

void GLProgramState::applyGLProgram(const Mat4& modelView) {
    m_program->use();
    m_program->setUniformsForBuiltins(modelView);
}

void GLProgramState::applyUniforms() {
    for (const UniformValue& value : m_uniforms) {
        const GLint location = value.uniform->location;
        const GLfloat* floats = value.floats.data();
        switch (value.uniform->type) {
        case GL_INT:
            m_program->setUniform1i(location, static_cast<GLint>(floats[0]));
            break;
        case GL_FLOAT:
            m_program->setUniform1fv(location, floats, 1);
            break;
        case GL_FLOAT_VEC2:
            m_program->setUniform2fv(location, floats, 1);
            break;
        case GL_FLOAT_VEC3:
            m_program->setUniform3fv(location, floats, 1);
            break;
        case GL_FLOAT_VEC4:
            m_program->setUniform4fv(location, floats, 1);
            break;
        case GL_FLOAT_MAT4:
            m_program->setUniformMatrix4fv(location, floats, 1);
            break;
        default:
            break; // samplers keep the units that the program gave them
        }
    }
}

} // namespace engine
