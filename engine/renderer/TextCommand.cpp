#include "engine/renderer/TextCommand.h"

#include "engine/renderer/FrameDigest.h"
#include "engine/renderer/GLProgramState.h"
#include "engine/renderer/Texture2D.h"
#include "engine/renderer/TextureAtlas.h"

namespace engine {

namespace {

void setColorUniform(GLProgram& program, GLint location, const Color4B& color) {
    program.setUniform4f(location, color.r / 255.0f, color.g / 255.0f, color.b / 255.0f, color.a / 255.0f);
}

} // namespace

TextCommand::TextCommand() = default;

TextCommand::~TextCommand() = default;

void TextCommand::init(float globalOrder, TextureAtlas* page, const TextMaterial& material, const Mat4& modelView,
                       std::uint32_t flags) {
    QuadCommand::init(globalOrder, page->getTexture()->getName(), material.programState, material.blendFunc, nullptr, 0,
                      modelView, flags);
    setSkipBatching(false);
    m_page = page;
    m_material = material;
}

const V3F_C4B_T2F_Quad* TextCommand::getQuads() const {
    return m_page->getQuads();
}

std::ptrdiff_t TextCommand::getQuadCount() const {
    return m_page->getTotalQuads();
}

void TextCommand::describeMaterial() const {
    describeTextureAndBlending();
    m_material.programState->getGLProgram()->describeBuiltIns();
    FrameDigest::note(&m_material.textColor, sizeof m_material.textColor);
    FrameDigest::note(&m_material.effectColor, sizeof m_material.effectColor);
}

void TextCommand::useMaterial() const {
    useTextureAndBlending();
    m_material.programState->applyGLProgram(getModelView());
    GLProgram& program = *m_material.programState->getGLProgram();
    setColorUniform(program, m_material.textColorLocation, m_material.textColor);
    setColorUniform(program, m_material.effectColorLocation, m_material.effectColor);
}

} // namespace engine
