#include "engine/renderer/VertexBuffer.h"

namespace engine {

VertexBuffer::~VertexBuffer() {
    if (m_buffer)
        glDeleteBuffers(1, &m_buffer);
}

void VertexBuffer::bind() const {
    glBindBuffer(GL_ARRAY_BUFFER, m_buffer);
}

void VertexBuffer::setData(const void* data, std::size_t bytes) {
    if (!m_buffer)
        glGenBuffers(1, &m_buffer);
    bind();
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(bytes), data, GL_STREAM_DRAW);
}

} // namespace engine
