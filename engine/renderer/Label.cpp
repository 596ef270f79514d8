#include "engine/renderer/Label.h"

#include "engine/core/Director.h"
#include "engine/core/EventCustom.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerCustom.h"
#include "engine/core/StringUtils.h"
#include "engine/platform/FileUtils.h"
#include "engine/platform/GLView.h"
#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/Camera.h"
#include "engine/renderer/Font.h"
#include "engine/renderer/FontAtlas.h"
#include "engine/renderer/FontAtlasCache.h"
#include "engine/renderer/FontDefinition.h"
#include "engine/renderer/GLProgram.h"
#include "engine/renderer/GLProgramState.h"
#include "engine/renderer/GLStateCache.h"
#include "engine/renderer/LabelLetter.h"
#include "engine/renderer/LabelTextFormatter.h"
#include "engine/renderer/Renderer.h"
#include "engine/renderer/Texture2D.h"
#include "engine/renderer/TextureAtlas.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

namespace {

constexpr const char* DEFAULT_SYSTEM_FONT = "Helvetica";
constexpr float DEFAULT_SYSTEM_FONT_SIZE = 12;

constexpr const char* EVENT_PURGE_FONT_ATLAS = "__engine_PURGE_FONTATLAS";
constexpr const char* EVENT_RESET_FONT_ATLAS = "__engine_RESET_FONTATLAS";

void releaseQuad(LabelLetter& letter) {
    letter.setTextureAtlas(nullptr);
    letter.setAtlasIndex(-1);
}

/// `scale` is how many pixels of the picture make a point.
V3F_C4B_T2F_Quad makeQuad(const Vec2& topLeft, const LetterDefinition& picture, const Texture2D& texture, float scale,
                          const Color4B& color) {
    const auto vertex = [&](float x, float y) {
        return V3F_C4B_T2F{Vec3(topLeft.x + x / scale, topLeft.y - y / scale, 0),
                           color,
                           {(picture.u + x) / static_cast<float>(texture.getPixelsWide()),
                            (picture.v + y) / static_cast<float>(texture.getPixelsHigh())}};
    };
    const float width = picture.width;
    const float height = picture.height;
    return {vertex(0, 0), vertex(0, height), vertex(width, 0), vertex(width, height)};
}

/// Whether one scale can stand for another without being seen.
bool isNearly(float scale, float other) {
    return std::abs(scale / other - 1) < 0.005f;
}

/// Pixels in a point of the design.
float getScreenScale() {
    const GLView* view = Director::getInstance()->getOpenGLView();
    return view ? view->getScaleX() : 1;
}

void setColorUniform(GLProgram& program, int location, const Color4B& color) {
    program.setUniform4f(location, color.r / 255.0f, color.g / 255.0f, color.b / 255.0f, color.a / 255.0f);
}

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
      m_hAlignment(hAlignment),
      m_vAlignment(vAlignment) {
    Node::setAnchorPoint(Vec2(0.5f, 0.5f));
    m_customCommand.func = [this] { onDraw(); };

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
    for (const auto& [index, letter] : m_letters)
        releaseQuad(*letter);
}

void Label::reset() {
    removeAllChildrenWithCleanup(true);
    dropFontAtlas();
    m_textSprite = nullptr;
    m_shadowNode = nullptr;

    m_currentLabelType = LabelType::STRING_TEXTURE;
    m_utf8Text.clear();
    m_fontConfig = {};
    m_bmFontPath.clear();
    m_systemFont = DEFAULT_SYSTEM_FONT;
    m_systemFontSize = DEFAULT_SYSTEM_FONT_SIZE;
    m_hAlignment = TextHAlignment::LEFT;
    m_vAlignment = TextVAlignment::TOP;
    m_labelDimensions = Size();

    m_currLabelEffect = LabelEffect::NORMAL;
    m_textColor = Color4B::WHITE;
    m_effectColor = Color4B::BLACK;
    m_outlineSize = 0;
    m_shadowEnabled = false;
    m_opacityModifyRGB = false;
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
    m_commonLineHeight = m_fontAtlas->getLineHeight();
    m_contentDirty = true;
    if (type != LabelType::TTF) {
        m_currLabelEffect = LabelEffect::NORMAL;
        updateShaderProgram();
    }
    return true;
}

void Label::dropFontAtlas() {
    dropPages();
    m_lettersInfo.clear();
    m_pictureAtlas = nullptr;
    m_fontAtlas = nullptr;
}

void Label::dropPages() {
    for (const auto& [index, letter] : m_letters)
        releaseQuad(*letter);
    m_pages.clear();
}

void Label::onFontAtlasPurged(const EventCustom& event) {
    if (m_currentLabelType != LabelType::TTF || !m_fontAtlas || event.getUserData() != m_fontAtlas.get())
        return;
    m_purgedFontAtlas = m_fontAtlas.get();
    dropFontAtlas();
    for (const auto& [index, letter] : m_letters)
        letter->setTexture(nullptr);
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
    if (width != m_labelDimensions.width || height != m_labelDimensions.height) {
        m_labelDimensions = Size(width, height);
        m_contentDirty = true;
    }
}

void Label::setAlignment(TextHAlignment hAlignment, TextVAlignment vAlignment) {
    if (m_hAlignment != hAlignment || m_vAlignment != vAlignment) {
        m_hAlignment = hAlignment;
        m_vAlignment = vAlignment;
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
    m_textSprite = nullptr;
    m_shadowNode = nullptr;
    if (m_fontAtlas) {
        StringUtils::utf8ToUtf16(m_utf8Text, m_utf16Text);
        m_horizontalKernings = m_fontAtlas->getFont()->getHorizontalKerningForTextUTF16(m_utf16Text);
        alignText();
    } else {
        createTextSprite();
    }
}

void Label::alignText() {
    if (m_utf16Text.empty()) {
        m_lettersInfo.clear();
        setContentSize(Size());
    } else {
        m_fontAtlas->prepareLetterDefinitions(m_utf16Text);
        choosePictures();
        m_pictureAtlas->prepareLetterDefinitions(m_utf16Text);
        addPages();
        if (m_labelDimensions.width > 0)
            LabelTextFormatter::multilineTextWrapByWord(this);
        else
            LabelTextFormatter::multilineTextWrapByChar(this);
        computeAlignmentOffset();
    }
    updateQuads();
    updateLetterSprites();
}

bool Label::arePicturesStale() const {
    return m_pictureAtlas && m_screenScale != getScreenScale();
}

void Label::choosePictures() {
    m_screenScale = getScreenScale();
    m_pictureScale = m_director->getContentScaleFactor();
    RefPtr<FontAtlas> pictures = m_fontAtlas;
    const float zoom = m_screenScale / m_pictureScale;
    // Distance fields bear any scale, and the pictures of other fonts are what they are.
    if (m_currentLabelType == LabelType::TTF && !m_fontConfig.distanceFieldEnabled && !isNearly(zoom, 1)) {
        const auto resize = [zoom](int size) { return std::max(static_cast<int>(std::lround(size * zoom)), 1); };
        TTFConfig config = m_fontConfig;
        config.fontSize = resize(config.fontSize);
        config.outlineSize = config.outlineSize > 0 ? resize(config.outlineSize) : 0;
        if (RefPtr<FontAtlas> resized = FontAtlasCache::getFontAtlasTTF(config)) {
            pictures = std::move(resized);
            m_pictureScale = m_screenScale;
        }
    }
    if (m_pictureAtlas != pictures) {
        dropPages();
        m_pictureAtlas = std::move(pictures);
    }
}

void Label::addPages() {
    while (std::ssize(m_pages) < m_pictureAtlas->getPageCount()) {
        Texture2D* texture = m_pictureAtlas->getTexture(static_cast<int>(m_pages.size()));
        auto page = makeRef<TextureAtlas>();
        page->initWithTexture(texture, 0);
        m_pages.push_back(std::move(page));
        m_opacityModifyRGB = texture->hasPremultipliedAlpha();
        m_blendFunc = m_opacityModifyRGB ? BlendFunc::ALPHA_PREMULTIPLIED : BlendFunc::ALPHA_NON_PREMULTIPLIED;
    }
}

void Label::computeAlignmentOffset() {
    const float freeShare = static_cast<float>(m_hAlignment) / 2; // of each line's free room, on its left
    m_linesOffsetX.clear();
    for (const float lineWidth : m_linesWidth)
        m_linesOffsetX.push_back((m_contentSize.width - lineWidth) * freeShare);
    const float freeBelow = 1 - static_cast<float>(m_vAlignment) / 2;
    m_letterOffsetY = m_textDesiredHeight + (m_contentSize.height - m_textDesiredHeight) * freeBelow;
}

void Label::updateQuads() {
    const auto length = std::ssize(m_lettersInfo);
    for (const RefPtr<TextureAtlas>& page : m_pages) {
        page->removeAllQuads();
        if (page->getCapacity() < length)
            page->resizeCapacity(length + length / 3); // room for a text that grows
    }
    const Color4B color = getVertexColor(m_displayedColor, m_displayedOpacity);
    for (std::ptrdiff_t index = 0; index < length; ++index) {
        LetterInfo& info = m_lettersInfo[index];
        LetterDefinition letter;
        LetterDefinition picture;
        if (!info.valid || !m_fontAtlas->getLetterDefinitionForChar(m_utf16Text[index], letter) ||
            !m_pictureAtlas->getLetterDefinitionForChar(m_utf16Text[index], picture))
            continue;
        Vec2 position = getPicturePosition(info, letter, picture);
        if (m_labelDimensions.height > 0)
            cutToBox(picture, position.y);
        if (picture.width <= 0 || picture.height <= 0)
            continue;
        TextureAtlas& page = *m_pages[picture.textureId];
        if (page.getTotalQuads() < page.getCapacity()) { // else there was no memory
            info.page = picture.textureId;
            info.atlasIndex = page.getTotalQuads();
            const V3F_C4B_T2F_Quad quad = makeQuad(position, picture, *page.getTexture(), m_pictureScale, color);
            page.updateQuad(&quad, info.atlasIndex);
        }
    }
}

Vec2 Label::getPicturePosition(const LetterInfo& info, const LetterDefinition& letter,
                               const LetterDefinition& picture) const {
    // The pen and the line's top go to whole pixels: between them every letter would be blurred.
    const auto toPixel = [this](float points) { return std::ceil(points * m_pictureScale - 0.5f); };
    const float scale = m_director->getContentScaleFactor();
    const float penX = info.positionX - letter.offsetX / scale + m_linesOffsetX[info.lineIndex];
    const float lineTop = info.positionY + letter.offsetY / scale + m_letterOffsetY;
    return Vec2(toPixel(penX) + picture.offsetX, toPixel(lineTop) - picture.offsetY) / m_pictureScale;
}

void Label::cutToBox(LetterDefinition& picture, float& top) const {
    const float bottom = top - picture.height / m_pictureScale;
    if (top > m_tailoredTopY) {
        const float excess = (top - m_tailoredTopY) * m_pictureScale;
        picture.v += excess;
        picture.height -= excess;
        top = m_tailoredTopY;
    }
    if (bottom < m_tailoredBottomY)
        picture.height = std::max(top - m_tailoredBottomY, 0.0f) * m_pictureScale;
}

// Letters

Sprite* Label::getLetter(int letterIndex) {
    if (m_contentDirty)
        updateContent();
    if (letterIndex < 0 || letterIndex >= std::ssize(m_lettersInfo) || !m_lettersInfo[letterIndex].valid)
        return nullptr;
    if (const auto found = m_letters.find(letterIndex); found != m_letters.end())
        return found->second.get();
    LabelLetter* letter = LabelLetter::create();
    letter->setVisible(false); // only the label's own drawing shows it
    letter->updateDisplayedColor(m_displayedColor);
    letter->updateDisplayedOpacity(m_displayedOpacity);
    placeLetterSprite(*letter, letterIndex);
    addChild(letter);
    m_letters.emplace(letterIndex, letter);
    return letter;
}

void Label::placeLetterSprite(LabelLetter& letter, int letterIndex) {
    const LetterInfo& info = m_lettersInfo[letterIndex];
    if (info.atlasIndex == -1)
        releaseQuad(letter);
    else
        letter.takeQuad(*m_pages[info.page], info.atlasIndex);
}

void Label::updateLetterSprites() {
    std::vector<RefPtr<LabelLetter>> superfluous;
    for (const auto& [index, letter] : m_letters)
        if (index < std::ssize(m_lettersInfo))
            placeLetterSprite(*letter, index);
        else
            superfluous.push_back(letter);
    for (const RefPtr<LabelLetter>& letter : superfluous)
        removeChild(letter);
}

void Label::removeChild(Node* child, bool cleanup) {
    std::erase_if(m_letters, [child](const auto& entry) {
        const bool leaves = entry.second.get() == child;
        if (leaves)
            releaseQuad(*entry.second);
        return leaves;
    });
    Node::removeChild(child, cleanup);
}

void Label::removeAllChildrenWithCleanup(bool cleanup) {
    for (const auto& [index, letter] : m_letters)
        releaseQuad(*letter);
    m_letters.clear();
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

void Label::paintQuads(const Color4B& color) {
    for (const RefPtr<TextureAtlas>& page : m_pages) {
        V3F_C4B_T2F_Quad* quads = page->getQuads();
        std::for_each_n(quads, page->getTotalQuads(), [&color](V3F_C4B_T2F_Quad& quad) {
            quad.tl.colors = quad.bl.colors = quad.tr.colors = quad.br.colors = color;
        });
    }
}

void Label::updateColor() {
    paintQuads(getVertexColor(m_displayedColor, m_displayedOpacity));
    for (const auto& [index, letter] : m_letters)
        letter->setDirty(true); // has a colour of its own
}

void Label::updateDisplayedColor(const Color3B& parentColor) {
    Node::updateDisplayedColor(parentColor);
    forTextSprites([&](Sprite& sprite) { sprite.updateDisplayedColor(m_displayedColor); });
    for (const auto& [index, letter] : m_letters)
        letter->updateDisplayedColor(m_displayedColor);
}

void Label::updateDisplayedOpacity(std::uint8_t parentOpacity) {
    Node::updateDisplayedOpacity(parentOpacity);
    forTextSprites([&](Sprite& sprite) { sprite.updateDisplayedOpacity(m_displayedOpacity); });
    for (const auto& [index, letter] : m_letters)
        letter->updateDisplayedOpacity(m_displayedOpacity);
}

void Label::setOpacityModifyRGB(bool modify) {
    if (m_opacityModifyRGB != modify) {
        m_opacityModifyRGB = modify;
        updateColor();
    }
}

void Label::setBlendFunc(const BlendFunc& blendFunc) {
    m_blendFunc = blendFunc;
    m_blendFuncDirty = true;
    forTextSprites([&](Sprite& sprite) { sprite.setBlendFunc(blendFunc); });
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
    if (m_fontAtlas)
        updateShaderProgram();
    else if (m_shadowNode && sameColor)
        m_shadowNode->setPosition(m_shadowOffset.width, m_shadowOffset.height);
    else if (m_textSprite && !m_contentDirty)
        createShadowSprite();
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
        m_shadowNode = nullptr;
        updateShaderProgram();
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
        // With a shadow the label draws itself; else the renderer moves its quads into eye space.
        key = m_shadowEnabled ? BuiltInProgram::POSITION_TEXTURE_COLOR : BuiltInProgram::POSITION_TEXTURE_COLOR_NO_MVP;
    } else if (m_currLabelEffect == LabelEffect::OUTLINE) {
        key = BuiltInProgram::LABEL_OUTLINE;
    } else if (m_currLabelEffect == LabelEffect::GLOW) {
        key = BuiltInProgram::LABEL_DISTANCE_FIELD_GLOW;
    } else {
        key = m_fontConfig.distanceFieldEnabled ? BuiltInProgram::LABEL_DISTANCE_FIELD_NORMAL
                                                : BuiltInProgram::LABEL_NORMAL;
    }
    setGLProgramState(GLProgramState::getForProgramName(key));
    const GLProgram* program = getGLProgram();
    m_uniformTextColor = program->getUniformLocation("u_textColor");
    m_uniformEffectColor = program->getUniformLocation("u_effectColor");
}

// System fonts

FontDefinition Label::getFontDefinition() const {
    FontDefinition definition;
    definition.fontName = m_systemFont;
    definition.fontSize = static_cast<int>(m_systemFontSize);
    definition.alignment = m_hAlignment;
    definition.verticalAlignment = m_vAlignment;
    definition.dimensions = m_labelDimensions;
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

void Label::createTextSprite() {
    if (const RefPtr<Texture2D> texture = drawText(getFontDefinition())) {
        m_textSprite = createSprite(texture);
        setContentSize(m_textSprite->getContentSize());
    } else {
        setContentSize(Size());
    }
    if (m_textSprite && m_shadowEnabled)
        createShadowSprite();
}

void Label::createShadowSprite() {
    FontDefinition definition = getFontDefinition();
    const Color3B color(m_shadowColor.r, m_shadowColor.g, m_shadowColor.b);
    RefPtr<Texture2D> texture = m_textSprite->getTexture();
    if (definition.stroke.enabled || m_textColor != m_shadowColor) {
        definition.fillColor = definition.stroke.color = color;
        definition.fillAlpha = definition.stroke.alpha = m_shadowColor.a;
        texture = drawText(definition);
    }
    m_shadowNode = texture ? createSprite(texture) : nullptr;
    if (m_shadowNode)
        m_shadowNode->setPosition(m_shadowOffset.width, m_shadowOffset.height);
}

RefPtr<Texture2D> Label::drawText(const FontDefinition& definition) const {
    auto texture = makeRef<Texture2D>();
    return texture->initWithString(m_utf8Text.c_str(), definition) ? texture : nullptr;
}

RefPtr<Sprite> Label::createSprite(Texture2D* texture) const {
    RefPtr<Sprite> sprite = Sprite::createWithTexture(texture);
    sprite->setAnchorPoint(Vec2());
    sprite->setCameraMask(m_cameraMask);
    sprite->setGlobalZOrder(m_globalZOrder);
    if (m_blendFuncDirty)
        sprite->setBlendFunc(m_blendFunc);
    sprite->updateDisplayedColor(m_displayedColor);
    sprite->updateDisplayedOpacity(m_displayedOpacity);
    return sprite;
}

void Label::setGlobalZOrder(float globalZOrder) {
    Node::setGlobalZOrder(globalZOrder);
    forTextSprites([&](Sprite& sprite) { sprite.setGlobalZOrder(globalZOrder); });
}

void Label::setCameraMask(unsigned short mask, bool applyToChildren) {
    Node::setCameraMask(mask, applyToChildren);
    forTextSprites([&](Sprite& sprite) { sprite.setCameraMask(mask, applyToChildren); });
}

// Drawing

void Label::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t parentFlags) {
    if (!m_visible || (m_utf8Text.empty() && m_children.empty()))
        return;
    if (m_contentDirty || arePicturesStale())
        updateContent();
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

void Label::drawSelf(Renderer* renderer, const Mat4& parentTransform, std::uint32_t flags) {
    if (m_utf8Text.empty() || !isVisibleToCurrentCamera())
        return;
    if (!m_textSprite) {
        parentTransform.transformVector(m_shadowOffset.width, m_shadowOffset.height, 0, 0, &m_shadowShift);
        draw(renderer, m_modelViewTransform, flags);
        return;
    }
    const Mat4 drawTransform = alignToPixels(m_modelViewTransform);
    if (drawTransform != m_drawTransform) {
        m_drawTransform = drawTransform;
        flags |= FLAG_TRANSFORM_DIRTY;
    }
    forTextSprites([&](Sprite& sprite) { sprite.visit(renderer, m_drawTransform, flags); });
}

void Label::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    if (m_lettersInfo.empty())
        return;
    const Camera* camera = Camera::visitingCamera;
    if (!camera || (flags & FLAG_TRANSFORM_DIRTY) != 0 || camera->isViewProjectionUpdated() ||
        camera != Camera::getDefaultCamera())
        m_insideBounds = renderer->checkVisibility(transform, m_contentSize);
    if (!m_insideBounds)
        return;
    for (const auto& [index, letter] : m_letters)
        letter->updateTransform();
    m_drawTransform = alignToPixels(transform);
    if (m_currentLabelType == LabelType::TTF || m_shadowEnabled) {
        m_customCommand.init(m_globalZOrder, transform, flags);
        renderer->addCommand(&m_customCommand);
        return;
    }
    // Bitmap fonts and character maps have a single page.
    TextureAtlas& page = *m_pages.front();
    m_quadCommand.init(m_globalZOrder, page.getTexture()->getName(), getGLProgramState(), m_blendFunc, page.getQuads(),
                       page.getTotalQuads(), m_drawTransform, flags);
    renderer->addCommand(&m_quadCommand);
}

Mat4 Label::alignToPixels(const Mat4& modelView) const {
    const Viewport& viewport = Camera::defaultViewport;
    const Mat4 toClip = m_director->getMatrix(MatrixStackType::PROJECTION) * modelView;
    const float* clip = toClip.m;
    const float depth = clip[15];
    const bool upright = clip[1] == 0 && clip[4] == 0 && clip[3] == 0 && clip[7] == 0 && depth > 0;
    if (!upright || modelView.m[0] == 0 || modelView.m[5] == 0)
        return modelView;

    Mat4 aligned = modelView;
    const auto align = [&](int axis, float viewportStart, float viewportLength, float size) {
        const float scale = clip[axis * 5] / depth * viewportLength / 2; // pixels in a point
        if (!isNearly(scale, m_pictureScale))
            return false;
        // The perspective makes everything a little larger than the pictures are. Taking that back about the middle of
        // the text keeps its place.
        const float start = viewportStart + (clip[12 + axis] / depth + 1) * viewportLength / 2;
        const float target = std::round(start + size / 2 * (scale - m_pictureScale));
        const float pixelsPerUnit = scale / modelView.m[axis * 5];
        aligned.m[axis * 5] *= m_pictureScale / scale;
        aligned.m[12 + axis] += (target - start) / pixelsPerUnit;
        return true;
    };
    const bool natural = align(0, viewport.left, viewport.width, m_contentSize.width) &&
                         align(1, viewport.bottom, viewport.height, m_contentSize.height);
    return natural ? aligned : modelView;
}

void Label::onDraw() {
    GLProgram& program = *getGLProgram();
    program.use();
    GLStateCache::blendFunc(m_blendFunc.src, m_blendFunc.dst);
    if (m_shadowEnabled)
        drawShadow();
    program.setUniformsForBuiltins(m_drawTransform);
    if (m_currentLabelType == LabelType::TTF) {
        Color4B effectColor = m_effectColor;
        setColorUniform(program, m_uniformTextColor, m_textColor);
        setColorUniform(program, m_uniformEffectColor, effectColor);
        if (m_currLabelEffect == LabelEffect::OUTLINE) {
            drawPages();
            // Once more without it: the outlines of neighbours must not lie over the letters.
            effectColor.a = 0;
            setColorUniform(program, m_uniformEffectColor, effectColor);
        }
    }
    drawPages();
}

void Label::drawShadow() {
    GLProgram& program = *getGLProgram();
    Mat4 transform = m_drawTransform;
    transform.m[12] += m_shadowShift.x;
    transform.m[13] += m_shadowShift.y;
    transform.m[14] += m_shadowShift.z;
    program.setUniformsForBuiltins(transform);
    if (m_currentLabelType == LabelType::TTF) {
        setColorUniform(program, m_uniformTextColor, m_shadowColor);
        setColorUniform(program, m_uniformEffectColor, m_shadowColor);
        drawPages();
        return;
    }
    // These programs know the vertices' colours only.
    paintQuads(getVertexColor(Color3B(m_shadowColor.r, m_shadowColor.g, m_shadowColor.b), m_shadowColor.a));
    drawPages();
    updateColor();
    for (const auto& [index, letter] : m_letters)
        letter->updateTransform();
}

void Label::drawPages() {
    for (const RefPtr<TextureAtlas>& page : m_pages)
        page->drawQuads();
}

} // namespace engine
