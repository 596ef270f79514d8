#include "engine/renderer/GLStateCache.h"

#include "engine/core/Configuration.h"
#include "engine/core/Director.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <array>

namespace engine::GLStateCache {

namespace {

constexpr GLuint UNKNOWN = ~0U; // no GL name and no GL value: the next request always reaches the GL
constexpr std::size_t TEXTURE_UNITS = 16;
constexpr unsigned VERTEX_ATTRIBUTES = 16;

constexpr std::array<GLuint, TEXTURE_UNITS> unknownTextures() {
    std::array<GLuint, TEXTURE_UNITS> textures{};
    textures.fill(UNKNOWN);
    return textures;
}

GLuint s_program = UNKNOWN;
std::array<GLuint, TEXTURE_UNITS> s_textures = unknownTextures(); // by unit, whatever their target
GLuint s_activeUnit = UNKNOWN;
GLenum s_blendSource = UNKNOWN;
GLenum s_blendDestination = UNKNOWN;
GLuint s_vertexArray = 0;
std::uint32_t s_vertexAttribs = 0; // of vertex array 0

} // namespace

void useProgram(GLuint program) {
    if (program != s_program) {
        s_program = program;
        glUseProgram(program);
    }
}

void deleteProgram(GLuint program) {
    if (program == s_program)
        s_program = UNKNOWN;
    glDeleteProgram(program);
}

void bindTexture2D(GLuint texture) {
    bindTextureN(0, texture, GL_TEXTURE_2D);
}

void bindTexture2DN(GLuint unit, GLuint texture) {
    bindTextureN(unit, texture, GL_TEXTURE_2D);
}

void bindTextureN(GLuint unit, GLuint texture, GLenum target) {
    if (s_textures[unit] == texture)
        return;
    s_textures[unit] = texture;
    if (s_activeUnit != unit) {
        s_activeUnit = unit;
        glActiveTexture(GL_TEXTURE0 + unit);
    }
    glBindTexture(target, texture);
}

void deleteTexture(GLuint texture) {
    std::replace(s_textures.begin(), s_textures.end(), texture, UNKNOWN);
    glDeleteTextures(1, &texture);
}

void blendFunc(GLenum source, GLenum destination) {
    if (source == s_blendSource && destination == s_blendDestination)
        return;
    s_blendSource = source;
    s_blendDestination = destination;
    if (source == GL_ONE && destination == GL_ZERO)
        glDisable(GL_BLEND);
    else
        glEnable(GL_BLEND);
    // Also for the disabled pair: the renderer enables blending for each list, and this pair then changes nothing.
    glBlendFunc(source, destination);
}

void bindVAO(GLuint vertexArray) {
    if (vertexArray != s_vertexArray && Configuration::getInstance()->supportsShareableVAO()) {
        s_vertexArray = vertexArray;
        glBindVertexArray(vertexArray);
    }
}

void enableVertexAttribs(std::uint32_t flags) {
    bindVAO(0);
    const std::uint32_t changed = flags ^ s_vertexAttribs;
    s_vertexAttribs = flags;
    for (unsigned index = 0; changed >> index && index < VERTEX_ATTRIBUTES; ++index) {
        if (!(changed >> index & 1))
            continue;
        if (flags >> index & 1)
            glEnableVertexAttribArray(index);
        else
            glDisableVertexAttribArray(index);
    }
}

void forgetTextures() {
    s_textures = unknownTextures();
    s_activeUnit = UNKNOWN;
}

void invalidateStateCache() {
    if (Director* director = Director::getInstanceIfExists())
        director->resetMatrixStack();
    forgetTextures();
    s_program = UNKNOWN;
    s_blendSource = UNKNOWN;
    s_blendDestination = UNKNOWN;
    s_vertexArray = 0;
    s_vertexAttribs = 0;
}

} // namespace engine::GLStateCache
