#include "engine/ui/Text.h"

#include "engine/core/ObjectFactory.h"
#include "engine/platform/FileUtils.h"
#include "engine/renderer/Label.h"

namespace engine::ui {

namespace {

const ObjectFactory::TypeInfo TYPE("Text", []() -> Ref* { return Text::create(); });

} // namespace

Text* Text::create() {
    auto text = makeRef<Text>();
    return text->init() ? text.autorelease() : nullptr;
}

Text* Text::create(const std::string& text, const std::string& fontName, float fontSize) {
    auto widget = makeRef<Text>();
    return widget->init(text, fontName, fontSize) ? widget.autorelease() : nullptr;
}

Text::Text() = default;

Text::~Text() = default;

bool Text::init(const std::string& text, const std::string& fontName, float fontSize) {
    if (!init())
        return false;
    setFont(fontName, fontSize);
    setString(text);
    return true;
}

std::string Text::getDescription() const {
    return "Label";
}

void Text::createRenderers() {
    m_label = Label::create();
    addProtectedChild(m_label, -1, INVALID_TAG);
}

void Text::setString(const std::string& text) {
    if (text != m_label->getString()) {
        m_label->setString(text);
        onLabelChanged();
    }
}

const std::string& Text::getString() const {
    return m_label->getString();
}

void Text::setFont(const std::string& name, float size) {
    m_fontSize = size; // or the font would first be rendered in the old size
    setFontName(name);
    setFontSize(size);
}

void Text::setFontName(const std::string& name) {
    if (FileUtils::getInstance()->fileExists(name)) {
        TTFConfig config = m_label->getTTFConfig();
        config.fontFilePath = name;
        config.fontSize = static_cast<int>(m_fontSize);
        m_label->setTTFConfig(config);
        m_fontKind = FontKind::TRUE_TYPE;
    } else {
        m_label->setSystemFontName(name);
        if (m_fontKind == FontKind::TRUE_TYPE)
            m_label->requestSystemFontRefresh();
        m_fontKind = FontKind::SYSTEM;
    }
    m_fontName = name;
    onLabelChanged();
}

void Text::setFontSize(float size) {
    if (m_fontKind == FontKind::TRUE_TYPE) {
        TTFConfig config = m_label->getTTFConfig();
        config.fontSize = static_cast<int>(size);
        m_label->setTTFConfig(config);
    } else {
        m_label->setSystemFontSize(size);
    }
    m_fontSize = size;
    onLabelChanged();
}

void Text::setTextColor(const Color4B& color) {
    m_label->setTextColor(color);
}

void Text::setLabelDimensions(const Size& dimensions) {
    m_label->setDimensions(dimensions.width, dimensions.height);
    if (!usesRendererSize())
        m_customSize = dimensions;
    onLabelChanged();
}

const Size& Text::getLabelDimensions() const {
    return m_label->getDimensions();
}

void Text::setHorizontalAlignment(TextHAlignment alignment) {
    m_label->setAlignment(alignment, m_label->getVerticalAlignment());
}

TextHAlignment Text::getHorizontalAlignment() const {
    return m_label->getHorizontalAlignment();
}

void Text::setVerticalAlignment(TextVAlignment alignment) {
    m_label->setAlignment(m_label->getHorizontalAlignment(), alignment);
}

TextVAlignment Text::getVerticalAlignment() const {
    return m_label->getVerticalAlignment();
}

void Text::onLabelChanged() {
    applyRendererSize(m_label->getContentSize());
    m_needsRefit = true;
}

void Text::onSizeChanged() {
    Widget::onSizeChanged();
    m_needsRefit = true;
}

void Text::refreshRenderers() {
    if (m_needsRefit) {
        fitLabelToSize();
        m_needsRefit = false;
    }
}

void Text::fitLabelToSize() {
    const auto getRatio = [](float wanted, float natural) { return wanted > 0 && natural > 0 ? wanted / natural : 1; };
    if (usesRendererSize()) {
        m_label->setDimensions(0, 0);
        m_label->setScale(1);
    } else {
        m_label->setDimensions(m_contentSize.width, m_contentSize.height);
        const Size& natural = m_label->getContentSize();
        m_label->setScale(getRatio(m_contentSize.width, natural.width), getRatio(m_contentSize.height, natural.height));
    }
    m_label->setPosition(Vec2(m_contentSize.width / 2, m_contentSize.height / 2));
}

Size Text::getAutoRenderSize() {
    if (usesRendererSize())
        return m_label->getContentSize();
    m_label->setDimensions(0, 0);
    const Size natural = m_label->getContentSize();
    m_label->setDimensions(m_contentSize.width, m_contentSize.height);
    return natural;
}

Node* Text::getRendererNode() {
    return m_label;
}

Size Text::getRendererSize() const {
    return m_label->getContentSize();
}

Widget* Text::createEmptyClone() const {
    return create();
}

void Text::copyOwnProperties(Widget* model) {
    const auto* text = dynamic_cast<Text*>(model);
    if (!text)
        return;
    setFont(text->m_fontName, text->m_fontSize);
    setTextColor(text->m_label->getTextColor());
    setString(text->getString());
    m_label->setAlignment(text->getHorizontalAlignment(), text->getVerticalAlignment());
    setLabelDimensions(text->getLabelDimensions());
    setContentSize(text->getContentSize());
}

} // namespace engine::ui
