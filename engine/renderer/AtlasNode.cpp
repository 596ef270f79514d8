#include "engine/renderer/AtlasNode.h"

#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/GLProgramState.h"
#include "engine/renderer/Renderer.h"
#include "engine/renderer/Texture2D.h"
#include "engine/renderer/TextureAtlas.h"

namespace engine {

namespace {

Color3B multiplyOpacity(const Color3B& color, int opacity) {
    const auto multiply = [=](int channel) { return static_cast<std::uint8_t>(channel * opacity / 255); };
    return {multiply(color.r), multiply(color.g), multiply(color.b)};
}

} // namespace

AtlasNode::AtlasNode() = default;

AtlasNode::~AtlasNode() = default;

bool AtlasNode::initWithTexture(Texture2D* texture, int tileWidth, int tileHeight, int itemsToRender) {
    if (tileWidth < 1 || tileHeight < 1)
        return false;
    const auto textureAtlas = makeRef<TextureAtlas>();
    if (!textureAtlas->initWithTexture(texture, itemsToRender))
        return false;
    m_textureAtlas = textureAtlas;
    m_itemWidth = tileWidth;
    m_itemHeight = tileHeight;
    m_colorUnmodified = Color3B::WHITE;
    m_quadsToDraw = itemsToRender;
    updateBlendFunc();
    calculateMaxItems();
    setGLProgramState(GLProgramState::getForProgramName(BuiltInProgram::POSITION_TEXTURE_COLOR_NO_MVP));
    return true;
}

void AtlasNode::updateBlendFunc() {
    const bool premultiplied = getTexture()->hasPremultipliedAlpha();
    m_blendFunc = premultiplied ? BlendFunc::ALPHA_PREMULTIPLIED : BlendFunc::ALPHA_NON_PREMULTIPLIED;
    setOpacityModifyRGB(premultiplied);
}

void AtlasNode::calculateMaxItems() {
    const Size size =
        m_ignoreContentScaleFactor ? getTexture()->getContentSizeInPixels() : getTexture()->getContentSize();
    m_itemsPerRow = static_cast<int>(size.width) / m_itemWidth;
    m_itemsPerColumn = static_cast<int>(size.height) / m_itemHeight;
}

Texture2D* AtlasNode::getTexture() const {
    return m_textureAtlas ? m_textureAtlas->getTexture() : nullptr;
}

void AtlasNode::setTexture(Texture2D* texture) {
    m_textureAtlas->setTexture(texture);
    updateBlendFunc();
}

const Color3B& AtlasNode::getColor() const {
    return m_opacityModifyRGB ? m_colorUnmodified : Node::getColor();
}

void AtlasNode::setColor(const Color3B& color) {
    m_colorUnmodified = color;
    Node::setColor(m_opacityModifyRGB ? multiplyOpacity(color, m_displayedOpacity) : color);
}

void AtlasNode::setOpacity(std::uint8_t opacity) {
    Node::setOpacity(opacity);
    if (m_opacityModifyRGB)
        setColor(Color3B(m_colorUnmodified));
}

void AtlasNode::setOpacityModifyRGB(bool modify) {
    const Color3B color = getColor();
    m_opacityModifyRGB = modify;
    setColor(color);
}

void AtlasNode::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    if (m_quadsToDraw == 0)
        return;
    m_quadCommand.init(m_globalZOrder, getTexture()->getName(), m_glProgramState, m_blendFunc,
                       m_textureAtlas->getQuads(), m_quadsToDraw, transform, flags);
    renderer->addCommand(&m_quadCommand);
}

} // namespace engine
