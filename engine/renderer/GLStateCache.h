#pragma once

#include <GLES2/gl2.h>

#include <cstdint>

/// Remembers what the GL is set to, and leaves out calls that would change nothing.
///
/// The program, textures, blend function, vertex arrays and vertex array object change only through here.
/// Needs the current context; main thread only.
namespace engine::GLStateCache {

void useProgram(GLuint program);
void deleteProgram(GLuint program);

/// Binds to texture unit 0.
void bindTexture2D(GLuint texture);
void bindTexture2DN(GLuint unit, GLuint texture);
void bindTextureN(GLuint unit, GLuint texture, GLenum target);
void deleteTexture(GLuint texture);

/// (GL_ONE, GL_ZERO) switches blending off, every other pair switches it on.
void blendFunc(GLenum source, GLenum destination);

/// Does nothing where vertex array objects are missing.
void bindVAO(GLuint vertexArray);
/// Enables exactly the attributes whose bits are set (bit = attribute index, see `GLProgram`), in vertex array 0.
void enableVertexAttribs(std::uint32_t flags);

/// For the start of a frame: the host may have bound textures of its own since the last one.
void forgetTextures();
/// Forgets everything and empties the director's matrix stacks. For the end of a context.
void invalidateStateCache();

} // namespace engine::GLStateCache
