#include "app/ui/widgets/UIEditCellButton.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListItem.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

#include <algorithm>
#include <cmath>

using namespace engine;

namespace {

/// A list of more options fills step by step, one step a frame, so that it opens at once.
constexpr std::size_t LONGEST_SHORT_LIST = 50;
constexpr std::size_t OPTIONS_PER_STEP = 20;

constexpr char ARROW_NAME[] = "arrow";
constexpr char ARROW_IMAGE[] = "pub_arrow.png";
constexpr char SETTING_ARROW_IMAGE[] = "video-setting-arrow-icon.png";

constexpr Vec2 CENTER{0.5f, 0.5f};
constexpr Vec2 LEFT_MIDDLE{0, 0.5f};
constexpr float SMALLEST_SIZE = 20; // of a value's font
constexpr float TITLE_GAP = 20;     // at least, before the value
constexpr std::uint8_t VALUE_OPACITY = 160;
constexpr float ARROW_SPACE = 2.5f * PAGE_MARGIN; // at the row's end

void shorten(ui::Text& text, float width) {
    if (text.getContentSize().width > width)
        text.setString(ellipsizeText(text.getString(), text.getFontSize(), width));
}

} // namespace

// Rows

RefPtr<UIEditCellButton> UIEditCellButton::createWithSize(const Size& size) {
    auto cell = makeRef<UIEditCellButton>();
    if (!cell->init())
        return nullptr;
    cell->setContentSize(size);
    cell->setAnchorPoint({0, 0});
    return cell;
}

UIEditCellButton* UIEditCellButton::createValueCell(const Size& size, const std::string& title,
                                                    const std::string& value, const Callback& onClosed) {
    UIEditCellButton* cell = createTitleValueCell(size, title, value, onClosed);
    if (cell)
        cell->addSeparator();
    return cell;
}

UIEditCellButton* UIEditCellButton::createTitleValueCell(const Size& size, const std::string& title,
                                                         const std::string& value, const Callback& onClosed) {
    auto cell = createWithSize(size);
    if (!cell)
        return nullptr;
    cell->m_optionCallback = onClosed;
    cell->addButton();
    cell->addArrow(SETTING_ARROW_IMAGE);
    cell->addTitleAndValue(title, value);
    cell->setValueOpacity(VALUE_OPACITY);
    return cell.autorelease();
}

UIEditCellButton* UIEditCellButton::createInputCell(const Size& size, const std::string& title) {
    auto cell = createWithSize(size);
    if (!cell)
        return nullptr;
    cell->addButton();
    cell->addTitleAndValue(title, "");
    cell->addArrow(SETTING_ARROW_IMAGE)->setVisible(false);
    cell->addSeparator();
    return cell.autorelease();
}

UIEditCellButton* UIEditCellButton::createIconValueCell(const Size& size, const std::string& icon,
                                                        const std::string& title, const std::string& value,
                                                        const Callback& onClosed) {
    auto cell = createWithSize(size);
    if (!cell)
        return nullptr;
    cell->m_optionCallback = onClosed;
    const float titleX = PAGE_MARGIN + cell->addIcon(icon, LEFT_MIDDLE, {PAGE_MARGIN, size.height / 2}) + 5;
    cell->addButton();
    cell->addArrow(ARROW_IMAGE);
    const ui::Text* text = cell->addText(title, LargeFontSize, 0, titleX);
    cell->m_value = cell->addText({}, LargeFontSize, 0, titleX + text->getContentSize().width + 15);
    cell->setValue(value);
    return cell.autorelease();
}

UIEditCellButton* UIEditCellButton::createIconArrowCell(const Size& size, const std::string& icon,
                                                        const std::string& title, const Callback& onTap) {
    auto cell = createWithSize(size);
    if (!cell)
        return nullptr;
    cell->m_tapCallback = onTap;
    cell->addIcon(icon, LEFT_MIDDLE, {PAGE_MARGIN, size.height / 2});
    cell->addButton();
    cell->addArrow(ARROW_IMAGE);
    cell->addText(title, LargeFontSize, 0, PAGE_MARGIN + 65);
    return cell.autorelease();
}

UIEditCellButton* UIEditCellButton::createIconCell(const Size& size, const std::string& icon, const std::string& title,
                                                   const Callback& onTap) {
    auto cell = createWithSize(size);
    if (!cell)
        return nullptr;
    cell->m_tapCallback = onTap;
    cell->addIcon("account-asterisk-icon.png", LEFT_MIDDLE, {PAGE_MARGIN, 0.65f * size.height});
    cell->addIcon(icon, CENTER, {2 * PAGE_MARGIN + 5, size.height / 2}); // as in the rows with an edit box
    cell->addButton();
    cell->addArrow(ARROW_IMAGE);
    cell->m_title = cell->addText(title, LargeFontSize, 0, 2 * PAGE_MARGIN + 44);
    cell->m_title->setColor(LIGHT_GREY);
    return cell.autorelease();
}

