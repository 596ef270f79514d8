#include "engine/renderer/QuadCommand.h"

namespace engine {

void QuadCommand::init(float globalOrder, GLuint textureID, GLProgramState* programState, const BlendFunc& blendFunc,
                       const V3F_C4B_T2F_Quad* quads, std::ptrdiff_t quadCount, const Mat4& modelView,
                       std::uint32_t flags) {
    BatchableCommand::init(globalOrder, modelView, flags);
    m_quads = quads;
    m_quadCount = quadCount;
    if (setMaterial(textureID, programState, blendFunc))
        setSkipBatching(getMaterialID() == 0);
}

} // namespace engine
