#include "engine/renderer/GLProgram.h"

#include "engine/core/Director.h"
#include "engine/core/Log.h"
#include "engine/core/Mat4.h"
#include "engine/core/StringUtils.h"
#include "engine/renderer/FrameDigest.h"
#include "engine/renderer/GLStateCache.h"

#include <cmath>
#include <cstdlib>
#include <cstring>
#include <string_view>
#include <utility>

namespace engine {

namespace {

constexpr const char* ATTRIBUTE_NAMES[] = {
    "a_position", "a_color", "a_texCoord", "a_texCoord1", "a_texCoord2", "a_texCoord3", "a_normal",
};

constexpr const char* BUILT_IN_UNIFORM_NAMES[GLProgram::UNIFORM_COUNT] = {
    "ENG_AmbientColor", "ENG_PMatrix",  "ENG_MVMatrix", "ENG_MVPMatrix", "ENG_NormalMatrix",
    "ENG_Time",         "ENG_SinTime",  "ENG_CosTime",  "ENG_Random01",  "ENG_Texture0",
    "ENG_Texture1",     "ENG_Texture2", "ENG_Texture3",
};
constexpr std::string_view BUILT_IN_PREFIX = "ENG_";

constexpr const char* VERTEX_PRECISION = "precision highp float;\n precision highp int;\n";
constexpr const char* FRAGMENT_PRECISION = "precision mediump float;\n precision mediump int;\n";
constexpr const char* BUILT_IN_DECLARATIONS = R"(uniform mat4 ENG_PMatrix;
uniform mat4 ENG_MVMatrix;
uniform mat4 ENG_MVPMatrix;
uniform mat3 ENG_NormalMatrix;
uniform vec4 ENG_Time;
uniform vec4 ENG_SinTime;
uniform vec4 ENG_CosTime;
uniform vec4 ENG_Random01;
uniform sampler2D ENG_Texture0;
uniform sampler2D ENG_Texture1;
uniform sampler2D ENG_Texture2;
uniform sampler2D ENG_Texture3;
//ENGINE INCLUDES END

)";

/// "A 1;B" becomes the lines "#define A 1" and "#define B".
std::string defineLines(const std::string& defines) {
    if (defines.empty())
        return {};
    std::string lines = "#define ";
    for (char c : defines)
        if (c == ';')
            lines += "\n#define ";
        else
            lines += c;
    return lines + '\n';
}

/// 0, with a log line, when the source doesn't compile.
GLuint compileShader(GLenum kind, const GLchar* source, const std::string& defineLines) {
    const bool isVertexShader = kind == GL_VERTEX_SHADER;
    const GLchar* sources[] = {isVertexShader ? VERTEX_PRECISION : FRAGMENT_PRECISION, BUILT_IN_DECLARATIONS,
                               defineLines.c_str(), source};
    const GLuint shader = glCreateShader(kind);
    glShaderSource(shader, std::size(sources), sources, nullptr);
    glCompileShader(shader);

    GLint compiled = GL_FALSE;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (compiled)
        return shader;
    GLchar message[1024] = "";
    glGetShaderInfoLog(shader, sizeof message, nullptr, message);
    log("A %s shader doesn't compile: %s", isVertexShader ? "vertex" : "fragment", message);
    glDeleteShader(shader);
    return 0;
}

} // namespace

GLProgram::~GLProgram() {
    deleteShaders();
    if (m_program)
        GLStateCache::deleteProgram(m_program);
}

bool GLProgram::initWithByteArrays(const GLchar* vertexSource, const GLchar* fragmentSource,
                                   const std::string& defines) {
    reset();
    m_program = glCreateProgram();
    const std::string lines = defineLines(defines);
    if (vertexSource) {
        m_vertexShader = compileShader(GL_VERTEX_SHADER, vertexSource, lines);
        if (!m_vertexShader)
            return false;
        glAttachShader(m_program, m_vertexShader);
    }
    if (fragmentSource) {
        m_fragmentShader = compileShader(GL_FRAGMENT_SHADER, fragmentSource, lines);
        if (!m_fragmentShader)
            return false;
        glAttachShader(m_program, m_fragmentShader);
    }
    return true;
}

void GLProgram::bindAttribLocation(const std::string& name, GLuint index) const {
    glBindAttribLocation(m_program, index, name.c_str());
}

bool GLProgram::link() {
    for (GLuint index = 0; index < std::size(ATTRIBUTE_NAMES); ++index)
        glBindAttribLocation(m_program, index, ATTRIBUTE_NAMES[index]);
    glLinkProgram(m_program);
    deleteShaders();

    GLint linked = GL_FALSE;
    glGetProgramiv(m_program, GL_LINK_STATUS, &linked);
    if (!linked) {
        GLchar message[1024] = "";
        glGetProgramInfoLog(m_program, sizeof message, nullptr, message);
        log("A program doesn't link: %s", message);
        return false;
    }
    findVertexAttribs();
    findUserUniforms();
    FrameDigest::noteChange();
    return true;
}