UIEditCellButton* UIEditCellButton::createIconTextCell(const Size& size, const std::string& icon,
                                                       const std::string& text, const Callback& onTap) {
    auto cell = createWithSize(size);
    if (!cell)
        return nullptr;
    cell->m_tapCallback = onTap;
    cell->addIcon(icon, LEFT_MIDDLE, {PAGE_MARGIN, size.height / 2});
    cell->addButton();
    cell->m_value = cell->addText({}, LargeFontSize, 0, 2 * PAGE_MARGIN + 10);
    cell->setValue(text);
    return cell.autorelease();
}

UIEditCellButton* UIEditCellButton::createImageCell(const Size& size, const std::string& title,
                                                    const std::string& value, const Callback& onClosed) {
    auto cell = createWithSize(size);
    if (!cell)
        return nullptr;
    cell->m_optionCallback = onClosed;

    cell->m_title = addLabel(*cell, title, SmallFontSize, {0.05f * size.width, 0.8f * size.height}, LEFT_MIDDLE);

    const Size box(0.9f * size.width, 0.5f * size.height);
    cell->addButton(box, {size.width / 2, 0.3f * size.height}, "loginLayer/login_input_box.png");
    ui::ImageView* arrow = ui::ImageView::create(ARROW_IMAGE);
    arrow->setPosition(Vec2(0.95f * box.width, box.height / 2));
    cell->m_button->addChild(arrow);

    // Cuts a long value off before the arrow.
    ui::Layout* frame = ui::Layout::create();
    frame->setContentSize({arrow->getLeftEdge() - 5, box.height});
    frame->setClippingEnabled(true);
    cell->m_button->addChild(frame);
    cell->m_value = addLabel(*frame, {}, SmallFontSize, {5, box.height / 2}, LEFT_MIDDLE);
    cell->setValue(value);
    return cell.autorelease();
}

// Parts of the rows

void UIEditCellButton::addButton() {
    const Size& size = getContentSize();
    addButton({size.width, 0.8f * size.height}, {size.width / 2, size.height / 2}, {});
}

void UIEditCellButton::addButton(const Size& size, const Vec2& position, const std::string& image) {
    m_button = ui::Button::create(image);
    m_button->setNineSliceEnabled(true);
    m_button->setContentSize(size);
    m_button->setPosition(position);
    m_button->setPressedZoom(0);
    m_button->setClickCallback([this](Ref*) { showCallback(); });
    addChild(m_button);
}

void UIEditCellButton::addSeparator() {
    addChild(UITemplateLayout::createSeparator(getContentSize().width));
}

float UIEditCellButton::addIcon(const std::string& image, const Vec2& anchor, const Vec2& position) {
    ui::ImageView* icon = ui::ImageView::create(image);
    icon->setAnchorPoint(anchor);
    icon->setPosition(position);
    addChild(icon);
    return icon->getContentSize().width;
}

ui::ImageView* UIEditCellButton::addArrow(const std::string& image) {
    const Size& size = m_button->getContentSize();
    ui::ImageView* arrow = ui::ImageView::create(image);
    arrow->setName(ARROW_NAME);
    arrow->setAnchorPoint({1, 0.5f});
    arrow->setPosition(Vec2(size.width - PAGE_MARGIN, size.height / 2));
    m_button->addChild(arrow);
    return arrow;
}

ui::Text* UIEditCellButton::addText(const std::string& string, float fontSize, float anchorX, float x) {
    ui::Text* text = addLabel(*m_button, string, fontSize, {x, m_button->getContentSize().height / 2}, {anchorX, 0.5f});
    if (anchorX == 0)
        shorten(*text, getContentSize().width - ARROW_SPACE - x);
    return text;
}

void UIEditCellButton::addTitleAndValue(const std::string& title, const std::string& value) {
    m_title = addText(title, LargeFontSize, 0, PAGE_MARGIN);
    m_value = addText({}, LargeFontSize - 4, 1, getContentSize().width - ARROW_SPACE);
    setValue(value);
}

// Settings

void UIEditCellButton::setEnabled(bool enabled) {
    m_button->setEnabled(enabled);
    if (Node* arrow = m_button->getChildByName(ARROW_NAME))
        arrow->setVisible(enabled);
}

