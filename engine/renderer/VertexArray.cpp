#include "engine/renderer/VertexArray.h"

#include "engine/renderer/GLProgram.h"
#include "engine/renderer/GLStateCache.h"

#include <GLES3/gl3.h>

#include <vector>

namespace engine {

namespace {

const void* bufferOffset(std::size_t bytes) {
    return reinterpret_cast<const void*>(bytes);
}

} // namespace

VertexArray::~VertexArray() {
    if (isCreated()) {
        GLStateCache::bindVAO(0);
        glDeleteVertexArrays(1, &m_vertexArray);
    }
}

void VertexArray::create(std::size_t vertexCapacity, std::size_t indexCapacity) {
    glGenVertexArrays(1, &m_vertexArray);
    m_vertices.create(vertexCapacity * sizeof(V3F_C4B_T2F));
    m_indices.create(indexCapacity * sizeof(std::uint16_t));
    m_layoutBuffer = 0;
    m_elementBuffer = 0;

    GLStateCache::bindVAO(m_vertexArray);
    for (GLuint index : {GLProgram::ATTRIBUTE_POSITION, GLProgram::ATTRIBUTE_COLOR, GLProgram::ATTRIBUTE_TEX_COORD})
        glEnableVertexAttribArray(index);
    unbind();
}

void VertexArray::setVertices(const V3F_C4B_T2F* vertices, std::size_t count) {
    m_vertexOffset = m_vertices.write(vertices, count * sizeof *vertices);
}

void VertexArray::setIndices(const std::uint16_t* indices, std::size_t count) {
    m_indexOffset = m_indices.write(indices, count * sizeof *indices);
}

void VertexArray::setQuadIndices(std::size_t quadCount) {
    std::vector<std::uint16_t> indices;
    indices.reserve(quadCount * INDICES_PER_QUAD);
    for (std::size_t quad = 0; quad < quadCount; ++quad)
        for (const std::uint16_t corner : QUAD_CORNERS)
            indices.push_back(static_cast<std::uint16_t>(quad * 4 + corner));
    setIndices(indices.data(), indices.size());
}

void VertexArray::bind(std::size_t firstVertex) {
    GLStateCache::bindVAO(m_vertexArray);
    const std::size_t offset = m_vertexOffset + firstVertex * sizeof(V3F_C4B_T2F);
    if (m_layoutBuffer != m_vertices.getName() || m_layoutOffset != offset)
        setLayout(m_vertices.getName(), offset);
    if (m_elementBuffer != m_indices.getName()) {
        m_elementBuffer = m_indices.getName();
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_elementBuffer);
    }
}

void VertexArray::unbind() {
    GLStateCache::bindVAO(0);
}

void VertexArray::draw(std::size_t firstIndex, std::size_t indexCount) const {
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(indexCount), GL_UNSIGNED_SHORT,
                   bufferOffset(m_indexOffset + firstIndex * sizeof(std::uint16_t)));
}

void VertexArray::setLayout(GLuint buffer, std::size_t offset) {
    m_layoutBuffer = buffer;
    m_layoutOffset = offset;
    constexpr GLsizei STRIDE = sizeof(V3F_C4B_T2F);
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    glVertexAttribPointer(GLProgram::ATTRIBUTE_POSITION, 3, GL_FLOAT, GL_FALSE, STRIDE,
                          bufferOffset(offset + offsetof(V3F_C4B_T2F, vertices)));
    glVertexAttribPointer(GLProgram::ATTRIBUTE_COLOR, 4, GL_UNSIGNED_BYTE, GL_TRUE, STRIDE,
                          bufferOffset(offset + offsetof(V3F_C4B_T2F, colors)));
    glVertexAttribPointer(GLProgram::ATTRIBUTE_TEX_COORD, 2, GL_FLOAT, GL_FALSE, STRIDE,
                          bufferOffset(offset + offsetof(V3F_C4B_T2F, texCoords)));
    glBindBuffer(GL_ARRAY_BUFFER, 0);
}

} // namespace engine