void GLProgram::findVertexAttribs() {
    GLint count = 0;
    GLint longestName = 0;
    glGetProgramiv(m_program, GL_ACTIVE_ATTRIBUTES, &count);
    glGetProgramiv(m_program, GL_ACTIVE_ATTRIBUTE_MAX_LENGTH, &longestName);
    std::vector<GLchar> name(longestName + 1);
    for (GLint i = 0; i < count; ++i) {
        VertexAttrib attribute;
        glGetActiveAttrib(m_program, i, static_cast<GLsizei>(name.size()), nullptr, &attribute.size, &attribute.type,
                          name.data());
        attribute.name = name.data();
        attribute.index = glGetAttribLocation(m_program, name.data());
        m_vertexAttribs[attribute.name] = attribute;
    }
}

void GLProgram::findUserUniforms() {
    GLint count = 0;
    GLint longestName = 0;
    glGetProgramiv(m_program, GL_ACTIVE_UNIFORMS, &count);
    glGetProgramiv(m_program, GL_ACTIVE_UNIFORM_MAX_LENGTH, &longestName);
    std::vector<GLchar> name(longestName + 1);
    for (GLint i = 0; i < count; ++i) {
        Uniform uniform;
        glGetActiveUniform(m_program, i, static_cast<GLsizei>(name.size()), nullptr, &uniform.size, &uniform.type,
                           name.data());
        uniform.name = name.data();
        if (uniform.name.starts_with(BUILT_IN_PREFIX))
            continue;
        uniform.name.resize(std::min(uniform.name.rfind('['), uniform.name.size())); // arrays come as "name[0]"
        uniform.location = getUniformLocation(uniform.name);
        m_userUniforms[uniform.name] = uniform;
    }
}

void GLProgram::updateUniforms() {
    for (int index = 0; index < UNIFORM_COUNT; ++index)
        m_builtInUniforms[index] = getUniformLocation(BUILT_IN_UNIFORM_NAMES[index]);
    use();
    for (int unit = 0; unit < 4; ++unit)
        setUniform1i(m_builtInUniforms[UNIFORM_TEXTURE0 + unit], unit);
}

void GLProgram::reset() {
    deleteShaders();
    if (m_program)
        GLStateCache::deleteProgram(std::exchange(m_program, 0));
    m_builtInUniforms.fill(-1);
    m_sentValues.clear();
    // The records stay, for program states point at them; a uniform that doesn't come back is never sent again.
    for (auto& [name, uniform] : m_userUniforms)
        uniform.location = -1;
}

void GLProgram::deleteShaders() {
    for (GLuint* shader : {&m_vertexShader, &m_fragmentShader})
        if (*shader)
            glDeleteShader(std::exchange(*shader, 0));
}

void GLProgram::use() const {
    GLStateCache::useProgram(m_program);
}

GLint GLProgram::getUniformLocation(const std::string& name) const {
    return glGetUniformLocation(m_program, name.c_str());
}

const GLProgram::Uniform* GLProgram::getUniform(const std::string& name) const {
    const auto found = m_userUniforms.find(name);
    return found == m_userUniforms.end() ? nullptr : &found->second;
}

const GLProgram::VertexAttrib* GLProgram::getVertexAttrib(const std::string& name) const {
    const auto found = m_vertexAttribs.find(name);
    return found == m_vertexAttribs.end() ? nullptr : &found->second;
}

bool GLProgram::updateUniformLocation(GLint location, const void* value, std::size_t bytes) {
    if (location < 0)
        return false;
    std::vector<std::byte>& sent = m_sentValues[location];
    if (sent.size() >= bytes && std::memcmp(sent.data(), value, bytes) == 0)
        return false;
    // A shorter value replaces the head of an array; the rest stays as the GL has it.
    sent.resize(std::max(sent.size(), bytes));
    std::memcpy(sent.data(), value, bytes);
    return true;
}

void GLProgram::setUniform1i(GLint location, GLint value) {
    if (updateUniformLocation(location, &value, sizeof value))
        glUniform1i(location, value);
}

void GLProgram::setUniform1f(GLint location, GLfloat value) {
    if (updateUniformLocation(location, &value, sizeof value))
        glUniform1f(location, value);
}

void GLProgram::setUniform2f(GLint location, GLfloat x, GLfloat y) {
    const GLfloat value[] = {x, y};
    setUniform2fv(location, value, 1);
}

void GLProgram::setUniform3f(GLint location, GLfloat x, GLfloat y, GLfloat z) {
    const GLfloat value[] = {x, y, z};
    setUniform3fv(location, value, 1);
}

void GLProgram::setUniform4f(GLint location, GLfloat x, GLfloat y, GLfloat z, GLfloat w) {
    const GLfloat value[] = {x, y, z, w};
    setUniform4fv(location, value, 1);
}

void GLProgram::setUniform1fv(GLint location, const GLfloat* values, unsigned count) {
    if (updateUniformLocation(location, values, sizeof(GLfloat) * count))
        glUniform1fv(location, static_cast<GLsizei>(count), values);
}

void GLProgram::setUniform2fv(GLint location, const GLfloat* values, unsigned count) {
    if (updateUniformLocation(location, values, sizeof(GLfloat) * 2 * count))
        glUniform2fv(location, static_cast<GLsizei>(count), values);
}

