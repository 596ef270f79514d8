#include "app/ui/widgets/ListItemLayout.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {
constexpr Color3B HIGHLIGHT{166, 166, 166};
constexpr std::uint8_t HIGHLIGHT_OPACITY = 70;
constexpr float TITLE_GAP = 20; // at least, before the value
} // namespace

RefPtr<ListItemLayout> ListItemLayout::createWithSize(const Size& size) {
    auto item = makeRef<ListItemLayout>();
    if (!item->init())
        return nullptr;
    item->setContentSize(size);
    item->setBackgroundColorType(BackgroundColorType::SOLID);
    item->setBackgroundColor(HIGHLIGHT);
    item->setBackgroundOpacity(0);
    return item;
}

ListItemLayout* ListItemLayout::createIconItem(const Size& size, const std::string& icon, const std::string& value) {
    auto item = createWithSize(size);
    if (!item)
        return nullptr;
    ui::ImageView* image = ui::ImageView::create(icon);
    image->setAnchorPoint({0, 0.5f});
    image->setPosition(Vec2(PAGE_MARGIN, size.height / 2));
    item->addChild(image);
    item->m_valueText = item->addText({}, LargeFontSize, 0, image->getRightEdge() + 5);
    item->m_valueWidth = size.width - 2.5f * PAGE_MARGIN - item->m_valueText->getPositionX();
    item->addArrow();
    item->addSeparator();
    item->setValueText(value);
    return item.autorelease();
}

ListItemLayout* ListItemLayout::createArrowItem(const Size& size, const std::string& title, const std::string& value) {
    ListItemLayout* item = createTextItem(size, title, value);
    if (item)
        item->addArrow();
    return item;
}

ListItemLayout* ListItemLayout::createTextItem(const Size& size, const std::string& title, const std::string& value) {
    auto item = createWithSize(size);
    if (!item)
        return nullptr;
    const ui::Text* titleText = item->addText(title, LargeFontSize, 0, PAGE_MARGIN);
    item->m_valueText = item->addText({}, LargeFontSize - 6, 1, size.width - 3 * PAGE_MARGIN);
    item->m_valueText->setColor(LIGHT_GREY);
    item->m_valueWidth = item->m_valueText->getPositionX() - titleText->getRightEdge() - TITLE_GAP;
    item->addSeparator();
    item->setValueText(value);
    return item.autorelease();
}

ui::Text* ListItemLayout::addText(const std::string& string, float fontSize, float anchorX, float x) {
    return addLabel(*this, string, fontSize, {x, getContentSize().height / 2}, {anchorX, 0.5f});
}

void ListItemLayout::addArrow() {
    ui::ImageView* arrow = ui::ImageView::create("pub_arrow.png");
    arrow->setAnchorPoint({1, 0.5f});
    arrow->setPosition(Vec2(getContentSize().width - PAGE_MARGIN, getContentSize().height / 2));
    addChild(arrow);
}

void ListItemLayout::addSeparator() {
    const bool isLandscape = VisibleSize.width > VisibleSize.height;
    const float width = isLandscape ? getContentSize().width / 2 : getContentSize().width;
    addChild(UITemplateLayout::createSeparator(width));
}

void ListItemLayout::setValueText(const std::string& text) {
    m_valueText->setString(ellipsizeText(text.empty() ? "Unknow" : text, m_valueText->getFontSize(), m_valueWidth));
}

void ListItemLayout::setItemState(State state) {
    if (state == m_state)
        return;
    m_state = state;
    setTouchEnabled(state != State::UNTOUCHABLE);
    setBackgroundOpacity(state == State::HIGHLIGHTED ? HIGHLIGHT_OPACITY : 0);
}

void ListItemLayout::resetHighlight() {
    if (m_state == State::HIGHLIGHTED)
        setItemState(State::NORMAL);
}
