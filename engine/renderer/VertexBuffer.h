#pragma once

#include <GLES2/gl2.h>

#include <cstddef>

namespace engine {

/// A GL buffer for the vertices of nodes that draw without the renderer's batches.
///
/// Needs the current context from its first `setData` on; main thread only.
class VertexBuffer {
public:
    VertexBuffer() = default;
    ~VertexBuffer();
    VertexBuffer(const VertexBuffer&) = delete;
    VertexBuffer& operator=(const VertexBuffer&) = delete;

    /// Replaces the contents without waiting for the GL to draw the old ones, and leaves the buffer bound.
    void setData(const void* data, std::size_t bytes);
    void bind() const;
    static void unbind() { glBindBuffer(GL_ARRAY_BUFFER, 0); }

private:
    GLuint m_buffer = 0;
};

} // namespace engine
