#include "engine/renderer/StreamBuffer.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cstring>

namespace engine {

namespace {

constexpr GLenum TARGET = GL_COPY_WRITE_BUFFER; // no drawing looks at this binding

} // namespace

StreamBuffer::~StreamBuffer() {
    if (m_names[0])
        glDeleteBuffers(BUFFER_COUNT, m_names.data());
}

void StreamBuffer::create(std::size_t capacity) {
    glGenBuffers(BUFFER_COUNT, m_names.data());
    m_sizes.fill(0);
    m_capacity = capacity;
    m_end = 0;
}

std::size_t StreamBuffer::write(const void* data, std::size_t size) {
    GLbitfield access = GL_MAP_WRITE_BIT;
    if (m_end + size <= m_sizes[m_current]) {
        access |= GL_MAP_UNSYNCHRONIZED_BIT; // nothing that is still to be drawn lies there
        glBindBuffer(TARGET, getName());
    } else {
        m_current = (m_current + 1) % BUFFER_COUNT;
        m_end = 0;
        access |= GL_MAP_INVALIDATE_BUFFER_BIT; // new storage, should the GL still be reading the old
        glBindBuffer(TARGET, getName());
        if (m_sizes[m_current] < size) {
            m_sizes[m_current] = std::max(size, m_capacity);
            glBufferData(TARGET, static_cast<GLsizeiptr>(m_sizes[m_current]), nullptr, GL_DYNAMIC_DRAW);
        }
    }

    const std::size_t start = m_end;
    m_end += size;
    const auto offset = static_cast<GLintptr>(start);
    const auto length = static_cast<GLsizeiptr>(size);
    if (void* mapped = glMapBufferRange(TARGET, offset, length, access)) {
        std::memcpy(mapped, data, size);
        if (glUnmapBuffer(TARGET))
            return start;
    }
    glBufferSubData(TARGET, offset, length, data);
    return start;
}

} // namespace engine
