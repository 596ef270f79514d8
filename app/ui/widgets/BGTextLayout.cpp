#include "app/ui/widgets/BGTextLayout.h"

#include "app/foundation/GlobalConfiguration.h"
#include "engine/renderer/Label.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {
constexpr float TEXT_WIDTH = 0.9f; // of the block's
constexpr std::uint8_t OPACITY = 200;
constexpr float PADDING = 20; // above and below together
} // namespace

BGTextLayout* BGTextLayout::createLeft(const Size& size, const std::string& text, float fontSize) {
    return create({.height = 0.8f, .indentation = 0.05f, .margin = 0, .grows = true}, size, text, fontSize);
}

BGTextLayout* BGTextLayout::createCentered(const Size& size, const std::string& text, float fontSize) {
    return create({.height = 0.8f, .indentation = 0, .margin = 4, .grows = true}, size, text, fontSize);
}

BGTextLayout* BGTextLayout::createFullHeight(const Size& size, const std::string& text, float fontSize) {
    return create({.height = 1, .indentation = 0, .margin = 4, .grows = false}, size, text, fontSize);
}

BGTextLayout* BGTextLayout::create(const Style& style, const Size& size, const std::string& text, float fontSize) {
    auto layout = makeRef<BGTextLayout>();
    if (!layout->init())
        return nullptr;
    layout->setContentSize(size);

    const float width = size.width - 2 * PAGE_MARGIN;
    ui::ImageView* background = ui::ImageView::create("res/pub_bu_white.png");
    background->setNineSliceEnabled(true);
    background->setContentSize({width, style.height * size.height});
    background->setColor(LIGHT_GREY);
    background->setOpacity(OPACITY);
    layout->m_background = background;
    layout->addChild(background);

    layout->m_text = ui::Text::create(text, AppFontFile, fontSize);
    layout->m_text->setAnchorPoint({0, 0.5f});
    if (layout->m_text->getContentSize().width > TEXT_WIDTH * width) {
        layout->wrapText(TEXT_WIDTH * width);
        if (style.grows)
            layout->setContentSize({size.width, background->getContentSize().height + PADDING});
    }
    layout->m_text->setPosition(
        Vec2(style.indentation * width + style.margin, background->getContentSize().height / 2));
    background->addChild(layout->m_text);
    background->setPosition(Vec2(size.width / 2, layout->getContentSize().height / 2));
    return layout.autorelease();
}

void BGTextLayout::wrapText(float width) {
    const Label* label =
        Label::createWithTTF(m_text->getString(), m_text->getFontName(), m_text->getFontSize(), Size(width, 0),
                             m_text->getHorizontalAlignment(), m_text->getVerticalAlignment());
    const float height = label ? label->getContentSize().height : 0;
    m_text->setUseRendererSize(false);
    m_text->setLabelDimensions({width, height});
    m_background->setContentSize({m_background->getContentSize().width, height + PADDING});
}
