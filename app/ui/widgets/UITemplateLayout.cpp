#include "app/ui/widgets/UITemplateLayout.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/CustomText.h"
#include "app/ui/widgets/LayoutHelpers.h"

using namespace engine;

namespace {

constexpr float WRAP_WIDTH = 0.9f; // of the template's
constexpr float TEXT_LEFT = 0.05f;
constexpr Vec2 MIDDLE{0.5f, 0.5f};
constexpr Vec2 LEFT_MIDDLE{0, 0.5f};

} // namespace

UITemplateLayout* UITemplateLayout::create() {
    auto layout = makeRef<UITemplateLayout>();
    return layout->init() ? layout.autorelease() : nullptr;
}

UITemplateLayout* UITemplateLayout::createSeparator(float width) {
    return createLine({width, 1}, Color3B::WHITE, 100, PAGE_MARGIN);
}

UITemplateLayout* UITemplateLayout::createLine(const Size& size, const Color3B& color, std::uint8_t opacity,
                                               int margin) {
    UITemplateLayout* layout = create();
    if (!layout)
        return nullptr;
    layout->setContentSize(size);
    const auto inset = static_cast<float>(margin);
    ui::Layout* line = createLayoutWithSize({size.width - 2 * inset, size.height});
    line->setBackgroundColorType(BackgroundColorType::SOLID);
    line->setBackgroundColor(color);
    line->setBackgroundOpacity(opacity);
    line->setPosition(Vec2(inset, 0));
    layout->addChild(line);
    return layout;
}

UITemplateLayout* UITemplateLayout::createColorBlock(const Size& size, const Color3B& color, std::uint8_t opacity) {
    UITemplateLayout* layout = create();
    if (!layout)
        return nullptr;
    layout->setContentSize(size);
    layout->setAnchorPoint(LEFT_MIDDLE);
    layout->setBackgroundColorType(BackgroundColorType::SOLID);
    layout->setBackgroundColor(color);
    layout->setBackgroundOpacity(opacity);
    return layout;
}

void UITemplateLayout::loadTitle(const Size& size, const std::string& text) {
    m_title = loadCentered(size, text, static_cast<int>(LargeFontSize), size.width - 2 * PAGE_MARGIN);
}

void UITemplateLayout::loadSmallTitle(const Size& size, const std::string& text) {
    m_title = loadCentered(size, text, static_cast<int>(SmallFontSize), WRAP_WIDTH * size.width);
}

void UITemplateLayout::loadLeftText(const Size& size, const std::string& text) {
    m_leftText = loadText(size, text, static_cast<int>(size.height), LEFT_MIDDLE, TEXT_LEFT * size.width,
                          WRAP_WIDTH * size.width);
}

void UITemplateLayout::loadLeftTextAtMargin(const Size& size, const std::string& text) {
    m_leftText =
        loadText(size, text, static_cast<int>(size.height), LEFT_MIDDLE, PAGE_MARGIN, size.width - 2 * PAGE_MARGIN);
}

void UITemplateLayout::loadMarginText(const Size& size, const std::string& text) {
    m_leftText = loadText(size, text, static_cast<int>(size.height), LEFT_MIDDLE, PAGE_MARGIN, WRAP_WIDTH * size.width);
}

void UITemplateLayout::loadWrappedLeftText(const Size& size, const std::string& text) {
    m_leftText = loadText(size, text, static_cast<int>(size.height), LEFT_MIDDLE, TEXT_LEFT * size.width, -1);
}

void UITemplateLayout::loadSmallLeftText(const Size& size, const std::string& text) {
    m_leftText = loadText(size, text, static_cast<int>(SmallFontSize), LEFT_MIDDLE, TEXT_LEFT * size.width,
                          WRAP_WIDTH * size.width);
}

CustomText* UITemplateLayout::loadText(const Size& size, const std::string& text, int fontSize, const Vec2& anchor,
                                       float x, float widthLimit) {
    setContentSize(size);
    setAnchorPoint(Vec2());
    CustomText* label = CustomText::create(text, AppFontFile, fontSize);
    label->setAnchorPoint(anchor);
    label->setTextColor(Color4B::WHITE);
    if (label->getContentSize().width > widthLimit) {
        label->setUseRendererSize(false);
        label->setAutoHeight(true);
        label->setLabelDimensions({WRAP_WIDTH * size.width, 0});
        setContentSize({size.width, label->getContentSize().height});
    }
    label->setPosition(Vec2(x, m_contentSize.height / 2));
    addChild(label);
    return label;
}

CustomText* UITemplateLayout::loadCentered(const Size& size, const std::string& text, int fontSize, float widthLimit) {
    CustomText* label = loadText(size, text, fontSize, MIDDLE, size.width / 2, widthLimit);
    label->setHorizontalAlignment(TextHAlignment::CENTER);
    label->setVerticalAlignment(TextVAlignment::CENTER);
    return label;
}

void UITemplateLayout::setLeftText(const std::string& text) {
    if (m_leftText)
        m_leftText->setString(text);
}

void UITemplateLayout::setLeftTextFontSize(int size) {
    if (m_leftText)
        m_leftText->setFontSize(size);
}

void UITemplateLayout::setTitleColor(const Color3B& color) {
    if (m_title)
        m_title->setColor(color);
}

void UITemplateLayout::setTitleFontSize(int size) {
    if (m_title)
        m_title->setFontSize(size);
}
