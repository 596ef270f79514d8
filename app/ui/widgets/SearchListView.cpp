#include "app/ui/widgets/SearchListView.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/foundation/StringHelpers.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/PopupCard.h"
#include "app/ui/widgets/SearchItem.h"
#include "engine/core/EventDispatcher.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/ListView.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr float ROW_HEIGHT = 100;
constexpr float FIELD_BORDER = 4;
constexpr std::size_t ROWS_PER_FRAME = 20;
constexpr std::size_t ROWS_AROUND = 10; // as many as fit below one in the middle of a high list, and some
constexpr char JUMP_KEY[] = "SearchListView::jumpToRow";
constexpr float TYPING_PAUSE = 0.5f; // seconds without a key, after which the list is filtered
constexpr char FILTER_KEY[] = "SearchListView::filterEntries";

} // namespace

SearchListView* SearchListView::create(const Size& size) {
    auto view = makeRef<SearchListView>();
    return view->init(size) ? view.autorelease() : nullptr;
}

SearchListView* SearchListView::createForPage() {
    const float height = VisibleSize.height - StatusBarHeight - TOP_BAR_HEIGHT;
    return create({VisibleSize.width - 2 * PAGE_MARGIN, height - 2 * PAGE_MARGIN});
}

SearchListView::SearchListView() = default;
SearchListView::~SearchListView() = default;

bool SearchListView::init(const Size& size) {
    if (!Layout::init())
        return false;
    setContentSize(size);
    PopupCard* card = PopupCard::create();
    card->lieUnder({0, 0, size.width, size.height});
    addChild(card);
    addListView();
    addSearchField();
    return true;
}

void SearchListView::addSearchField() {
    const Size& size = getContentSize();
    ui::ImageView* background = ui::ImageView::create("Edit_box.png");
    background->setNineSliceEnabled(true);
    background->setContentSize({size.width, ROW_HEIGHT});
    background->setAnchorPoint({0, 1});
    background->setPosition(Vec2(0, size.height));
    addChild(background);

    m_editBox =
        ui::EditBox::create({size.width - 2 * PAGE_MARGIN, ROW_HEIGHT - 2 * FIELD_BORDER}, "res/pub_bu_white.png");
    m_editBox->setAnchorPoint({0, 0});
    m_editBox->setPosition(Vec2(PAGE_MARGIN, FIELD_BORDER));
    m_editBox->setDelegate(this);
    m_editBox->setPlaceholder(getLangText(TextId::SEARCH));
    m_editBox->setPlaceholderFont(AppFontFile, static_cast<int>(LargeFontSize));
    m_editBox->setPlaceholderFontColor(toHintColor(Color3B::BLACK));
    m_editBox->setFontSize(static_cast<int>(LargeFontSize));
    m_editBox->setFontColor(Color3B::BLACK);
    m_editBox->setInputFlag(ui::EditBox::InputFlag::SENSITIVE);
    background->addChild(m_editBox);
}

void SearchListView::addListView() {
    m_listView = ui::ListView::create();
    m_listView->setContentSize({getContentSize().width, getContentSize().height - ROW_HEIGHT + FIELD_BORDER});
    m_listView->setBackgroundColorType(BackgroundColorType::SOLID);
    m_listView->setBackgroundColor(Color3B::WHITE);
    m_listView->setScrollEventCallback([this](Ref*, ui::ScrollView::EventType type) {
        if (type == ui::ScrollView::EventType::REACHED_BOTTOM)
            appendFilteredRows(m_listView->getItems().size() + ROWS_PER_FRAME);
    });
    addChild(m_listView);
}

// Entries and rows

void SearchListView::addEntry(const std::string& text) {
    addEntry(SearchEntry{static_cast<int>(m_entries.size()) + 1, text});
}

void SearchListView::addEntry(const SearchEntry& entry) {
    m_entries.push_back(entry);
}

void SearchListView::showEntries(int count) {
    m_selectedItem = nullptr;
    m_filteredRows.clear();
    m_listView->removeAllItems();
    m_rows.clear();

    m_showCount = m_entries.size();
    if (count > 0)
        m_showCount = std::min(m_showCount, static_cast<std::size_t>(count));
    buildRows(std::min(m_showCount, ROWS_PER_FRAME));
    appendFilteredRows(m_showCount);
    if (m_showCount > ROWS_PER_FRAME)
        schedule(static_cast<ScheduleSelector>(&SearchListView::loadMoreRows));
    else
        unschedule(static_cast<ScheduleSelector>(&SearchListView::loadMoreRows));
}