void UIEditCellButton::setTitleFontSize(int size) {
    if (m_title)
        m_title->setFontSize(static_cast<float>(size));
    showValue();
}

void UIEditCellButton::setValueFontSize(int size) {
    if (m_value)
        m_value->setFontSize(static_cast<float>(size));
    showValue();
}

void UIEditCellButton::setValue(const std::string& value) {
    if (!m_value)
        return;
    m_wholeValue = value;
    showValue();
}

float UIEditCellButton::getValueWidth() const {
    const bool isAtTheEnd = m_value->getAnchorPoint().x == 1;
    const float width = isAtTheEnd ? m_value->getRightEdge() - m_title->getRightEdge() - TITLE_GAP
                                   : m_button->getContentSize().width - ARROW_SPACE - m_value->getLeftEdge();
    return std::max(width, 0.0f);
}

void UIEditCellButton::showValue() {
    if (!m_value)
        return;
    m_value->setString(m_wholeValue);
    shorten(*m_value, getValueWidth());
}

void UIEditCellButton::fitValue() {
    if (!m_title || !m_value)
        return;
    const float fontSize = LargeFontSize - 4;
    m_value->setFontSize(fontSize);
    m_value->setString(m_wholeValue);
    const float room = getValueWidth();
    if (const float width = m_value->getContentSize().width; width > room)
        m_value->setFontSize(std::max(std::floor(fontSize * room / width), SMALLEST_SIZE));
    showValue();
}

void UIEditCellButton::setValueColor(const Color4B& color) {
    if (m_value)
        m_value->setTextColor(color);
}

void UIEditCellButton::setValueOpacity(std::uint8_t opacity) {
    if (m_value)
        m_value->setOpacity(opacity);
}

// Options

void UIEditCellButton::setSelectedOption(const Option& option) {
    m_selectedOption = option;
    setValue(option.second);
}

std::size_t UIEditCellButton::findOption(const std::string& key) const {
    const auto hasKey = [&key](const Option& option) { return option.first == key; };
    return static_cast<std::size_t>(std::find_if(m_options.begin(), m_options.end(), hasKey) - m_options.begin());
}

void UIEditCellButton::selectOptionByKey(const std::string& key) {
    const std::size_t index = findOption(key);
    if (index < m_options.size())
        setSelectedOption(m_options[index]);
}

void UIEditCellButton::showCallback() {
    if (m_tapCallback) {
        const RefPtr<UIEditCellButton> self(this); // the callback may remove the row
        m_tapCallback(this);
        return;
    }
    if (m_options.empty()) {
        showText(TextId::NOTHING_TO_SELECT);
        return;
    }
    PopListView* list = PopListView::create();
    m_loadedCount = 0;
    if (m_options.size() > LONGEST_SHORT_LIST) {
        addOptions(*list, OPTIONS_PER_STEP);
        schedule(static_cast<ScheduleSelector>(&UIEditCellButton::loadMoreOptions));
    } else {
        addOptions(*list, m_options.size());
    }
    list->selectItem(static_cast<int>(findOption(m_selectedOption.first)));
    list->setCloseCallback([this](Ref* sender) { onOptionChosen(*static_cast<PopListView*>(sender)); });
    list->refreshLayout();
    list->showFor(*this);
}

void UIEditCellButton::addOptions(PopListView& list, std::size_t end) {
    for (; m_loadedCount < std::min(end, m_options.size()); ++m_loadedCount) {
        const auto& [key, text] = m_options[m_loadedCount];
        PopListItem* item = PopListItem::create(text);
        item->setName(key);
        list.addItem(item);
    }
}

void UIEditCellButton::loadMoreOptions(float /*seconds*/) {
    const Scene* scene = Director::getInstance()->getRunningScene();
    auto* list = scene ? dynamic_cast<PopListView*>(scene->getChildByName(PopListView::LIST_NAME)) : nullptr;
    if (list) {
        addOptions(*list, m_loadedCount + OPTIONS_PER_STEP);
        list->refreshListView();
    }
    if (!list || m_loadedCount >= m_options.size())
        unschedule(static_cast<ScheduleSelector>(&UIEditCellButton::loadMoreOptions));
}

void UIEditCellButton::onOptionChosen(const PopListView& list) {
    const auto* item = dynamic_cast<PopListItem*>(list.getSelectedItem());
    m_wasPicked = item != nullptr;
    if (item)
        setSelectedOption({item->getName(), item->getText()});
    if (m_optionCallback)
        m_optionCallback(this);
}
