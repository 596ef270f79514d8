#include "engine/renderer/SystemFontText.h"

#include "engine/renderer/FontDefinition.h"
#include "engine/renderer/Sprite.h"
#include "engine/renderer/Texture2D.h"

#include <tuple>
#include <utility>

namespace engine {

namespace {

/// Null for an empty text.
RefPtr<Texture2D> drawTexture(const std::string& text, const FontDefinition& definition) {
    auto texture = makeRef<Texture2D>();
    return texture->initWithString(text.c_str(), definition) ? texture : nullptr;
}

RefPtr<Sprite> createSprite(Texture2D* texture) {
    RefPtr<Sprite> sprite = Sprite::createWithTexture(texture);
    sprite->setAnchorPoint(Vec2());
    return sprite;
}

/// The renderer may still have to draw the sprite in this frame.
void dropAfterFrame(RefPtr<Sprite>& sprite) {
    std::ignore = std::exchange(sprite, nullptr).autorelease();
}

} // namespace

SystemFontText::SystemFontText() = default;

SystemFontText::~SystemFontText() = default;

void SystemFontText::draw(const std::string& text, const FontDefinition& definition) {
    clear();
    if (const RefPtr<Texture2D> texture = drawTexture(text, definition))
        m_text = createSprite(texture);
}

void SystemFontText::drawShadow(const std::string& text, const FontDefinition& definition, const Color4B& color) {
    clearShadow();
    FontDefinition shadow = definition;
    shadow.fillColor = shadow.stroke.color = Color3B(color.r, color.g, color.b);
    shadow.fillAlpha = shadow.stroke.alpha = color.a;
    const bool looksLikeText = !definition.stroke.enabled && definition.fillColor == shadow.fillColor &&
                               definition.fillAlpha == shadow.fillAlpha;
    const RefPtr<Texture2D> texture = looksLikeText ? RefPtr(m_text->getTexture()) : drawTexture(text, shadow);
    if (texture)
        m_shadow = createSprite(texture);
}

void SystemFontText::moveShadow(const Size& offset) {
    if (m_shadow)
        m_shadow->setPosition(offset.width, offset.height);
}

void SystemFontText::clear() {
    clearShadow();
    dropAfterFrame(m_text);
}

void SystemFontText::clearShadow() {
    dropAfterFrame(m_shadow);
}

Size SystemFontText::getSize() const {
    return m_text ? m_text->getContentSize() : Size();
}

} // namespace engine
