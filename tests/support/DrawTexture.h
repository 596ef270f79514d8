#pragma once

#include "engine/core/Mat4.h"
#include "engine/renderer/GLProgram.h"
#include "engine/renderer/GLStateCache.h"
#include "engine/renderer/Texture2D.h"

/// Draws a texture with its own program over the whole viewport, its first row at the bottom.
inline void drawTexture(const engine::Texture2D& texture) {
    static constexpr GLfloat POSITIONS[] = {-1, -1, 1, -1, -1, 1, 1, 1};
    static constexpr GLfloat COORDINATES[] = {0, 0, 1, 0, 0, 1, 1, 1};
    engine::GLProgram* program = texture.getGLProgram();
    program->use();
    program->setUniformsForBuiltins(engine::Mat4());
    engine::GLStateCache::bindTexture2D(texture.getName());
    engine::GLStateCache::blendFunc(GL_ONE, GL_ZERO);
    engine::GLStateCache::enableVertexAttribs(1 << engine::GLProgram::ATTRIBUTE_POSITION |
                                              1 << engine::GLProgram::ATTRIBUTE_TEX_COORD);
    glBindBuffer(GL_ARRAY_BUFFER, 0);
    glVertexAttribPointer(engine::GLProgram::ATTRIBUTE_POSITION, 2, GL_FLOAT, GL_FALSE, 0, POSITIONS);
    glVertexAttribPointer(engine::GLProgram::ATTRIBUTE_TEX_COORD, 2, GL_FLOAT, GL_FALSE, 0, COORDINATES);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
}
