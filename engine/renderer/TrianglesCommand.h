#pragma once

#include "engine/renderer/BatchableCommand.h"

#include <cstddef>

namespace engine {

/// Draws textured triangles.
class TrianglesCommand : public BatchableCommand {
public:
    struct Triangles {
        const V3F_C4B_T2F* verts = nullptr;
        const std::uint16_t* indices = nullptr;
        std::ptrdiff_t vertCount = 0;
        std::ptrdiff_t indexCount = 0;
    };

    TrianglesCommand() : BatchableCommand(Type::TRIANGLES) {}

    /// Vertices and indices stay the caller's and are read when the frame is drawn. Indices of an unfinished last
    /// triangle are left out.
    void init(float globalOrder, GLuint textureID, GLProgramState* programState, const BlendFunc& blendFunc,
              const Triangles& triangles, const Mat4& modelView, std::uint32_t flags);

    void describe() const override;

    const Triangles& getTriangles() const { return m_triangles; }

private:
    Triangles m_triangles;
};

} // namespace engine
