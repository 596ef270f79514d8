#include "engine/renderer/QuadCommand.h"

#include "engine/renderer/FrameDigest.h"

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

void QuadCommand::describe() const {
    const std::ptrdiff_t count = getQuadCount();
    if (count <= 0)
        return;
    const V3F_C4B_T2F_Quad* quads = getQuads();
    describeMaterial();
    FrameDigest::note(quads, count * sizeof *quads);
    FrameDigest::notePlace(getModelView(), &quads->tl, count * 4);
}

} // namespace engine
