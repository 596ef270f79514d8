#include "engine/ui/Button.h"

#include "engine/core/ObjectFactory.h"
#include "engine/platform/FileUtils.h"
#include "engine/renderer/Label.h"
#include "engine/ui/Scale9Sprite.h"

#include <algorithm>

namespace engine::ui {

namespace {

const ObjectFactory::TypeInfo TYPE("Button", []() -> Ref* { return Button::create(); });

bool isBitmapFont(std::string fileName) {
    std::transform(fileName.begin(), fileName.end(), fileName.begin(),
                   [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; });
    return fileName.find(".fnt") != std::string::npos;
}

} // namespace

Button* Button::create() {
    auto button = makeRef<Button>();
    return button->init() ? button.autorelease() : nullptr;
}

Button* Button::create(const std::string& normal, const std::string& pressed, const std::string& disabled,
                       TextureSource source) {
    auto button = makeRef<Button>();
    return button->init(normal, pressed, disabled, source) ? button.autorelease() : nullptr;
}

Button::Button() {
    Widget::setTouchEnabled(true);
}

Button::~Button() = default;

bool Button::init(const std::string& normal, const std::string& pressed, const std::string& disabled,
                  TextureSource source) {
    if (!init())
        return false;
    loadImages(normal, pressed, disabled, source);
    return true;
}

std::string Button::getDescription() const {
    return "Button";
}

void Button::createRenderers() {
    addPicture(m_normal, -2);
    addPicture(m_pressedPicture, -2);
    addPicture(m_disabledPicture, -2);
}

// Pictures

void Button::loadImages(const std::string& normal, const std::string& pressed, const std::string& disabled,
                        TextureSource source) {
    loadNormalImage(normal, source);
    loadPressedImage(pressed, source);
    loadDisabledImage(disabled, source);
}

void Button::loadNormalImage(const std::string& name, TextureSource source) {
    if (loadPicture(m_normal, name, source))
        setContentSize(m_normal.size);
}

void Button::loadPressedImage(const std::string& name, TextureSource source) {
    loadPicture(m_pressedPicture, name, source);
}

void Button::loadDisabledImage(const std::string& name, TextureSource source) {
    loadPicture(m_disabledPicture, name, source);
}

void Button::setNormalInsets(const Rect& insets) {
    setPictureInsets(m_normal, insets);
}

void Button::setPressedInsets(const Rect& insets) {
    setPictureInsets(m_pressedPicture, insets);
}

void Button::setDisabledInsets(const Rect& insets) {
    setPictureInsets(m_disabledPicture, insets);
}

void Button::setNineSliceEnabled(bool enabled) {
    NineSliceWidget::setNineSliceEnabled(enabled);
    setActiveLook(hasActiveLook()); // ends a pressed look
}

// Looks

void Button::onPressStateNormal() {
    showOnly(m_normal);
    m_normal.renderer->setState(Scale9Sprite::State::NORMAL);
    zoomBy(0);
}

void Button::onPressStatePressed() {
    m_normal.renderer->setState(Scale9Sprite::State::NORMAL);
    if (m_pressedPicture.loaded) {
        showOnly(m_pressedPicture);
    } else {
        showOnly(m_normal);
        zoomBy(m_pressedZoom);
    }
}

void Button::onPressStateDisabled() {
    showOnly(m_disabledPicture.loaded ? m_disabledPicture : m_normal);
    m_normal.renderer->setState(Scale9Sprite::State::GRAY);
    zoomBy(0);
}

void Button::showOnly(const Picture& shown) {
    for (const Picture* picture : {&m_normal, &m_pressedPicture, &m_disabledPicture})
        picture->renderer->setVisible(picture == &shown);
}

void Button::zoomBy(float zoom) {
    m_normal.renderer->stopAllActions();
    m_normal.renderer->setScale(m_normal.scale.x + zoom, m_normal.scale.y + zoom);
    if (m_title) {
        m_title->stopAllActions();
        m_title->setScale(1 + zoom);
    }
}

// Title

Label& Button::title() {
    if (!m_title) {
        m_title = Label::create();
        m_title->setAnchorPoint(Vec2(0.5f, 0.5f));
        m_title->setPosition(Vec2(m_contentSize.width / 2, m_contentSize.height / 2));
        addProtectedChild(m_title, -1, INVALID_TAG);
    }
    return *m_title;
}

void Button::setTitleText(const std::string& text) {
    if (text != (m_title ? m_title->getString() : std::string())) {
        title().setString(text);
        setTitleFontSize(static_cast<float>(m_titleFontSize));
        refreshContentSize();
    }
}

void Button::setTitleFontSize(float size) {
    Label& label = title();
    m_titleFontSize = static_cast<int>(size);
    if (m_titleFontKind == TitleFontKind::BM_FONT)
        return;
    if (m_titleFontKind == TitleFontKind::TRUE_TYPE) {
        TTFConfig config = label.getTTFConfig();
        config.fontSize = m_titleFontSize;
        label.setTTFConfig(config);
    } else {
        label.setSystemFontSize(static_cast<float>(m_titleFontSize));
    }
    refreshContentSize();
}

void Button::setTitleFontName(const std::string& name) {
    Label& label = title();
    if (!FileUtils::getInstance()->fileExists(name)) {
        label.setSystemFontName(name);
        if (m_titleFontKind == TitleFontKind::TRUE_TYPE)
            label.requestSystemFontRefresh();
        label.setSystemFontSize(static_cast<float>(m_titleFontSize));
        m_titleFontKind = TitleFontKind::SYSTEM;
    } else if (isBitmapFont(name)) {
        label.setBMFontFilePath(name);
        m_titleFontKind = TitleFontKind::BM_FONT;
    } else {
        TTFConfig config = label.getTTFConfig();
        config.fontFilePath = name;
        config.fontSize = m_titleFontSize;
        label.setTTFConfig(config);
        m_titleFontKind = TitleFontKind::TRUE_TYPE;
    }
    refreshContentSize();
}

std::string Button::getTitleFontName() const {
    if (!m_title)
        return {};
    switch (m_titleFontKind) {
    case TitleFontKind::TRUE_TYPE:
        return m_title->getTTFConfig().fontFilePath;
    case TitleFontKind::BM_FONT:
        return m_title->getBMFontFilePath();
    case TitleFontKind::SYSTEM:
        break;
    }
    return m_title->getSystemFontName();
}

void Button::setTitleColor(const Color3B& color) {
    title().setTextColor(Color4B(color.r, color.g, color.b, 255));
}

// Size

void Button::refreshContentSize() {
    if (usesRendererSize())
        setContentSize(getRendererSize());
}

void Button::onSizeChanged() {
    NineSliceWidget::onSizeChanged();
    if (m_title)
        m_title->setPosition(Vec2(m_contentSize.width / 2, m_contentSize.height / 2));
}

Size Button::getNormalSize() const {
    const Size titleSize = m_title ? m_title->getContentSize() : Size();
    const Size& pictureSize = m_normal.renderer->getContentSize();
    return {std::max(titleSize.width, pictureSize.width), std::max(titleSize.height, pictureSize.height)};
}

Size Button::getRendererSize() const {
    const bool onlyTitle = m_title && !m_normal.loaded && !m_title->getString().empty();
    return onlyTitle ? m_title->getContentSize() : m_normal.size;
}

Node* Button::getRendererNode() {
    if (!hasActiveLook())
        return m_disabledPicture.renderer;
    switch (m_pressState) {
    case PressState::NORMAL:
        return m_normal.renderer;
    case PressState::PRESSED:
        return m_pressedPicture.renderer;
    case PressState::NONE:
        break;
    }
    return nullptr;
}

// Copies

Widget* Button::createEmptyClone() const {
    return create();
}

void Button::copyOwnProperties(Widget* model) {
    const auto* button = dynamic_cast<Button*>(model);
    if (!button)
        return;
    copyPictures(*button);
    if (const Label* label = button->m_title) {
        setTitleText(label->getString());
        setTitleFontName(button->getTitleFontName());
        setTitleFontSize(static_cast<float>(button->m_titleFontSize));
        const Color4B& color = label->getTextColor();
        setTitleColor(Color3B(color.r, color.g, color.b));
    }
    m_pressedZoom = button->m_pressedZoom;
}

} // namespace engine::ui
