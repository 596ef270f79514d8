#include "engine/core/LayerColor.h"

#include "engine/core/Director.h"
#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/FrameDigest.h"
#include "engine/renderer/GLProgram.h"
#include "engine/renderer/GLProgramState.h"
#include "engine/renderer/GLStateCache.h"
#include "engine/renderer/PixelGrid.h"
#include "engine/renderer/Renderer.h"

namespace engine {

LayerColor* LayerColor::create() {
    auto layer = makeRef<LayerColor>();
    return layer->init() ? layer.autorelease() : nullptr;
}

LayerColor* LayerColor::create(const Color4B& color) {
    auto layer = makeRef<LayerColor>();
    layer->initWithColor(color);
    return layer.autorelease();
}

LayerColor::LayerColor() {
    m_customCommand.func = [this] { onDraw(); };
    m_customCommand.description = [this] {
        getGLProgram()->describe();
        FrameDigest::note(&m_blendFunc, sizeof m_blendFunc);
        FrameDigest::note(m_drawTransform.m, sizeof m_drawTransform.m);
        FrameDigest::note(m_drawnVertices.data(), sizeof m_drawnVertices);
        FrameDigest::notePlace(Mat4::IDENTITY, m_drawnVertices.data(), CORNER_COUNT);
    };
}

LayerColor::~LayerColor() = default;

bool LayerColor::init() {
    return initWithColor(Color4B());
}

bool LayerColor::initWithColor(const Color4B& color) {
    const Size& size = m_director->getWinSize();
    return initWithColor(color, size.width, size.height);
}

bool LayerColor::initWithColor(const Color4B& color, float width, float height) {
    if (!Layer::init())
        return false;
    m_blendFunc = BlendFunc::ALPHA_NON_PREMULTIPLIED;
    m_displayedColor = m_realColor = Color3B(color.r, color.g, color.b);
    m_displayedOpacity = m_realOpacity = color.a;
    updateColor();
    setContentSize(Size(width, height));
    setGLProgramState(GLProgramState::getForProgramName(BuiltInProgram::POSITION_COLOR_NO_MVP));
    return true;
}

std::string LayerColor::getDescription() const {
    return "<LayerColor | Tag = " + std::to_string(m_tag) + ">";
}

void LayerColor::setContentSize(const Size& contentSize) {
    m_squareVertices[BOTTOM_RIGHT].x = m_squareVertices[TOP_RIGHT].x = contentSize.width;
    m_squareVertices[TOP_LEFT].y = m_squareVertices[TOP_RIGHT].y = contentSize.height;
    Layer::setContentSize(contentSize);
}

void LayerColor::updateColor() {
    m_squareColors.fill({m_displayedColor.r / 255.0f, m_displayedColor.g / 255.0f, m_displayedColor.b / 255.0f,
                         m_displayedOpacity / 255.0f});
}

void LayerColor::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    m_customCommand.init(m_globalZOrder, transform, flags);
    renderer->addCommand(&m_customCommand);

    const Mat4 aligned = isLine(m_contentSize) ? alignLine(transform, m_contentSize) : transform;
    m_drawTransform = transform;
    for (int corner = 0; corner < CORNER_COUNT; ++corner) {
        Vec4 position(m_squareVertices[corner].x, m_squareVertices[corner].y, getPositionZ(), 1);
        aligned.transformVector(&position);
        m_drawnVertices[corner] = {Vec3(position.x, position.y, position.z) / position.w, m_squareColors[corner]};
    }
}

void LayerColor::onDraw() {
    GLProgram* program = getGLProgram();
    program->use();
    program->setUniformsForBuiltins(m_drawTransform);
    GLStateCache::enableVertexAttribs(1 << GLProgram::ATTRIBUTE_POSITION | 1 << GLProgram::ATTRIBUTE_COLOR);

    m_vertexBuffer.setData(m_drawnVertices.data(), sizeof m_drawnVertices);
    const auto setAttribute = [](GLuint index, GLint size, std::size_t offset) {
        glVertexAttribPointer(index, size, GL_FLOAT, GL_FALSE, sizeof(Vertex), reinterpret_cast<const void*>(offset));
    };
    setAttribute(GLProgram::ATTRIBUTE_POSITION, 3, offsetof(Vertex, position));
    setAttribute(GLProgram::ATTRIBUTE_COLOR, 4, offsetof(Vertex, color));
    GLStateCache::blendFunc(m_blendFunc.src, m_blendFunc.dst);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, CORNER_COUNT);
    VertexBuffer::unbind();
    m_director->getRenderer()->addDrawCall(CORNER_COUNT);
}

} // namespace engine