void GLProgram::setUniform3fv(GLint location, const GLfloat* values, unsigned count) {
    if (updateUniformLocation(location, values, sizeof(GLfloat) * 3 * count))
        glUniform3fv(location, static_cast<GLsizei>(count), values);
}

void GLProgram::setUniform4fv(GLint location, const GLfloat* values, unsigned count) {
    if (updateUniformLocation(location, values, sizeof(GLfloat) * 4 * count))
        glUniform4fv(location, static_cast<GLsizei>(count), values);
}

void GLProgram::setUniformMatrix3fv(GLint location, const GLfloat* values, unsigned count) {
    if (updateUniformLocation(location, values, sizeof(GLfloat) * 9 * count))
        glUniformMatrix3fv(location, static_cast<GLsizei>(count), GL_FALSE, values);
}

void GLProgram::setUniformMatrix4fv(GLint location, const GLfloat* values, unsigned count) {
    if (updateUniformLocation(location, values, sizeof(GLfloat) * 16 * count))
        glUniformMatrix4fv(location, static_cast<GLsizei>(count), GL_FALSE, values);
}

void GLProgram::setUniformsForBuiltins() {
    setUniformsForBuiltins(Director::getInstance()->getMatrix(MatrixStackType::MODEL_VIEW));
}

void GLProgram::setUniformsForBuiltins(const Mat4& modelView) {
    const Mat4& projection = Director::getInstance()->getMatrix(MatrixStackType::PROJECTION);
    if (usesUniform(UNIFORM_P_MATRIX))
        setUniformMatrix4fv(m_builtInUniforms[UNIFORM_P_MATRIX], projection.m, 1);
    if (usesUniform(UNIFORM_MV_MATRIX))
        setUniformMatrix4fv(m_builtInUniforms[UNIFORM_MV_MATRIX], modelView.m, 1);
    if (usesUniform(UNIFORM_MVP_MATRIX))
        setUniformMatrix4fv(m_builtInUniforms[UNIFORM_MVP_MATRIX], (projection * modelView).m, 1);
    if (usesUniform(UNIFORM_NORMAL_MATRIX)) {
        Mat4 normal = modelView;
        normal.m[12] = normal.m[13] = normal.m[14] = 0;
        normal.inverse();
        normal.transpose();
        const GLfloat* m = normal.m;
        const GLfloat upperLeft[9] = {m[0], m[1], m[2], m[4], m[5], m[6], m[8], m[9], m[10]};
        setUniformMatrix3fv(m_builtInUniforms[UNIFORM_NORMAL_MATRIX], upperLeft, 1);
    }
    if (usesUniform(UNIFORM_TIME) || usesUniform(UNIFORM_SIN_TIME) || usesUniform(UNIFORM_COS_TIME))
        setTimeUniforms();
    if (usesUniform(UNIFORM_RANDOM01)) {
        GLfloat random[4];
        for (GLfloat& value : random)
            value = static_cast<GLfloat>(std::rand()) / static_cast<GLfloat>(RAND_MAX);
        setUniform4fv(m_builtInUniforms[UNIFORM_RANDOM01], random, 1);
    }
}

void GLProgram::setTimeUniforms() {
    const Director* director = Director::getInstance();
    const float t = director->getAnimationInterval() * static_cast<float>(director->getTotalFrames());
    setUniform4f(m_builtInUniforms[UNIFORM_TIME], t / 10, t, t * 2, t * 4);
    // Only the last components are what the names say; shaders are written for these values.
    setUniform4f(m_builtInUniforms[UNIFORM_SIN_TIME], t / 8, t / 4, t / 2, std::sin(t));
    setUniform4f(m_builtInUniforms[UNIFORM_COS_TIME], t / 8, t / 4, t / 2, std::cos(t));
}

void GLProgram::describe() const {
    describeBuiltIns();
    for (const auto& [name, uniform] : m_userUniforms)
        if (const auto sent = m_sentValues.find(uniform.location); sent != m_sentValues.end())
            FrameDigest::note(sent->second.data(), sent->second.size());
}

void GLProgram::describeBuiltIns() const {
    FrameDigest::note(m_program);
    const auto ambientColor = m_sentValues.find(m_builtInUniforms[UNIFORM_AMBIENT_COLOR]);
    if (ambientColor != m_sentValues.end())
        FrameDigest::note(ambientColor->second.data(), ambientColor->second.size());
    // They are others in each frame. The matrices are noted with what is drawn.
    for (const UniformIndex index : {UNIFORM_TIME, UNIFORM_SIN_TIME, UNIFORM_COS_TIME, UNIFORM_RANDOM01})
        if (usesUniform(index))
            FrameDigest::noteChange();
}

std::string GLProgram::getDescription() const {
    return StringUtils::format("<GLProgram = %08zX | Program = %i, VertexShader = %i, FragmentShader = %i>",
                               reinterpret_cast<std::size_t>(this), static_cast<int>(m_program),
                               static_cast<int>(m_vertexShader), static_cast<int>(m_fragmentShader));
}

} // namespace engine
