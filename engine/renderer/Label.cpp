#include "engine/renderer/Label.h"

#include "engine/core/Director.h"
#include "engine/core/EventCustom.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerCustom.h"
#include "engine/core/StringUtils.h"
#include "engine/platform/FileUtils.h"
#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/Camera.h"
#include "engine/renderer/FontAtlas.h"
#include "engine/renderer/FontAtlasCache.h"
#include "engine/renderer/FontDefinition.h"
#include "engine/renderer/GLProgram.h"
#include "engine/renderer/GLProgramState.h"
#include "engine/renderer/LabelLetter.h"
#include "engine/renderer/LabelTextFormatter.h"
#include "engine/renderer/PixelGrid.h"
#include "engine/renderer/Renderer.h"
#include "engine/renderer/Texture2D.h"
#include "engine/renderer/TextureAtlas.h"

#include <utility>

namespace engine {

namespace {

constexpr const char* DEFAULT_SYSTEM_FONT = "Helvetica";
constexpr float DEFAULT_SYSTEM_FONT_SIZE = 12;

constexpr const char* EVENT_PURGE_FONT_ATLAS = "__engine_PURGE_FONTATLAS";
constexpr const char* EVENT_RESET_FONT_ATLAS = "__engine_RESET_FONTATLAS";

} // namespace

Label* Label::create() {
    return makeRef<Label>().autorelease();
}

Label* Label::createWithTTF(const std::string& text, const std::string& fontFile, float fontSize,
                            const Size& dimensions, TextHAlignment hAlignment, TextVAlignment vAlignment) {
    auto label = makeRef<Label>(hAlignment, vAlignment);
    if (!FileUtils::getInstance()->fileExists(fontFile) ||
        !label->setTTFConfig(TTFConfig(fontFile, static_cast<int>(fontSize))))
        return nullptr;
    label->setDimensions(dimensions.width, dimensions.height);
    label->setString(text);
    return label.autorelease();
}

Label* Label::createWithSystemFont(const std::string& text, const std::string& fontName, float fontSize,
                                   const Size& dimensions, TextHAlignment hAlignment, TextVAlignment vAlignment) {
    auto label = makeRef<Label>(hAlignment, vAlignment);
    label->setSystemFontName(fontName);
    label->setSystemFontSize(fontSize);
    label->setDimensions(dimensions.width, dimensions.height);
    label->setString(text);
    return label.autorelease();
}

Label::Label(TextHAlignment hAlignment, TextVAlignment vAlignment)
    : m_systemFont(DEFAULT_SYSTEM_FONT),
      m_systemFontSize(DEFAULT_SYSTEM_FONT_SIZE),
      m_box{{}, hAlignment, vAlignment} {
    Node::setAnchorPoint(Vec2(0.5f, 0.5f));
    m_purgeTextureListener =
        EventListenerCustom::create(EVENT_PURGE_FONT_ATLAS, [this](EventCustom* event) { onFontAtlasPurged(*event); });
    m_resetTextureListener =
        EventListenerCustom::create(EVENT_RESET_FONT_ATLAS, [this](EventCustom* event) { onFontAtlasReset(*event); });
    m_eventDispatcher->addListenerWithFixedPriority(m_purgeTextureListener, 1);
    m_eventDispatcher->addListenerWithFixedPriority(m_resetTextureListener, 2);
}

Label::~Label() {
    m_eventDispatcher->removeEventListener(m_purgeTextureListener);
    m_eventDispatcher->removeEventListener(m_resetTextureListener);
}

void Label::reset() {
    removeAllChildrenWithCleanup(true);
    dropFontAtlas();
    m_systemText.clear();

    m_currentLabelType = LabelType::STRING_TEXTURE;
    m_utf8Text.clear();
    m_fontConfig = {};
    m_bmFontPath.clear();
    m_systemFont = DEFAULT_SYSTEM_FONT;
    m_systemFontSize = DEFAULT_SYSTEM_FONT_SIZE;
    m_box = {};

    m_currLabelEffect = LabelEffect::NORMAL;
    m_textColor = Color4B::WHITE;
    m_effectColor = Color4B::BLACK;
    m_outlineSize = 0;
    m_shadowEnabled = false;
    m_opacityModifyRGB = false;
    m_opacityModifyRGBDirty = false;
    m_blendFuncDirty = false;
    m_blendFunc = BlendFunc::ALPHA_PREMULTIPLIED;
    setColor(Color3B::WHITE);
    m_contentDirty = true;
}

std::string Label::getDescription() const {
    return "<Label | Tag = " + std::to_string(m_tag) + ", Label = >" + m_utf8Text;
}

// Font

bool Label::setTTFConfig(const TTFConfig& config) {
    if (!setFontAtlas(LabelType::TTF, FontAtlasCache::getFontAtlasTTF(config)))
        return false;
    m_fontConfig = config;
    if (config.outlineSize > 0) {
        m_fontConfig.distanceFieldEnabled = false;
        m_currLabelEffect = LabelEffect::OUTLINE;
    } else {
        m_currLabelEffect = LabelEffect::NORMAL;
    }
    updateShaderProgram();
    return true;
}

bool Label::setBMFontFilePath(const std::string& fontFile, const Vec2& imageOffset) {
    if (!setFontAtlas(LabelType::BMFONT, FontAtlasCache::getFontAtlasFNT(fontFile, imageOffset)))
        return false;
    m_bmFontPath = fontFile;
    return true;
}

bool Label::setCharMap(const std::string& charMapFile, int itemWidth, int itemHeight, int startCharMap) {
    return setFontAtlas(LabelType::CHARMAP,
                        FontAtlasCache::getFontAtlasCharMap(charMapFile, itemWidth, itemHeight, startCharMap));
}

bool Label::setCharMap(Texture2D* texture, int itemWidth, int itemHeight, int startCharMap) {
    return setFontAtlas(LabelType::CHARMAP,
                        FontAtlasCache::getFontAtlasCharMap(texture, itemWidth, itemHeight, startCharMap));
}

bool Label::setCharMap(const std::string& plistFile) {
    return setFontAtlas(LabelType::CHARMAP, FontAtlasCache::getFontAtlasCharMap(plistFile));
}

void Label::setSystemFontName(const std::string& fontName) {
    if (m_systemFont != fontName) {
        m_systemFont = fontName;
        requestSystemFontRefresh();
    }
}

void Label::setSystemFontSize(float fontSize) {
    if (m_systemFontSize != fontSize) {
        m_systemFontSize = fontSize;
        requestSystemFontRefresh();
    }
}

void Label::requestSystemFontRefresh() {
    dropFontAtlas();
    m_currentLabelType = LabelType::STRING_TEXTURE;
    m_contentDirty = true;
}

void Label::setFontDefinition(const FontDefinition& definition) {
    m_systemFont = definition.fontName;
    m_systemFontSize = static_cast<float>(definition.fontSize);
    m_contentDirty = true;
    setAlignment(definition.alignment, definition.verticalAlignment);
    setDimensions(definition.dimensions.width, definition.dimensions.height);
    const Color3B& fill = definition.fillColor;
    setTextColor(Color4B(fill.r, fill.g, fill.b, definition.fillAlpha));
    if (const FontDefinition::Stroke& stroke = definition.stroke; stroke.enabled && stroke.size > 0) {
        enableOutline(Color4B(stroke.color.r, stroke.color.g, stroke.color.b, stroke.alpha),
                      static_cast<int>(stroke.size));
    }
    if (const FontDefinition::Shadow& shadow = definition.shadow; shadow.enabled)
        enableShadow(Color4F(0, 0, 0, shadow.opacity), shadow.offset, static_cast<int>(shadow.blur));
}

bool Label::setFontAtlas(LabelType type, RefPtr<FontAtlas> atlas) {
    if (!atlas) {
        reset();
        return false;
    }
    m_currentLabelType = type;
    if (m_fontAtlas == atlas)
        return true;
    dropFontAtlas();
    m_fontAtlas = std::move(atlas);
    m_contentDirty = true;
    if (type != LabelType::TTF) {
        m_currLabelEffect = LabelEffect::NORMAL;
        updateShaderProgram();
    }
    return true;
}

void Label::dropFontAtlas() {
    m_letters.releaseQuads();
    m_quads.clear();
    m_layout.letters.clear();
    m_fontAtlas = nullptr;
}

void Label::onFontAtlasPurged(const EventCustom& event) {
    if (m_currentLabelType != LabelType::TTF || !m_fontAtlas || event.getUserData() != m_fontAtlas.get())
        return;
    m_purgedFontAtlas = m_fontAtlas.get();
    dropFontAtlas();
    m_letters.forEach([](LabelLetter& letter) { letter.setTexture(nullptr); });
}

void Label::onFontAtlasReset(const EventCustom& event) {
    if (m_purgedFontAtlas && event.getUserData() == m_purgedFontAtlas) {
        m_purgedFontAtlas = nullptr;
        setTTFConfig(m_fontConfig);
    }
}

// Text and box

void Label::setString(const std::string& text) {
    if (m_utf8Text != text) {
        m_utf8Text = text;
        m_contentDirty = true;
    }
}

void Label::setDimensions(float width, float height) {
    if (width != m_box.size.width || height != m_box.size.height) {
        m_box.size = Size(width, height);
        m_contentDirty = true;
    }
}

void Label::setAlignment(TextHAlignment hAlignment, TextVAlignment vAlignment) {
    if (m_box.hAlignment != hAlignment || m_box.vAlignment != vAlignment) {
        m_box.hAlignment = hAlignment;
        m_box.vAlignment = vAlignment;
        m_contentDirty = true;
    }
}

const Size& Label::getContentSize() const {
    if (m_contentDirty)
        const_cast<Label*>(this)->updateContent(); // the size is part of what the setters put off
    return m_contentSize;
}

Rect Label::getBoundingBox() const {
    getContentSize();
    return Node::getBoundingBox();
}

void Label::updateContent() {
    m_contentDirty = false;
    m_systemText.clear();
    if (m_fontAtlas) {
        StringUtils::utf8ToUtf16(m_utf8Text, m_utf16Text);
        alignText();
    } else {
        drawSystemText();
    }
}

void Label::alignText() {
    m_fontAtlas->prepareLetterDefinitions(m_utf16Text);
    if (m_box.size.width > 0)
        LabelTextFormatter::multilineTextWrapByWord(m_utf16Text, *m_fontAtlas, m_box, m_layout);
    else
        LabelTextFormatter::multilineTextWrapByChar(m_utf16Text, *m_fontAtlas, m_box, m_layout);
    setContentSize(m_utf16Text.empty() ? Size() : m_layout.size);

    m_letters.releaseQuads();
    const bool isTrueType = m_currentLabelType == LabelType::TTF;
    if (m_quads.choosePictures(m_fontAtlas, isTrueType ? &m_fontConfig : nullptr, m_utf16Text)) {
        const bool premultiplied = m_quads.getPages().back()->getTexture()->hasPremultipliedAlpha();
        if (!m_opacityModifyRGBDirty)
            m_opacityModifyRGB = premultiplied;
        if (!m_blendFuncDirty)
            m_blendFunc = premultiplied ? BlendFunc::ALPHA_PREMULTIPLIED : BlendFunc::ALPHA_NON_PREMULTIPLIED;
    }
    m_quads.write(m_utf16Text, m_layout, m_box.size.height > 0 ? LetterQuads::Cut::AT_BOX : LetterQuads::Cut::NONE,
                  getVertexColor(m_displayedColor, m_displayedOpacity));
    for (const RefPtr<LabelLetter>& letter : m_letters.findBeyond(static_cast<int>(m_layout.letters.size())))
        removeChild(letter);
    m_letters.takeQuads(m_quads);
}

// Letters

Sprite* Label::getLetter(int letterIndex) {
    if (m_contentDirty)
        updateContent();
    if (letterIndex < 0 || letterIndex >= std::ssize(m_layout.letters) || !m_layout.letters[letterIndex].definition)
        return nullptr;
    if (LabelLetter* letter = m_letters.find(letterIndex))
        return letter;
    LabelLetter* letter = LabelLetter::create();
    letter->setVisible(false); // only the label's own drawing shows it
    letter->updateDisplayedColor(m_displayedColor);
    letter->updateDisplayedOpacity(m_displayedOpacity);
    m_letters.add(letterIndex, letter, m_quads);
    addChild(letter);
    return letter;
}

void Label::removeChild(Node* child, bool cleanup) {
    m_letters.forget(child);
    Node::removeChild(child, cleanup);
}

void Label::removeAllChildrenWithCleanup(bool cleanup) {
    m_letters.forgetAll();
    Node::removeAllChildrenWithCleanup(cleanup);
}

// Colour and effects

Color4B Label::getVertexColor(const Color3B& color, std::uint8_t opacity) const {
    if (!m_opacityModifyRGB)
        return {color.r, color.g, color.b, opacity};
    const auto multiply = [factor = opacity / 255.0f](std::uint8_t channel) {
        return static_cast<std::uint8_t>(static_cast<float>(channel) * factor);
    };
    return {multiply(color.r), multiply(color.g), multiply(color.b), opacity};
}

void Label::updateColor() {
    m_quads.paint(getVertexColor(m_displayedColor, m_displayedOpacity));
    m_letters.forEach([](LabelLetter& letter) { letter.setDirty(true); }); // have colours of their own
}

void Label::updateDisplayedColor(const Color3B& parentColor) {
    Node::updateDisplayedColor(parentColor);
    m_systemText.forEachSprite([this](Sprite& sprite) { sprite.updateDisplayedColor(m_displayedColor); });
    m_letters.forEach([this](LabelLetter& letter) { letter.updateDisplayedColor(m_displayedColor); });
}

void Label::updateDisplayedOpacity(std::uint8_t parentOpacity) {
    Node::updateDisplayedOpacity(parentOpacity);
    m_systemText.forEachSprite([this](Sprite& sprite) { sprite.updateDisplayedOpacity(m_displayedOpacity); });
    m_letters.forEach([this](LabelLetter& letter) { letter.updateDisplayedOpacity(m_displayedOpacity); });
}

void Label::setOpacityModifyRGB(bool modify) {
    m_opacityModifyRGBDirty = true;
    if (m_opacityModifyRGB != modify) {
        m_opacityModifyRGB = modify;
        updateColor();
    }
}

void Label::setBlendFunc(const BlendFunc& blendFunc) {
    m_blendFunc = blendFunc;
    m_blendFuncDirty = true;
    m_systemText.forEachSprite([&](Sprite& sprite) { sprite.setBlendFunc(blendFunc); });
}

void Label::setTextColor(const Color4B& color) {
    if (m_currentLabelType == LabelType::STRING_TEXTURE && m_textColor != color)
        m_contentDirty = true;
    m_textColor = color;
}

void Label::enableShadow(const Color4B& color, const Size& offset, int /*blurRadius*/) {
    const bool sameColor = m_shadowColor == color;
    m_shadowEnabled = true;
    m_shadowColor = color;
    m_shadowOffset = offset * m_director->getContentScaleFactor();
    if (m_systemText.hasShadow() && sameColor)
        m_systemText.moveShadow(m_shadowOffset);
    else if (!m_systemText.isEmpty() && !m_contentDirty)
        drawSystemShadow();
}

void Label::enableOutline(const Color4B& color, int outlineSize) {
    if (outlineSize <= 0 && m_currLabelEffect != LabelEffect::OUTLINE)
        return;
    if (m_currentLabelType != LabelType::TTF) {
        if (m_effectColor != color || m_outlineSize != static_cast<float>(outlineSize)) {
            m_outlineSize = static_cast<float>(outlineSize);
            m_currLabelEffect = LabelEffect::OUTLINE;
            m_contentDirty = true;
        }
    } else if (outlineSize > 0 && outlineSize != m_fontConfig.outlineSize) {
        TTFConfig config = m_fontConfig;
        config.outlineSize = outlineSize;
        setTTFConfig(config);
    }
    m_effectColor = color;
}

void Label::enableGlow(const Color4B& color) {
    if (m_currentLabelType != LabelType::TTF)
        return;
    if (!m_fontConfig.distanceFieldEnabled) {
        TTFConfig config = m_fontConfig;
        config.outlineSize = 0;
        config.distanceFieldEnabled = true;
        if (!setTTFConfig(config))
            return;
    }
    m_currLabelEffect = LabelEffect::GLOW;
    m_effectColor = color;
    updateShaderProgram();
}

void Label::disableEffect() {
    disableEffect(LabelEffect::ALL);
}

void Label::disableEffect(LabelEffect effect) {
    const bool all = effect == LabelEffect::ALL;
    if ((all || effect == LabelEffect::SHADOW) && m_shadowEnabled) {
        m_shadowEnabled = false;
        m_systemText.clearShadow();
    }
    if (!all && effect != m_currLabelEffect)
        return;
    if (m_currLabelEffect == LabelEffect::GLOW) {
        m_currLabelEffect = LabelEffect::NORMAL;
        updateShaderProgram();
    } else if (m_currLabelEffect == LabelEffect::OUTLINE) {
        m_currLabelEffect = LabelEffect::NORMAL;
        m_contentDirty = true;
        if (m_currentLabelType == LabelType::TTF) {
            TTFConfig config = m_fontConfig;
            config.outlineSize = 0;
            setTTFConfig(config);
        }
    }
}

void Label::updateShaderProgram() {
    const char* key = nullptr;
    if (m_currentLabelType != LabelType::TTF) {
        key = BuiltInProgram::POSITION_TEXTURE_COLOR_NO_MVP;
    } else if (m_currLabelEffect == LabelEffect::OUTLINE) {
        key = BuiltInProgram::LABEL_OUTLINE;
    } else if (m_currLabelEffect == LabelEffect::GLOW) {
        key = BuiltInProgram::LABEL_DISTANCE_FIELD_GLOW;
    } else {
        key = m_fontConfig.distanceFieldEnabled ? BuiltInProgram::LABEL_DISTANCE_FIELD_NORMAL
                                                : BuiltInProgram::LABEL_NORMAL;
    }
    setGLProgramState(GLProgramState::getForProgramName(key));
    m_material.programState = getGLProgramState();
    const GLProgram* program = getGLProgram();
    m_material.textColorLocation = program->getUniformLocation("u_textColor");
    m_material.effectColorLocation = program->getUniformLocation("u_effectColor");
}

// System fonts

FontDefinition Label::getFontDefinition() const {
    FontDefinition definition;
    definition.fontName = m_systemFont;
    definition.fontSize = static_cast<int>(m_systemFontSize);
    definition.alignment = m_box.hAlignment;
    definition.verticalAlignment = m_box.vAlignment;
    definition.dimensions = m_box.size;
    definition.fillColor = Color3B(m_textColor.r, m_textColor.g, m_textColor.b);
    definition.fillAlpha = m_textColor.a;
    if (m_currLabelEffect == LabelEffect::OUTLINE && m_outlineSize > 0) {
        definition.stroke.enabled = true;
        definition.stroke.size = m_outlineSize;
        definition.stroke.color = Color3B(m_effectColor.r, m_effectColor.g, m_effectColor.b);
        definition.stroke.alpha = m_effectColor.a;
    }
    return definition;
}

void Label::drawSystemText() {
    m_systemText.draw(m_utf8Text, getFontDefinition());
    setContentSize(m_systemText.getSize());
    if (m_shadowEnabled && !m_systemText.isEmpty())
        drawSystemShadow();
    else
        dressSystemText();
}

void Label::drawSystemShadow() {
    m_systemText.drawShadow(m_utf8Text, getFontDefinition(), m_shadowColor);
    m_systemText.moveShadow(m_shadowOffset);
    dressSystemText();
}

void Label::dressSystemText() {
    m_systemText.forEachSprite([this](Sprite& sprite) {
        sprite.setCameraMask(m_cameraMask);
        sprite.setGlobalZOrder(m_globalZOrder);
        if (m_blendFuncDirty)
            sprite.setBlendFunc(m_blendFunc);
        sprite.updateDisplayedColor(m_displayedColor);
        sprite.updateDisplayedOpacity(m_displayedOpacity);
    });
}

void Label::setGlobalZOrder(float globalZOrder) {
    Node::setGlobalZOrder(globalZOrder);
    m_systemText.forEachSprite([&](Sprite& sprite) { sprite.setGlobalZOrder(globalZOrder); });
}

void Label::setCameraMask(unsigned short mask, bool applyToChildren) {
    Node::setCameraMask(mask, applyToChildren);
    m_systemText.forEachSprite([&](Sprite& sprite) { sprite.setCameraMask(mask, applyToChildren); });
}

// Drawing

void Label::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t parentFlags) {
    if (!m_visible || (m_utf8Text.empty() && m_children.empty()))
        return;
    if (m_contentDirty)
        updateContent();
    else if (m_quads.arePicturesStale())
        followScreen();
    const std::uint32_t flags = applyParentTransform(parentTransform, parentFlags);
    if (m_children.empty()) {
        drawSelf(renderer, parentTransform, flags);
        return;
    }
    m_director->pushMatrix(MatrixStackType::MODEL_VIEW);
    m_director->loadMatrix(MatrixStackType::MODEL_VIEW, m_modelViewTransform);
    sortAllChildren();
    const std::size_t next = visitChildrenBehind(m_children, renderer, flags);
    drawSelf(renderer, parentTransform, flags);
    visitChildrenFrom(m_children, next, renderer, flags);
    m_director->popMatrix(MatrixStackType::MODEL_VIEW);
}

