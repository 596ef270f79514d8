#include "engine/renderer/BatchCommand.h"

#include "engine/renderer/FrameDigest.h"
#include "engine/renderer/GLProgram.h"
#include "engine/renderer/GLStateCache.h"
#include "engine/renderer/TextureAtlas.h"

namespace engine {

void BatchCommand::init(float globalOrder, GLProgram* program, const BlendFunc& blendFunc, TextureAtlas* textureAtlas,
                        const Mat4& modelView, std::uint32_t flags) {
    RenderCommand::init(globalOrder, modelView, flags);
    m_program = program;
    m_blendFunc = blendFunc;
    m_textureAtlas = textureAtlas;
    m_modelView = modelView;
}

void BatchCommand::describe() const {
    m_program->describe();
    FrameDigest::note(&m_blendFunc, sizeof m_blendFunc);
    FrameDigest::note(m_modelView.m, sizeof m_modelView.m);
    m_textureAtlas->describe(m_modelView);
}

void BatchCommand::execute() const {
    m_program->use();
    m_program->setUniformsForBuiltins(m_modelView);
    GLStateCache::blendFunc(m_blendFunc.src, m_blendFunc.dst);
    m_textureAtlas->drawQuads();
}

} // namespace engine
