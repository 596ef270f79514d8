#include "engine/renderer/BatchableCommand.h"

#include "engine/renderer/FrameDigest.h"
#include "engine/renderer/GLProgram.h"
#include "engine/renderer/GLProgramState.h"
#include "engine/renderer/GLStateCache.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

namespace engine {

void BatchableCommand::init(float globalOrder, const Mat4& modelView, std::uint32_t flags) {
    RenderCommand::init(globalOrder, modelView, flags);
    m_modelView = modelView;
}

bool BatchableCommand::setMaterial(GLuint textureID, GLProgramState* programState, const BlendFunc& blendFunc) {
    if (textureID == m_textureID && programState == m_programState && blendFunc == m_blendFunc)
        return false;
    m_textureID = textureID;
    m_programState = programState;
    m_blendFunc = blendFunc;

    if (programState->hasUniforms()) {
        m_materialID = 0;
    } else {
        const std::uint32_t material[] = {programState->getGLProgram()->getProgram(), textureID, blendFunc.src,
                                          blendFunc.dst};
        m_materialID = XXH32(material, sizeof material, 0);
    }
    return true;
}

void BatchableCommand::useMaterial() const {
    useTextureAndBlending();
    m_programState->apply(m_modelView);
}

void BatchableCommand::describeMaterial() const {
    describeTextureAndBlending();
    m_programState->describe();
}

void BatchableCommand::describeTextureAndBlending() const {
    FrameDigest::noteTexture(m_textureID);
    FrameDigest::note(&m_blendFunc, sizeof m_blendFunc);
    FrameDigest::note(m_modelView.m, sizeof m_modelView.m);
}

void BatchableCommand::useTextureAndBlending() const {
    GLStateCache::bindTexture2D(m_textureID);
    GLStateCache::blendFunc(m_blendFunc.src, m_blendFunc.dst);
}

} // namespace engine
