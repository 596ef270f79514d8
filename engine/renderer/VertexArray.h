#pragma once

#include "engine/core/Types.h"
#include "engine/renderer/StreamBuffer.h"

#include <GLES2/gl2.h>

#include <cstddef>
#include <cstdint>

namespace engine {

/// Vertices and 16-bit indices in GL buffers, with the layout that all textured programs share.
///
/// Needs the current context; main thread only.
class VertexArray {
public:
    static constexpr std::size_t MAX_VERTICES = 65536; // as many as 16 bits can count
    static constexpr std::size_t MAX_QUADS = MAX_VERTICES / 4;
    static constexpr std::size_t INDICES_PER_QUAD = 6;
    static constexpr std::uint16_t QUAD_CORNERS[INDICES_PER_QUAD] = {0, 1, 2, 3, 2, 1};

    VertexArray() = default;
    ~VertexArray();
    VertexArray(const VertexArray&) = delete;
    VertexArray& operator=(const VertexArray&) = delete;

    /// Makes the GL's objects; until then there are none. Those of an earlier context are forgotten. Arrays that change
    /// many times in a frame say how much room to prepare.
    void create(std::size_t vertexCapacity = 0, std::size_t indexCapacity = 0);
    bool isCreated() const { return m_vertexArray != 0; }

    /// Replaces all vertices without waiting for the GL to draw the old ones.
    void setVertices(const V3F_C4B_T2F* vertices, std::size_t count);
    /// Replaces all indices likewise.
    void setIndices(const std::uint16_t* indices, std::size_t count);
    /// Indices for the quads in the buffer, at most `MAX_QUADS`.
    void setQuadIndices(std::size_t quadCount);

    /// Binds the array for drawing; index 0 then means vertex `firstVertex`.
    void bind(std::size_t firstVertex = 0);
    static void unbind();
    /// Draws triangles. The array must be bound.
    void draw(std::size_t firstIndex, std::size_t indexCount) const;

private:
    /// Tells the GL where the vertices begin.
    void setLayout(GLuint buffer, std::size_t offset);

    GLuint m_vertexArray = 0;
    StreamBuffer m_vertices;
    StreamBuffer m_indices;
    // Bytes from the buffers' start.
    std::size_t m_vertexOffset = 0;
    std::size_t m_indexOffset = 0;

    // What the GL's array object remembers.
    GLuint m_layoutBuffer = 0;
    std::size_t m_layoutOffset = 0;
    GLuint m_elementBuffer = 0;
};

} // namespace engine
