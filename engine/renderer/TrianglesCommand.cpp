#include "engine/renderer/TrianglesCommand.h"

#include "engine/renderer/FrameDigest.h"

namespace engine {

void TrianglesCommand::init(float globalOrder, GLuint textureID, GLProgramState* programState,
                            const BlendFunc& blendFunc, const Triangles& triangles, const Mat4& modelView,
                            std::uint32_t flags) {
    BatchableCommand::init(globalOrder, modelView, flags);
    m_triangles = triangles;
    m_triangles.indexCount -= m_triangles.indexCount % 3;
    setMaterial(textureID, programState, blendFunc);
}

void TrianglesCommand::describe() const {
    if (m_triangles.indexCount == 0)
        return;
    describeMaterial();
    FrameDigest::note(m_triangles.verts, m_triangles.vertCount * sizeof *m_triangles.verts);
    FrameDigest::note(m_triangles.indices, m_triangles.indexCount * sizeof *m_triangles.indices);
    FrameDigest::notePlace(getModelView(), m_triangles.verts, m_triangles.vertCount);
}

} // namespace engine