void Label::followScreen() {
    std::vector<std::pair<RefPtr<LabelLetter>, Vec2>> moves;
    m_letters.forEach([&](LabelLetter& letter) { moves.emplace_back(&letter, letter.getMove()); });
    updateContent();
    for (const auto& [letter, way] : moves)
        letter->move(way);
}

void Label::drawSelf(Renderer* renderer, const Mat4& parentTransform, std::uint32_t flags) {
    if (m_utf8Text.empty() || !isVisibleToCurrentCamera())
        return;
    if (m_systemText.isEmpty()) {
        parentTransform.transformVector(m_shadowOffset.width, m_shadowOffset.height, 0, 0, &m_shadowShift);
        draw(renderer, m_modelViewTransform, flags);
        return;
    }
    const Mat4 drawTransform = alignToPixels(m_modelViewTransform, m_contentSize, m_quads.getPictureScale());
    if (drawTransform != m_drawTransform) {
        m_drawTransform = drawTransform;
        flags |= FLAG_TRANSFORM_DIRTY;
    }
    m_systemText.forEachSprite([&](Sprite& sprite) { sprite.visit(renderer, m_drawTransform, flags); });
}

void Label::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    if (m_layout.letters.empty())
        return;
    const Camera* camera = Camera::visitingCamera;
    if (!camera || (flags & FLAG_TRANSFORM_DIRTY) != 0 || camera->isViewProjectionUpdated() ||
        camera != Camera::getDefaultCamera())
        m_insideBounds = renderer->checkVisibility(transform, m_contentSize);
    if (!m_insideBounds)
        return;
    m_letters.forEach([](LabelLetter& letter) { letter.updateTransform(); });

    m_painter.begin(*renderer, m_globalZOrder, flags);
    const Mat4 aligned = alignToPixels(transform, m_contentSize, m_quads.getPictureScale());
    TextMaterial material = m_material;
    material.blendFunc = m_blendFunc;
    if (m_shadowEnabled)
        drawShadow(aligned, material);
    material.textColor = m_textColor;
    material.effectColor = m_effectColor;
    if (m_currentLabelType == LabelType::TTF && m_currLabelEffect == LabelEffect::OUTLINE) {
        m_painter.draw(m_quads.getPages(), material, aligned);
        // Once more without it: the outlines of neighbours must not lie over the letters.
        material.effectColor.a = 0;
    }
    m_painter.draw(m_quads.getPages(), material, aligned);
}

void Label::drawShadow(const Mat4& textTransform, TextMaterial material) {
    Mat4 transform = textTransform;
    transform.m[12] += m_shadowShift.x;
    transform.m[13] += m_shadowShift.y;
    transform.m[14] += m_shadowShift.z;
    material.textColor = material.effectColor = m_shadowColor;
    if (m_currentLabelType == LabelType::TTF) {
        m_painter.draw(m_quads.getPages(), material, transform);
        return;
    }
    // The programs of other fonts know the vertices' colours only.
    const Color3B color(m_shadowColor.r, m_shadowColor.g, m_shadowColor.b);
    m_painter.draw(m_quads.copyPages(getVertexColor(color, m_shadowColor.a)), material, transform);
}

} // namespace engine