void SearchListView::setCurrentText(const std::string& text) {
    m_currentText = text;
    const auto isCurrent = [&text](const SearchEntry& entry) { return findIgnoreCase(entry.text, text); };
    const auto entry = std::find_if(m_entries.begin(), m_entries.end(), isCurrent);
    const auto index = static_cast<std::size_t>(entry - m_entries.begin());
    if (text.empty() || index >= m_showCount)
        return;
    buildRows(std::min(index + ROWS_AROUND, m_showCount));
    appendFilteredRows(m_showCount);
    // Once the list is on the stage, where it begins at its top.
    scheduleOnce([this, index](float) { jumpToRow(index); }, 0, JUMP_KEY);
}

void SearchListView::jumpToRow(std::size_t index) {
    const float view = m_listView->getContentSize().height;
    const float hidden = m_listView->innerContainer()->getContentSize().height - view;
    const float above = ROW_HEIGHT * static_cast<float>(index) - (view - ROW_HEIGHT) / 2;
    if (hidden > 0)
        m_listView->jumpToVerticalPercent(100 * std::clamp(above / hidden, 0.0F, 1.0F));
}

void SearchListView::buildRows(std::size_t end) {
    for (std::size_t i = m_rows.size(); i < end; ++i) {
        const SearchEntry& entry = m_entries[i];
        SearchItem* row = SearchItem::create({getContentSize().width, ROW_HEIGHT}, entry.text);
        row->setTag(entry.number);
        row->setSelectCallback([this](Ref* item) { selectItem(static_cast<SearchItem*>(item)); });
        m_rows.emplace_back(row);
        if (findIgnoreCase(entry.text, m_filter))
            m_filteredRows.push_back(row);
    }
}

void SearchListView::loadMoreRows(float /*seconds*/) {
    const bool wasShown = m_rows.size() >= m_showCount;
    buildRows(std::min(m_rows.size() + ROWS_PER_FRAME, wasShown ? m_entries.size() : m_showCount));
    appendFilteredRows(m_showCount);
    if (!wasShown && m_rows.size() >= m_showCount)
        markCurrentText();
    if (m_rows.size() >= m_entries.size())
        unschedule(static_cast<ScheduleSelector>(&SearchListView::loadMoreRows));
}

void SearchListView::markCurrentText() {
    const auto isCurrent = [this](const RefPtr<SearchItem>& row) {
        return findIgnoreCase(row->getText(), m_currentText);
    };
    const auto row = std::find_if(m_rows.begin(), m_rows.end(), isCurrent);
    if (!m_selectedItem && row != m_rows.end())
        markItem(row->get());
}

// Filter

void SearchListView::filterEntries() {
    if (m_filter == m_editBox->getText())
        return; // the list stays where it is: the press that ended the typing may be on one of its rows
    m_filter = m_editBox->getText();
    m_filteredRows.clear();
    for (const RefPtr<SearchItem>& row : m_rows)
        if (findIgnoreCase(row->getText(), m_filter))
            m_filteredRows.push_back(row.get());
    showFilteredEntries();
}

void SearchListView::showFilteredEntries() {
    m_listView->removeAllItems();
    appendFilteredRows(m_showCount);
    m_listView->jumpToVerticalPercent(0);
}

void SearchListView::appendFilteredRows(std::size_t end) {
    const std::size_t shown = m_listView->getItems().size();
    end = std::min(end, m_filteredRows.size());
    if (shown >= end)
        return;
    for (std::size_t i = shown; i < end; ++i)
        m_listView->appendItem(m_filteredRows[i]);
    m_listView->refreshItems();
}

void SearchListView::editBoxTextChanged(ui::EditBox* /*editBox*/, const std::string& /*text*/) {
    unschedule(FILTER_KEY);
    scheduleOnce([this](float) { filterEntries(); }, TYPING_PAUSE, FILTER_KEY);
}

void SearchListView::editBoxReturn(ui::EditBox* /*editBox*/) {
    unschedule(FILTER_KEY);
    filterEntries();
}

// Selection

void SearchListView::selectItem(SearchItem* item) {
    markItem(item);
    const RefPtr<SearchListView> self(this); // the callback may remove the panel
    if (m_selectCallback)
        m_selectCallback(this);
}

void SearchListView::markItem(SearchItem* item) {
    if (m_selectedItem)
        m_selectedItem->setSelected(false);
    m_selectedItem = item;
    item->setSelected(true);
}

// Touches beside the panel

void SearchListView::onEnter() {
    Layout::onEnter();
    closeOnTouchBeside(*this, {Vec2(), getContentSize()});
}

void SearchListView::onExit() {
    Layout::onExit();
    getEventDispatcher()->removeListenersForNode(this);
}
