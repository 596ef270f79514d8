#include "engine/renderer/TrianglesCommand.h"

namespace engine {

void TrianglesCommand::init(float globalOrder, GLuint textureID, GLProgramState* programState,
                            const BlendFunc& blendFunc, const Triangles& triangles, const Mat4& modelView,
                            std::uint32_t flags) {
    BatchableCommand::init(globalOrder, modelView, flags);
    m_triangles = triangles;
    m_triangles.indexCount -= m_triangles.indexCount % 3;
    setMaterial(textureID, programState, blendFunc);
}

} // namespace engine
