#include "engine/renderer/VertexBuffer.h"

#include "engine/renderer/FrameDigest.h"

namespace engine {

VertexBuffer::~VertexBuffer() {
    if (m_buffer)
        glDeleteBuffers(1, &m_buffer);
}

void VertexBuffer::bind() const {
    FrameDigest::note(m_buffer);
    glBindBuffer(GL_ARRAY_BUFFER, m_buffer);
}

void VertexBuffer::setData(const void* data, std::size_t bytes) {
    if (!m_buffer)
        glGenBuffers(1, &m_buffer);
    bind();
    FrameDigest::note(data, bytes);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(bytes), data, GL_STREAM_DRAW);
}

} // namespace engine
